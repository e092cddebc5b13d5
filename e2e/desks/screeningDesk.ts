import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { expectAccessible } from '../accessibility'

/**
 * The capture screen, worked by the words that an officer reads there; `say` puts the English ones
 * into the language of the screen.
 */
export function screeningDesk(page: Page, say = (english: string) => english) {
  const field = (name: string) => page.getByRole('textbox', { name: say(name) })
  const choice = (name: string) =>
    page.locator('label').filter({ has: page.getByRole('radio', { name: say(name), exact: true }) })
  const read = (text: string | RegExp) =>
    page.getByText(text).filter({ visible: true }).first().waitFor()

  async function press(...names: string[]) {
    for (const name of names) {
      await page.getByRole('button', { name: say(name), exact: true }).click()
    }
  }

  /** Name and sex are all of the first step, which leads on by itself. */
  async function enterTraveller(name: string, sex: 'Male' | 'Female') {
    await press('Type instead')
    await field('Traveller full name').fill(name)
    await choice(sex).click()
  }

  async function comeFrom(country: string) {
    await page.getByRole('combobox', { name: say('Search all countries') }).fill(country)
    await page.keyboard.press('Enter')
  }

  /** The rest of the form for a traveller who arrives with a fever and bleeds. */
  async function referBleeding(country: string) {
    await comeFrom(country)
    await press('Nowhere else', 'On foot', 'Symptomatic')
    await field('Temperature value').fill('39.5')
    await page.getByText('Bleeding', { exact: true }).click()
    await press('Save and refer')
    await field('Phone').fill('0970 123 456')
    await field('Address in Kavelia').fill('Plot 5, Market Road')
    await press('Save and refer')
  }

  /** The figure beside a label in the line of counters. */
  async function readCount(label: string, count: number) {
    const counter = page.locator('.counters > div', { hasText: label })
    await expect.poll(() => counter.getByRole('definition').textContent()).toBe(String(count))
  }

  /** Buttons such as a list's rows have a short name of fixed wording, and show more than it. */
  const checkAccessible = () => expectAccessible(page, ['label-content-name-mismatch'])

  return {
    checkAccessible,
    field,
    choice,
    read,
    press,
    enterTraveller,
    comeFrom,
    referBleeding,
    readCount,
  }
}
