/*
 * Prints how the referral queue does in a slowed browser: the time to its first cards, and how
 * long polls without news hold up the screen and how often they write.
 */
import { test } from 'vitest'
import { report, useBrowser } from './harness'
import type { QueueFigures } from './referralQueue.page'

const runInBrowser = useBrowser()

test('referral queue', async () => {
  const figures = await runInBrowser<QueueFigures>('/bench/referralQueue.page.ts', { slow: true })
  const among = 'with 20,000 closed referrals and 200 waiting, on a slow phone'
  report(`The first cards, ${among}`, figures.firstCardsMs, 'ms', 1000)
  report('A poll that brings nothing new holds up the screen', figures.pollBlockMs, 'ms', 50)
  report('A poll that brings nothing new writes', figures.pollWrites, 'times', 0)
})
