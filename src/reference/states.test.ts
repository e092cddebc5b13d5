// @vitest-environment node
import { expect, it } from 'vitest'
import {
  alpha2ForStateCode,
  canonicalStateCode,
  findStateByCode,
  ICAO_COUNTRIES,
  ICAO_STATES,
  stateNameForCode,
} from './states'

// Pins the size and order of the state list, then reads codes through the four lookup functions,
// which all share `canonicalStateCode`. The 274 codes are 250 countries and 24 special issuers, so
// a duplicate would shrink the set. Kosovo (RKS) is not special and counts as a country.
it('lists each code once, countries by name before the other issuers', () => {
  expect(new Set(ICAO_STATES.map(({ a3 }) => a3)).size).toBe(274)
  expect(ICAO_COUNTRIES).toHaveLength(250)
  const names = ICAO_STATES.map(({ name }) => name)
  const neighbours = [
    ['Congo', 'DR Congo'],
    ['São Tomé and Príncipe', 'Saudi Arabia'],
    ['Tuvalu', 'Türkiye'],
    ['British Virgin Islands', 'US Virgin Islands'],
    ['Åland Islands', 'Stateless person (1954 Convention)'],
    ['European Union', 'Kosovo'],
  ]
  for (const [first = '', second] of neighbours) {
    expect(names[names.indexOf(first) + 1]).toBe(second)
  }
})

// Fillers are dropped wherever they stand, so 'K<E<N' gives KEN. 'DE' is no alias and passes
// through as unlisted. '<<<' leaves no code, yet its name still shows the text as read.
it.each([
  [' gbr ', 'GBR', 'United Kingdom', 'GB'],
  ['d', 'DEU', 'Germany', 'DE'],
  ['D<<', 'DEU', 'Germany', 'DE'],
  ['K<E<N', 'KEN', 'Kenya', 'KE'],
  ['XXA', 'XXA', 'Stateless person (1954 Convention)', 'XA'],
  ['UNK', 'UNK', 'Kosovo (UNMIK)', 'XK'],
  ['DE', 'DE', 'DE (unlisted code)', null],
  ['zzz', 'ZZZ', 'zzz (unlisted code)', null],
  ['<<<', null, '<<< (unlisted code)', null],
  ['', null, '—', null],
  [undefined, null, '—', null],
])('reads the code %o', (code, canonical, name, a2) => {
  expect(canonicalStateCode(code)).toBe(canonical)
  expect(stateNameForCode(code)).toBe(name)
  expect(alpha2ForStateCode(code)).toBe(a2)
  expect(findStateByCode(code)?.a2 ?? null).toBe(a2)
})
