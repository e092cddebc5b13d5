/*
 * Checks that a traveller saved on the phone still reaches the server when another tab holds the
 * database, the storage is full or the clock is wrong. The form is filled first and saved by a
 * separate call, so a test can change the conditions in between. All tests but the one on counting
 * end by polling the server's rows for the name.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { rowsOf } from '../app-server/state'
import { goTo, signIn, useApp } from './app'
import { screeningDesk } from './desks/screeningDesk'

const app = useApp()

/** A traveller on the form who only has to be saved. */
async function fillForm(page: Page, name: string) {
  await signIn(page, 'screener')
  await goTo(page, '/PrimaryScreening')
  const desk = screeningDesk(page)
  await desk.choice('→ Entry').click()
  await desk.enterTraveller(name, 'Female')
  await desk.comeFrom('tanz')
  await desk.press('Nowhere else', 'On foot')
  return { ...desk, save: () => desk.press('Save · no symptoms') }
}

async function expectOnServer(name: string) {
  const names = () =>
    rowsOf(app.server.state, 'primary_screenings').map(row => row.traveler_full_name)
  await expect.poll(names, { timeout: 15_000 }).toContain(name)
}

/** Opens another tab in which a release with this version of the database keeps it open. */
async function openOtherRelease(page: Page, version: number) {
  const tab = await page.context().newPage()
  // The manifest has the application's origin, and so shares its databases, but as a plain file it
  // runs none of its scripts.
  await tab.goto(`${app.url}manifest.webmanifest`)
  await tab.evaluate(async ownVersion => {
    const name = 'poe_offline_db'
    const resultOf = (request: IDBOpenDBRequest) =>
      new Promise((resolve, reject) => {
        request.onsuccess = () => resolve(request.result)
        request.onerror = () => reject(request.error)
      })
    const [present] = await indexedDB.databases()
    const isOlder = ownVersion < (present?.version ?? 0)
    // IndexedDB refuses to open a database at a lower version than it has, so a newer one is
    // deleted first. Where none exists, the present version counts as 0 and nothing is deleted.
    if (isOlder) await resultOf(indexedDB.deleteDatabase(name))
    // The global keeps the connection reachable, so it stays open until the tab closes. No handler
    // here gives way to an upgrade, which is what makes the tab hold others up.
    Object.assign(globalThis, { heldOpen: await resultOf(indexedDB.open(name, ownVersion)) })
  }, version)
  await page.bringToFront()
  return tab
}

test('a newer release takes the database over in another tab, and this one works on', async () => {
  const page = await app.open()
  const { save, read } = await fillForm(page, 'GRACE OKELLO')
  // An open at a higher version succeeds after the other connections have closed, so when this
  // returns, the first tab has already lost its own.
  await openOtherRelease(page, 30)
  await save()
  await read(/Saved · GRACE OKELLO · cleared/)
  await expectOnServer('GRACE OKELLO')
})

test('what one tab saves is counted in another, which had counted before', async () => {
  const other = await app.open()
  await signIn(other, 'post')
  // The first tab has to have counted before anything is saved, or the later "1 pending" could
  // come from its first count.
  await other.getByText('All synced').first().waitFor({ state: 'attached' })
  app.server.fail('/primary-screenings', { status: 500 }, Number.POSITIVE_INFINITY)
  // A page of the same context shares the storage of the first, as a second tab does.
  const page = await other.context().newPage()
  await page.goto(app.url)
  await (await fillForm(page, 'GRACE OKELLO')).save()
  await other.getByText('1 pending').first().waitFor({ state: 'attached' })
})

test('a traveller waits for the tab of an older release that keeps the database', async () => {
  const page = await app.open()
  // Leaving the application closes its connection, which would otherwise stand in the way of
  // deleting the database for version 3.
  await page.goto('about:blank')
  const older = await openOtherRelease(page, 3)
  // The wait starts before the navigation, since the message may come while the page is still
  // loading.
  const isBlocked = page.waitForEvent('console', line => line.text().includes('upgrade BLOCKED'))
  await page.goto(app.url)
  await isBlocked
  const { save, read } = await fillForm(page, 'JOHN MOYO')
  await save()
  // The save was pressed while the upgrade was blocked. Closing the older tab lets the upgrade go
  // on, and the message of success is looked for after that.
  await older.close()
  await read(/Saved · JOHN MOYO · cleared/)
  await expectOnServer('JOHN MOYO')
})

test('a phone without space keeps the traveller on the form until there is some', async () => {
  const page = await app.open()
  await page.clock.install()
  // Before the sign-in stores its key: the browser goes by the space that it saw last for a while.
  const { origin } = new URL(app.url)
  const browser = await page.context().newCDPSession(page)
  await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 })
  const { save, read } = await fillForm(page, 'MARY BANDA')
  await page.evaluate(() => {
    // The sizes halve from 8,388,608 characters down to 1. What fits stays and what does not is
    // skipped, so the room left shrinks to almost nothing.
    for (let size = 2 ** 23; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`filler ${size}`, ' '.repeat(size))
      } catch {
        // Smaller ones may still find a place.
      }
    }
  })

  // The failure belongs on the console: it is what a supporter asks for.
  page.removeAllListeners('console')
  await save()
  await read('Save failed: QuotaExceededError. NOT saved — retry.')

  // Without a `quotaSize` the override is lifted and the usual quota applies again.
  await browser.send('Storage.overrideQuotaForOrigin', { origin })
  // Until then a second press counts as a slip of the finger.
  await page.clock.runFor(1500)
  await save()
  await read(/Saved · MARY BANDA · cleared/)
  await expectOnServer('MARY BANDA')
})

test('a clock that is hours ahead and then set right holds up no traveller', async () => {
  const page = await app.open()
  // Five hours are 5 × 3,600,000 = 18,000,000 ms. The reload lets the application start under this
  // clock.
  await page.clock.install({ time: Date.now() + 5 * 3_600_000 })
  await page.reload()
  const { save, read } = await fillForm(page, 'PETER ZULU')
  app.server.fail('/primary-screenings', { status: 503, headers: { 'Retry-After': '2' } })
  // Listening starts before the save, as the answer may arrive before the message on the screen.
  const refusal = page.waitForResponse(/primary-screenings/)
  await save()
  await read(/Saved · PETER ZULU · cleared/)
  await refusal
  // The refusal came under the fast clock, so a retry due two seconds later by that clock would
  // now lie about five hours ahead. The poll allows 15 seconds, so the retry must not wait for
  // that hour.
  await page.clock.setSystemTime(Date.now())
  await expectOnServer('PETER ZULU')
})
