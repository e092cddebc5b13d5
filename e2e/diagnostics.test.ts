/*
 * Runs the diagnostics and the capability explorer as an officer would, and checks what they leave
 * behind. For the diagnostics, the phone's stored rows and PIN entries are read before and after
 * the run and must be equal. The snapshot is therefore taken after the records have arrived and
 * the PIN has been planted.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectAccessible } from './accessibility'
import { goTo, signIn, useApp } from './app'

const app = useApp({ practice: true })

/** The lock's PIN and every row of every store. */
function readPhone(page: Page) {
  return page.evaluate(async () => {
    const answer = <T>(request: IDBRequest<T>) =>
      new Promise<T>(resolve => (request.onsuccess = () => resolve(request.result)))
    const rows: unknown[] = []
    for (const { name = '' } of await indexedDB.databases()) {
      // Without a version the database opens at the one it has, so the reading upgrades nothing.
      // It is closed again below so that no connection stays behind to block others.
      const db = await answer(indexedDB.open(name))
      for (const store of db.objectStoreNames) {
        rows.push(...(await answer(db.transaction(store).objectStore(store).getAll())))
      }
      db.close()
    }
    return { rows, pin: ['pin_hash', 'pin_salt'].map(key => localStorage[`app.lock.${key}`]) }
  })
}

test('a whole run of the diagnostics leaves the PIN and every record as they were', async () => {
  const page = await app.open({ permissions: ['clipboard-read', 'clipboard-write'] })
  await signIn(page, 'post')
  await goTo(page, '/secondary-screening/records')
  // Waits for the records to arrive, as comparing a nearly empty phone with itself would prove
  // little.
  await expect.poll(async () => (await readPhone(page)).rows.length).toBeGreaterThan(20)
  await page.evaluate(() => {
    // These values are no real hash or salt. They are planted so that a run which overwrites or
    // removes them shows up in the comparison.
    localStorage['app.lock.pin_salt'] = 'the officer’s salt'
    localStorage['app.lock.pin_hash'] = 'the officer’s hash'
  })
  await goTo(page, '/settings/castrel-models')
  await page.getByText('On-device models').waitFor()
  await expectAccessible(page)
  const before = await readPhone(page)

  await goTo(page, '/settings/diagnostics')
  await page.getByText(/Running… \d+ \/ 12/).waitFor()
  expect(await page.getByLabel('Copy report').isDisabled()).toBe(true)
  await page.getByText(/Finished in \d+ ms · web · web/).waitFor()
  // Read after the run has reported its end, so changes by its last steps count as well.
  expect(await readPhone(page)).toEqual(before)
  await expectAccessible(page)

  await page.getByRole('button', { name: 'Failures 1' }).click()
  // The whole list is compared, so exactly one row may be expanded: the failed one.
  expect(await page.getByRole('button', { expanded: true }).allInnerTexts()).toEqual([
    expect.stringMatching(/MLKit module installer\s+PARTIAL/),
  ])
  await page.getByLabel('Copy report').click()
  await page.getByText('Report copied to clipboard.').waitFor()
  const report = JSON.parse(await page.evaluate(() => navigator.clipboard.readText()))
  // These add up to 41 results, and the single failure agrees with the "Failures 1" button above.
  expect(report.counts).toEqual({ pass: 34, warn: 3, fail: 1, skip: 3 })
})

test('the explorer switches a capability off, and its tour finds the lock’s card', async () => {
  const page = await app.open()
  await signIn(page, 'screener')
  await goTo(page, '/capabilities-help')
  await page.getByText('updated from the server').waitFor()
  await expectAccessible(page)
  const card = page.getByRole('article', { name: 'Vibrate on urgent alerts' })
  await card.getByRole('switch').click()
  await card.getByText('Disabled').waitFor()

  await page.getByRole('button', { name: 'Replay welcome tour' }).click()
  for (const name of ['Show me', 'Next', 'Next'])
    await page.getByRole('button', { name, exact: true }).click()
  await page.getByText('Protect this device').waitFor()
  // The position is measured from the top of the viewport, so it falls as the page scrolls to the
  // card. Polling lets the scrolling finish.
  const top = async () => (await page.locator('#tour-anchor-applock').boundingBox())?.y
  await expect.poll(top).toBeLessThan(400)
})
