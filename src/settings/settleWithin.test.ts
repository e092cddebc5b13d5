// @vitest-environment node
import { expect, onTestFinished, test, vi } from 'vitest'
import { settleWithin } from './settleWithin'

test('gives up on what takes too long, and leaves no timer behind what does not', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  expect(await settleWithin(Promise.resolve('done'), 3000)).toBe('done')
  // `settleWithin` clears its timer once the race is over; one left behind would count as 1.
  expect(vi.getTimerCount()).toBe(0)

  const endless = settleWithin(new Promise(() => {}), 3000, 'poll')
  // The timer was set synchronously in the call above, so moving the clock reaches it.
  vi.advanceTimersByTime(3000)
  await expect(endless).rejects.toThrow('poll timed out after 3000ms')
})
