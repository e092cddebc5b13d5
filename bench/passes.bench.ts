/*
 * Measures the pass scanner and the list of self-screenings on a slowed page. openPhone turns each
 * long task into a performance mark, and longestTask reads the marks and clears them, so a call
 * whose answer is ignored starts a new stretch. timeUntil counts from its own call and therefore
 * has to follow directly on the step it measures.
 */
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { goTo, signIn, useApp } from '../e2e/app'
import { showToCamera } from '../e2e/camera'
import { report, slowDown } from './harness'

const app = useApp({ practice: true })

const CACHED_ROWS = 20_000

async function openPhone() {
  const page = await app.open()
  await signIn(page, 'screener')
  await page.waitForLoadState('networkidle')
  await page.evaluate(() => {
    // From here on the page is like a browser without a BarcodeDetector. This and the observer
    // last only until the page is loaded anew, so both have to be in place before a test moves on
    // to its screen.
    Reflect.deleteProperty(window, 'BarcodeDetector')
    new PerformanceObserver(list => {
      // A later evaluate cannot reach the variables of this one, but it can ask the page for its
      // marks; the duration travels in the detail.
      for (const { duration } of list.getEntries()) performance.mark('task', { detail: duration })
    }).observe({ type: 'longtask' })
  })
  return page
}

/** The longest task since the last question; tasks below 50 ms count as none. */
function longestTask(page: Page) {
  return page.evaluate(() => {
    const marks = performance.getEntriesByName('task')
    performance.clearMarks('task')
    // The zero stands for a stretch without marks, where Math.max alone would give minus infinity.
    return Math.max(0, ...marks.map(mark => Number(Reflect.get(mark, 'detail'))))
  })
}

/** Milliseconds from now until the page shows an element. */
function timeUntil(page: Page, selector: string) {
  return page.evaluate(async selector => {
    const start = performance.now()
    // Looks once a frame and never before the first, so even an element that is already there
    // costs up to a frame, about 16 ms at 60 Hz.
    do await new Promise(requestAnimationFrame)
    while (!document.querySelector(selector))
    return performance.now() - start
  }, selector)
}

function fillCache(page: Page) {
  return page.evaluate(async count => {
    const db = await new Promise<IDBDatabase>(resolve => {
      const request = indexedDB.open('poe_offline_db')
      request.onsuccess = () => resolve(request.result)
    })
    const tx = db.transaction('self_screenings_cache', 'readwrite')
    for (let n = 0; n < count; n += 1) {
      // Half an hour apart, 48 rows a day, so that 20,000 reach back about 417 days.
      const time = new Date(Date.now() - n * 1_800_000).toISOString()
      tx.objectStore('self_screenings_cache').put({
        public_ref: crypto.randomUUID().slice(0, 14),
        name: `Traveller ${n}`,
        poe_code: 'Northgate Land Post',
        risk_band: 'LOW',
        pass_status: 'USED',
        is_flagged: n % 9 === 0 ? 1 : 0,
        expected_arrival_date: time.slice(0, 10),
        created_at: time.slice(0, 19).replace('T', ' '),
      })
    }
    await new Promise(done => tx.addEventListener('complete', done))
    db.close()
  }, CACHED_ROWS)
}

test('pass scanner', async () => {
  const page = await openPhone()
  // Slowed only now, so that signing in runs at full speed.
  await slowDown(page)
  await showToCamera(page, null)
  await goTo(page, '/self-screening/scan')
  await page.waitForTimeout(5000)
  // Drops the tasks from the opening of the screen and the camera, so that the next five seconds
  // show the search alone.
  await longestTask(page)
  await page.waitForTimeout(5000)
  report('Looking for a pass holds up a slow phone', await longestTask(page), 'ms', 100)
  await showToCamera(page, 'feverishPass', { sway: 40 })
  const cardMs = await timeUntil(page, '[data-next-action]')
  report('From a moving pass to its card, after 10 s of waiting', cardMs, 'ms', 1000)
})

test.each([true, false])('list of self-screenings, online: %s', async online => {
  const page = await openPhone()
  await fillCache(page)
  // Set before the list opens, so that its first load already meets the network this case is
  // about.
  await page.context().setOffline(!online)
  await slowDown(page)
  await goTo(page, '/self-screening')
  const among = `${online ? 'online' : 'offline'}, with 20,000 saved rows on a slow phone`
  report(`The first cards, ${among}`, await timeUntil(page, '.list-groups'), 'ms', 1000)
  // Leaves out the tasks of the first drawing, which the figure above already covers.
  await longestTask(page)
  await page.waitForTimeout(8000)
  report('Afterwards the list holds up the screen', await longestTask(page), 'ms', 100)
})
