// @vitest-environment node
import { afterEach, expect, test } from 'vitest'
import { followUpRequired, normalizeCountriesVisited, tenantCountryCode } from './countryRules'

// The setting is a global, so a value left by one test would change the tenant in the next.
afterEach(() => {
  globalThis.COUNTRY_CODE = undefined
})

test.each([
  [undefined, 'QV'],
  [' kavelia ', 'QV'],
  ['Brennia', 'QW'],
  ['qu', 'QU'],
])('a build for %s has the tenant %s', (setting, code) => {
  globalThis.COUNTRY_CODE = setting
  expect(tenantCountryCode()).toBe(code)
})

// Two-letter and three-letter codes both count, and a reason repeats the code in the form given,
// in capitals. In the third journey KEN is the origin and is not listed again as visited.
test.each([
  [{ direction: ' exit ', origin: 'CD' }, []],
  [{ direction: 'ENTRY', origin: 'FR', visited: ['FR', 'DE'] }, []],
  [
    { direction: 'ENTRY', origin: 'KEN', visited: '["qw","KEN","FR"]' },
    ['EBOLA_PRONE_ORIGIN:KEN', 'EBOLA_PRONE_VISITED:QW'],
  ],
  [
    { origin: 'cd', visited: ['KE', 'COD'] },
    ['EBOLA_PRONE_ORIGIN:CD', 'EBOLA_PRONE_VISITED:COD', 'EBOLA_PRONE_VISITED:KE'],
  ],
  [{ direction: 'TRANSIT', visited: 'not a list' }, []],
  [null, []],
])('the journey %j is followed up for %j', (journey, reasons) => {
  expect(followUpRequired(journey)).toEqual({ required: reasons.length > 0, reasons })
})

test('a country among the risky ones does not follow up its own people', () => {
  globalThis.COUNTRY_CODE = 'KE'
  // KEN and KE both mean the tenant here, so only CD remains as a reason.
  expect(followUpRequired({ origin: 'KEN', visited: ['KE', 'CD'] }).reasons).toEqual([
    'EBOLA_PRONE_VISITED:CD',
  ])
})

test('the visited countries are unique codes, and a long list keeps the risky ones', () => {
  expect(normalizeCountriesVisited(['fr', ' FR ', 'Kenya', 7, null, 'DEU'])).toEqual(['FR', 'DEU'])
  // The codes run from XA to XW. With the two risky ones moved to the front, 18 of these 23 still
  // fit into a list of 20.
  const many = Array.from({ length: 23 }, (_, i) => `X${String.fromCharCode(65 + i)}`)
  const visited = normalizeCountriesVisited([...many, 'KE', 'COD'])
  expect(visited).toEqual(['KE', 'COD', ...many.slice(0, 18)])
})
