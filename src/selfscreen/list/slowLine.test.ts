/*
 * Checks, on a clock that the test holds, that the list falls back to offline on a slow line and
 * still takes the late answer.
 */
import { expect, test } from 'vitest'
import { openScreen, press, shown, textOf } from '@/shell/testing'
import { holdTime, layLine, pass } from '@/testingLine'
import { startWithPasses } from '../testing'

const MINUTE = 60_000

test('the list goes on after 8 s, and takes what comes later', async () => {
  holdTime()
  const server = startWithPasses()
  layLine(server, 'slow')
  await openScreen('/self-screening')
  const isOffline = () => textOf().includes('Offline —')
  const cards = () => shown('button.card').length
  expect(await pass(MINUTE, isOffline)).toBeLessThan(9000)
  await press('Retry')
  expect(await pass(MINUTE, () => cards() > 0)).toBeLessThan(5000)
  // The full five minutes run out, so the offline notice has not come back.
  expect(await pass(5 * MINUTE, isOffline)).toBe(5 * MINUTE)

  await press('2 Flagged')
  expect(await pass(MINUTE, () => textOf().includes('Offline —'))).toBeLessThan(9000)
  await press('2 Flagged')
  await pass(MINUTE, () => !isOffline())
  const all = cards()
  expect(all).toBeGreaterThan(2)
  // The count must hold for a whole minute once the filter is off again.
  expect(await pass(MINUTE, () => cards() !== all)).toBe(MINUTE)
})
