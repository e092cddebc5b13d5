/*
 * Tests that the report screens stop waiting for a slow server, yet take its answer when it comes.
 * Time is held in `beforeEach`; `pass` lets it run until a condition is met or a limit is reached,
 * and the tests compare the time it gives back.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import { openScreen, shown, textOf } from '@/shell/testing'
import { holdTime, pass } from '@/testingLine'
import type { AppServer } from '../../app-server/appServer'

const MINUTE = 60_000

let server: AppServer
beforeEach(() => {
  holdTime()
  sessionStorage.clear()
  server = startPhone({ practice: true })
  // jsdom cannot draw.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
})

test.each([
  ['/primary-screening/report', 'Travellers screened'],
  ['/secondary-screening/report', 'Cases opened'],
  ['/screening-dashboard', 'Total screened'],
])('%s goes on after 8 s, and takes what comes later', async (address, answered) => {
  // Answers take 20 s, longer than the screen waits, and do so for the whole test.
  server.fail('', { answerMs: 20_000 }, Number.POSITIVE_INFINITY)
  await openScreen(address, 'post')
  const isTold = () => textOf().includes('The server did not answer')
  expect(await pass(MINUTE, isTold)).toBeLessThan(10_000)
  expect(shown('.skeleton')).toEqual([])
  // The figures must be there and the message gone. The limit lies above the asserted bound, so
  // running out of time fails the test.
  expect(await pass(3 * MINUTE, () => textOf().includes(answered) && !isTold())).toBeLessThan(
    2 * MINUTE,
  )
  // Getting the full five minutes back means that the message never returned, although later
  // answers are just as slow.
  expect(await pass(5 * MINUTE, isTold)).toBe(5 * MINUTE)
})

// One answer comes before the 8 s of waiting are over and one after; both must show within 14 s,
// well before the list at 25 s.
test.each([1000, 12_000])(
  'the primary report shows totals of %i ms while its list is still on its way',
  async answerMs => {
    server.fail('/dashboard', { answerMs })
    server.fail('/primary-records', { answerMs: 25_000 }, Number.POSITIVE_INFINITY)
    await openScreen('/primary-screening/report', 'post')
    const shows = (text: string) => () => textOf().includes(text)
    expect(await pass(MINUTE, shows('Travellers screened'))).toBeLessThan(14_000)
    expect(textOf()).toContain('A dash stands for what is not known.')
    // This text needs the list, and once it is there the note about dashes must go.
    expect(await pass(5 * MINUTE, shows('Last 7 days: '))).toBeLessThan(5 * MINUTE)
    expect(textOf()).not.toContain('A dash stands')
    // What was listed is still being stored.
    await pass(MINUTE)
  },
)
