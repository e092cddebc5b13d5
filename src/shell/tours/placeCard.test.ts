// @vitest-environment node
import { expect, it } from 'vitest'
import { placeCard } from './placeCard'

const CARD = { width: 340, height: 200 }
const PHONE = { width: 390, height: 700 }

// In the first case the target ends at 426, leaving 700 - 426 - 24 = 250 px for a 200 px card, so
// top is 426 + 18 = 444. With little room above, 225 - 200 - 18 = 7 is raised to the margin of 16.
it.each([
  ['250 px free below', { left: 100, top: 400, width: 190, height: 26 }, { left: 25, top: 444 }],
  ['only room above', { left: 100, top: 300, width: 190, height: 226 }, { left: 25, top: 82 }],
  ['little room above', { left: 100, top: 225, width: 190, height: 300 }, { left: 25, top: 16 }],
  ['no room at all', { left: 100, top: 150, width: 190, height: 400 }, { left: 25, top: 250 }],
  ['a target at the left', { left: 0, top: 60, width: 48, height: 48 }, { left: 16, top: 126 }],
  ['a target at the right', { left: 342, top: 60, width: 48, height: 48 }, { left: 34, top: 126 }],
  ['no target', null, { left: 25, top: 250 }],
])('puts the card where it leaves its target free: %s', (_, target, place) => {
  expect(placeCard(target, CARD, PHONE)).toEqual(place)
})
