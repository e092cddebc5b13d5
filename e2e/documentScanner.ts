import type { Page } from 'playwright-core'
import { goTo, signIn } from './app'
import { screeningDesk } from './screeningDesk'

/** The screener's form, and the scanner that opens over it. */
export async function deskWithScanner(page: Page) {
  const desk = screeningDesk(page)
  const scanner = page.getByRole('dialog', { name: 'Fast document scan' })
  const review = scanner.getByRole('dialog', { name: 'Identity' })

  await signIn(page, 'screener')
  await goTo(page, '/PrimaryScreening')
  await desk.choice('→ Entry').click()

  async function openScanner() {
    await page.getByRole('button', { name: 'Scan document' }).first().click()
    await scanner.waitFor()
  }

  async function confirm() {
    await review.getByRole('button', { name: 'Confirm', exact: true }).click()
    await scanner.waitFor({ state: 'detached' })
  }

  /** Drops the traveller whose next step the scan has opened. */
  const clear = () => desk.press('Close', 'Clear · next traveller')

  return { ...desk, scanner, review, openScanner, confirm, clear }
}
