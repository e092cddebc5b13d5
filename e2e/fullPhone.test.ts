/*
 * Files a case offline, takes the phone's storage away, and then checks that the case still
 * reaches the server, and only once. The page is judged by its messages, the server by its tables,
 * which the test reads and adds to directly through the shared `state`. The order matters: the
 * case must be stored before the space goes, and the other post's referral must be waiting before
 * the network returns.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { Chance } from '../app-server/practice/chance'
import { NORTHGATE } from '../app-server/practice/posts'
import { screen } from '../app-server/practice/screenings'
import { refer } from '../app-server/rows/referrals'
import { rowsOf } from '../app-server/state'
import { goOffline, goTo, signIn, useApp } from './app'
import { fileBleedingTraveller } from './desks/bleedingTraveller'

const app = useApp()
const { state } = app.server

/** Without a size the phone has space again. */
async function setSpace(page: Page, quotaSize?: number) {
  // Goes through the browser's debugging protocol, which Playwright offers for Chromium only. An
  // undefined `quotaSize` is dropped from the message, and that lifts the limit.
  const browser = await page.context().newCDPSession(page)
  const { origin } = new URL(app.url)
  await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize })
}

const canStore = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<boolean>(resolve => {
        // A database of its own, whose store is created on the first opening only. Each try writes
        // to the same key, so repeated tries do not pile up.
        const opening = indexedDB.open('photos')
        opening.onupgradeneeded = () => opening.result.createObjectStore('photos')
        opening.onerror = () => resolve(false)
        opening.onsuccess = () => {
          const transaction = opening.result.transaction('photos', 'readwrite')
          transaction.objectStore('photos').put('a photo', 1)
          // Only a completed transaction proves that there was space: a `put` can be accepted and
          // the transaction still abort when it is committed.
          transaction.oncomplete = () => resolve(true)
          transaction.onabort = () => resolve(false)
          // Closing waits for the running transaction, so it does not cut the write short.
          opening.result.close()
        }
      }),
  )

async function fillUp(page: Page) {
  await setSpace(page, 1)
  // For half a minute the browser goes by the space that it saw last.
  await expect.poll(() => canStore(page), { timeout: 45_000, interval: 500 }).toBe(false)
}

/** Another post's phone sends somebody on to this one's examiners. */
function referMeanwhile(name: string) {
  const screening = { traveler_full_name: name, symptoms_present: 1 } as const
  const chance = new Chance(name)
  // Written straight into the server's tables, so it adds nothing to the requests that `sends`
  // counts.
  refer(state, screen(state, { post: NORTHGATE, at: Date.now(), chance, screening }))
}

/** What the server holds of the traveller. */
function arrived(name: string) {
  const screenings = rowsOf(state, 'primary_screenings').filter(
    row => row.traveler_full_name === name,
  )
  // Referrals and cases bear no name here; they are tied to the traveller by the `client_uuid` of
  // the screening.
  const isOfTraveller = (row: { primary_screening_id?: unknown }) =>
    screenings.some(({ client_uuid }) => client_uuid === row.primary_screening_id)
  // A record sent twice would show as a count of 2 or a second status in a list. The alerts are
  // not filtered by traveller: all that the server holds are counted.
  return {
    screenings: screenings.length,
    referrals: rowsOf(state, 'notifications')
      .filter(isOfTraveller)
      .map(row => row.status),
    cases: rowsOf(state, 'secondary_screenings')
      .filter(isOfTraveller)
      .map(row => row.case_status),
    alerts: rowsOf(state, 'alerts').length,
  }
}

const sends = () =>
  app.server.requests.filter(({ method, path }) => method === 'POST' && path !== '/client-logs')
    .length

const ALL = { screenings: 1, referrals: ['CLOSED'], cases: ['CLOSED'], alerts: 1 }

test('what was filed without a network leaves a phone that has filled up since, once', async () => {
  const page = await app.open()
  await signIn(page, 'post')
  await goOffline(page)
  await fileBleedingTraveller(page, 'JOHN MOYO')
  await fillUp(page)
  // Gives the phone something new to fetch at the moment when it cannot store it; the card must
  // appear all the same.
  referMeanwhile('MARY BANDA')
  await page.context().setOffline(false)

  await expect.poll(() => arrived('JOHN MOYO'), { timeout: 20_000 }).toEqual(ALL)
  await page.getByRole('article').filter({ hasText: 'MARY BANDA' }).waitFor()
  const allIsSent = page.getByRole('heading', { name: /^All \d+ records on server/ })
  const read = (text: string) => page.getByText(text).filter({ visible: true }).waitFor()
  const full = 'This phone is full. Delete photos or apps: records may soon not be saved.'
  await goTo(page, '/sync')
  await allIsSent.waitFor()
  await read(full)

  // What the server said has gone with the last run, so it is asked once more.
  await page.reload()
  await allIsSent.waitFor()
  await read(full)
  expect(arrived('JOHN MOYO')).toEqual(ALL)

  await setSpace(page)
  const regained = page.getByText('This phone has space for records again.')
  await regained.waitFor({ timeout: 45_000 })
  // Counted after everything has arrived: with space regained, a reload must not send any record
  // again.
  const sentBefore = sends()
  await page.reload()
  await allIsSent.waitFor()
  // Leaves time for a late request, which would otherwise slip past the count.
  await page.waitForLoadState('networkidle')
  expect(sends()).toBe(sentBefore)
}, 300_000)
