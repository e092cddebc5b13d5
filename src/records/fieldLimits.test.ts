// @vitest-environment node
import { expect, test } from 'vitest'
import { capCountriesVisitedJson, dropIfTooLong, truncateField } from './fieldLimits'

test('a name is cut by characters, an e-mail address is whole or gone', () => {
  // The 149 emoji and the space fill the limit of 150, and the trim then drops the space. Counted
  // in UTF-16 units, the cut would fall after 75 emoji.
  expect(truncateField(`${'😀'.repeat(149)} Smith`, 'traveler_full_name')).toBe('😀'.repeat(149))
  expect(truncateField('   ', 'traveler_full_name')).toBe(null)
  expect(truncateField(undefined, 'traveler_full_name')).toBe(null)
  expect(dropIfTooLong('😀'.repeat(190), 'email')).toBe('😀'.repeat(190))
  expect(dropIfTooLong('a'.repeat(191), 'email')).toBe(null)
  expect(dropIfTooLong('', 'email')).toBe(null)
})

test('only a list of countries that is too long is read and shortened', () => {
  expect(capCountriesVisitedJson('not json')).toBe('not json')
  expect(capCountriesVisitedJson(['FR', 'fr'])).toBe('["FR","fr"]')
  // As JSON this is 4501 characters, over the limit of 2000, so it is normalised; the short list
  // above keeps its duplicate.
  expect(capCountriesVisitedJson(Array(900).fill('fr'))).toBe('["FR"]')
  expect(capCountriesVisitedJson('x'.repeat(2001))).toBe(null)
  expect(capCountriesVisitedJson(null)).toBe(null)
})
