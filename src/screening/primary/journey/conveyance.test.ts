// @vitest-environment node
import { expect, test } from 'vitest'
import { conveyanceFromPoeType, flightNumberHint, normalizeConveyanceId } from './conveyance'

// The order of the patterns matters: 'Airport' also contains "port" and 'island_entry' also
// contains "land", so AIR must be tried before SEA, and SEA before LAND.
test.each([
  ['Airport', 'AIR'],
  ['Sea port', 'SEA'],
  ['island_entry', 'SEA'],
  ['land_border', 'LAND'],
  ['Inland depot', 'LAND'],
  ['Road border', 'LAND'],
  ['', ''],
  [null, ''],
])('travellers at "%s" usually arrive by "%s"', (poeType, type) => {
  expect(conveyanceFromPoeType(poeType)).toBe(type)
})

// 'et 0308' loses its leading zero, while 'KQ 0000' keeps one because the number needs at least
// one digit. 'CHARTER 7' begins with no airline code of two or three characters, so the pattern
// leaves it as it is.
test.each([
  ['AIR', 'et 0308', 'ET 308'],
  ['AIR', 'ET-308', 'ET 308'],
  ['AIR', 'kqa12b', 'KQA 12B'],
  ['AIR', 'KQ 0000', 'KQ 0'],
  ['AIR', '5h301', '5H 301'],
  ['AIR', 'CHARTER 7', 'CHARTER 7'],
  ['LAND', 'bah-1234', 'BAH 1234'],
  ['LAND', 'AB 123CD', 'AB 123 CD'],
  ['LAND', 'ABCD 12', 'ABCD 12'],
  ['SEA', ' mv  "Lake Star" ', 'MV LAKE STAR'],
  ['AIR', ' - ', ''],
])('%s "%s" is kept as "%s"', (type, typed, kept) => {
  expect(normalizeConveyanceId(type, typed)).toBe(kept)
})

test('only what cannot be a flight number gets the hint', () => {
  expect(flightNumberHint('AIR', 'CHARTER 7')).toContain('KQ 706')
  expect(flightNumberHint('AIR', 'kq706')).toBe('')
  expect(flightNumberHint('AIR', '')).toBe('')
  expect(flightNumberHint('SEA', 'CHARTER 7')).toBe('')
})
