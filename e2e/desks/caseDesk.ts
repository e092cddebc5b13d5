/*
 * Works the case form by adding steps of its own to those of the capture screen. The screening
 * desk is spread into the result, so a caller has both sets in one object, and both act on the
 * same page.
 */
import type { Page } from 'playwright-core'
import { screeningDesk } from './screeningDesk'

/** The case form, worked by the words that an officer reads there. */
export function caseDesk(page: Page) {
  const desk = screeningDesk(page)
  const button = (name: string | RegExp) =>
    page.getByRole('button', { name }).filter({ visible: true })

  // The colon ends the number: step 1 looks for "Section 1:" and so does not match "Section 10:".
  const openStep = (n: number) => button(new RegExp(`^Section ${n}:`)).click()
  const atStep = (n: number) =>
    page.locator(`[aria-current=step][aria-label^="Section ${n}:"]:visible`).waitFor()

  async function pickCountry(field: string, country: string) {
    await page.getByRole('combobox', { name: field, exact: true }).click()
    await page.getByPlaceholder(/^Search (by name|countries)/).fill(country)
    // A name given as a string matches part of an option too, as "Niger" does in "Nigeria", so the
    // first match is taken.
    await page.getByRole('option', { name: country }).first().click()
  }

  function answer(question: RegExp, response: 'Yes' | 'No' | 'Unknown') {
    const answers = page.getByRole('group', { name: question })
    return answers.getByRole('button', { name: response, exact: true }).click()
  }

  async function isolateAndFile() {
    await button(/^Isolation \/ infection prevention/).click()
    await desk.choice('Isolated / admitted for case management').click()
    await desk.press('Save & Disposition', 'File disposition')
    await page.getByRole('dialog', { name: 'Case filed' }).waitFor()
  }

  return { ...desk, button, openStep, atStep, pickCountry, answer, isolateAndFile }
}
