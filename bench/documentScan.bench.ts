/*
 * Drives the document scanner of the running application: one scan timed to its first read, then
 * fifty timed to the filled form. Listeners are counted after the first scan, so that those added
 * once are no growth. Pictures are watched from before it, so one left behind by any scan shows in
 * the figure.
 */
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { useApp } from '../e2e/app'
import { liveCameras, showToCamera } from '../e2e/camera'
import { deskWithScanner } from '../e2e/desks/documentScanner'
import { report } from './harness'

const SCANS = 50

const app = useApp()

/** Gives a function that counts the pictures whose addresses have not been given up. */
async function watchPictures(page: Page) {
  const addresses = await page.evaluateHandle(() => {
    const kept = new Set<string>()
    // The originals are taken first because the replacements still call them. Pictures made before
    // this point are not in the count.
    const { createObjectURL, revokeObjectURL } = URL
    URL.createObjectURL = picture => {
      const address = createObjectURL(picture)
      kept.add(address)
      return address
    }
    URL.revokeObjectURL = address => {
      kept.delete(address)
      revokeObjectURL(address)
    }
    return kept
  })
  // The set stays in the page, where the replaced functions go on changing it; only its size comes
  // over at each call.
  return () => addresses.evaluate(kept => kept.size)
}

async function countListeners(page: Page) {
  const session = await page.context().newCDPSession(page)
  // Elements that merely wait for collection would otherwise add their listeners to the count.
  await session.send('HeapProfiler.collectGarbage')
  return (await session.send('Memory.getDOMCounters')).jsEventListeners
}

test('a queue of travellers with passports', { timeout: 600_000 }, async () => {
  const page = await app.open()
  const { review, openScanner, confirm, clear } = await deskWithScanner(page)
  const countPictures = await watchPictures(page)
  await showToCamera(page, 'passport', { sway: 3 })

  async function scan() {
    const start = performance.now()
    await openScanner()
    await review.waitFor()
    const readMs = performance.now() - start
    await confirm()
    const doneMs = performance.now() - start
    await clear()
    return { readMs, doneMs }
  }

  report('From the first tap to the first read', (await scan()).readMs, 'ms', 3000)
  const listeners = await countListeners(page)
  const times: number[] = []
  while (times.length < SCANS) times.push((await scan()).doneMs)
  // Index 25 of the fifty sorted times, the upper of the two middle ones; SCANS has to stay even
  // for the index to be whole.
  const median = times.sort((a, b) => a - b)[SCANS / 2] ?? 0
  report('From the tap to the filled form, confirmed at once', median, 'ms', 5000)
  report(`Pictures left after ${SCANS} scans`, await countPictures(), 'in all', 0)
  report('Cameras left on', await liveCameras(page), 'in all', 0)
  report('Listeners added', (await countListeners(page)) - listeners, 'in all', 0)
})
