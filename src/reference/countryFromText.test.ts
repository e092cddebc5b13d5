// @vitest-environment node
import { expect, it } from 'vitest'
import { countryFromText, NATIONALITY_WORDS } from './countryFromText'
import { findStateByCode } from './states'

it.each([
  [undefined, null],
  ['12 / 34', null],
  ['Ελλάδα', null],
  ['kenyan', 'KEN'],
  ['Française', 'FRA'],
  ['KEN', 'KEN'],
  ['EUE', 'EUE'],
  ['UAE', null],
  ['U.S.A.', null],
  ['South Sudanese', 'SSD'],
  ['Sudanese', 'SDN'],
  ['Česká Republika', 'CZE'],
  ['Kenyan citizen', 'KEN'],
  ['Kenya citizen', null],
  ['American Samoa', 'USA'],
  ["Côte d'Ivoire", 'CIV'],
  ['Republic of Kenya', 'KEN'],
  ['The Gambia', 'GMB'],
  ['The Republic of Kenya', null],
  ['Kosovo', 'RKS'],
  ['European Union', null],
  ['constructor', null],
])('reads %o as %s', (text, code) => {
  expect(countryFromText(text)).toBe(code)
})

it('knows each of its words once, for a state that exists', () => {
  expect(NATIONALITY_WORDS.size).toBe(221)
  expect([...NATIONALITY_WORDS.values()].filter(code => !findStateByCode(code))).toEqual([])
})
