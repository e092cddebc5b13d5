// @vitest-environment node
import { expect, it, vi } from 'vitest'
import { poeToday, poeTodayPlus, poeYear, setPoeClock } from './poeClock'

it("counts days by the post's zone and the server's clock, whatever the phone shows", () => {
  // Maputo is two hours ahead of UTC, so this instant is 23:30 there, still in the old year.
  vi.useFakeTimers({ now: new Date('2026-12-31T21:30:00Z') })
  setPoeClock({ timeZone: 'Africa/Maputo' })
  expect(poeToday()).toBe('2026-12-31')

  // One hour more makes it 00:30 on 1 January, which moves day and year together.
  setPoeClock({ timeZone: 'Africa/Maputo', offsetMs: () => 60 * 60_000 })
  expect([poeToday(), poeYear(), poeTodayPlus(-1)]).toEqual(['2027-01-01', 2027, '2026-12-31'])

  // An offset that is not finite counts as none.
  setPoeClock({ timeZone: 'Africa/Maputo', offsetMs: () => Number.NaN })
  expect(poeToday()).toBe('2026-12-31')
})
