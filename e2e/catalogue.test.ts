/*
 * Walks through the disease catalogue on a small phone and checks each view for accessibility: the
 * filtered list, every tab of one disease's sheet, the triage rules and an exposure. It ends by
 * leaving the screen while a sheet is open, which must take the sheet away too.
 */
import { expect, test } from 'vitest'
import { expectAccessible } from './accessibility'
import { goTo, SMALL_PHONE, signIn, useApp } from './app'

const app = useApp()

/** A card is called "Open" and its disease, a tab by its label and "tab". */
const FIXED_NAMES = ['label-content-name-mismatch']

test('the catalogue and its sheets can be read by everybody', async () => {
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'national')
  await goTo(page, '/DiseaseInteligence')
  await page.getByRole('button', { name: 'VHF 4' }).click()
  await expectAccessible(page, FIXED_NAMES)

  await page.getByRole('button', { name: 'VHF 4' }).click()
  await page.getByRole('button', { name: 'Open Smallpox' }).click()
  await page.getByRole('dialog', { name: 'Smallpox' }).waitFor()
  // Only the modal now showing. The tabs are sought inside it because the page beneath has an
  // "Exposures" tab as well.
  const sheet = page.locator('ion-modal.show-modal')
  for (const tab of ['Overview', 'Gates & Scoring', 'Exposures', 'Actions']) {
    await sheet.getByRole('tab', { name: tab }).click()
    await expectAccessible(page, FIXED_NAMES)
  }
  await page.getByRole('button', { name: 'Close modal' }).click()
  await sheet.waitFor({ state: 'detached' })

  await page.getByRole('tab', { name: 'Triage Rules' }).click()
  await expectAccessible(page, FIXED_NAMES)

  await page.getByRole('tab', { name: 'Exposures' }).click()
  await expectAccessible(page, FIXED_NAMES)
  await page.getByRole('button', { name: /Resident of or travel/ }).click()
  await page.getByRole('dialog', { name: /^Resident of or travel/ }).waitFor()
  await expectAccessible(page, FIXED_NAMES)

  await goTo(page, '/home')
  // The count is read at once without waiting, so it is polled until the sheet has gone.
  await expect.poll(() => sheet.count(), { timeout: 5000 }).toBe(0)
})
