/*
 * Prepares a page for scanning documents: one helper waits until the readers' files are in the
 * browser's cache, the other signs in and brings the capture form up with its scanner at hand. A
 * test that goes offline needs the first before it cuts the network.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { isReaderFile, shellAssets } from '../../src/shell/pwa/shellFiles'
import { goTo, signIn } from '../app'
import { screeningDesk } from './screeningDesk'

/** The readers' files come after the application's own. */
export async function untilReadersKept(page: Page) {
  const site = new URL('/', page.url())
  const startPage = await (await fetch(site)).text()
  const files = shellAssets(startPage, site).filter(isReaderFile)
  // `every` is true for an empty list, so without this check the poll below would pass with
  // nothing cached.
  expect(files).not.toEqual([])
  const areKept = () =>
    page.evaluate(
      async paths => (await Promise.all(paths.map(path => caches.match(path)))).every(Boolean),
      files,
    )
  await expect.poll(areKept, { timeout: 15_000 }).toBe(true)
}

/** The capture form, and the scanner that opens over it. */
export async function deskWithScanner(page: Page, username = 'screener') {
  const desk = screeningDesk(page)
  const scanner = page.getByRole('dialog', { name: 'Fast document scan' })
  const review = scanner.getByRole('dialog', { name: 'Identity' })

  await signIn(page, username)
  await goTo(page, '/PrimaryScreening')
  await desk.choice('→ Entry').click()

  async function openScanner() {
    await page.getByRole('button', { name: 'Scan document' }).first().click()
    await scanner.waitFor()
  }

  async function confirm() {
    await review.getByRole('button', { name: 'Confirm', exact: true }).click()
    // The review lies inside the scanner, so once the scanner is detached both are gone and the
    // next step reaches the form.
    await scanner.waitFor({ state: 'detached' })
  }

  /** Drops the traveller whose next step the scan has opened. */
  const clear = () => desk.press('Close', 'Clear · next traveller')

  return { ...desk, scanner, review, openScanner, confirm, clear }
}
