/*
 * Checks that a newly created point of entry can be chosen for contacts and accounts in the same
 * session, and that a screener can reach an administrator by telephone. The first test visits both
 * screens, creates the point and returns to them, so their lists have to take it up without a
 * reload. The second test needs only the practice data.
 */
import { expect, it } from 'vitest'
import { expectAccessible } from './accessibility'
import { goTo, signIn, useApp } from './app'

const app = useApp({ practice: true })

it('offers a new point of entry to contacts and accounts without a restart', async () => {
  const page = await app.open()
  // Exact names matter here, since "Create" or "Close" could also be part of a longer name.
  // Patterns are not affected by exact and match as written.
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
  async function pick(field: string, option: string | RegExp) {
    // The screen behind may have a filter of the same name.
    await page.locator('ion-modal').getByRole('combobox', { name: field, exact: true }).click()
    await page.getByRole('option', { name: option, exact: true }).click()
  }

  await signIn(page, 'national')
  // Both screens are alive before the point exists.
  await goTo(page, '/Users')
  // Waits for the screen's own content, so that it has really been opened before the test moves
  // on.
  await page.getByRole('button', { name: 'Add user' }).waitFor()
  await goTo(page, '/admin/poe-contacts')
  await page.getByRole('heading', { name: 'Violet Miti' }).waitFor()
  await expectAccessible(page)

  await goTo(page, '/POEs')
  await press('Add reference data')
  await press(/^Add POE/)
  await page.getByRole('textbox', { name: 'Name', exact: true }).fill('Heron Ferry')
  await pick('PHEOC / Region', 'Northern Province')
  await pick('District', 'Greywater District')
  await expectAccessible(page)
  await press('Create')
  await press('Heron Ferry, Land')
  await page.getByText('GEOGRAPHIC HIERARCHY').waitFor()
  await expectAccessible(page)
  await press('Close')

  await goTo(page, '/admin/poe-contacts')
  await press('Add contact')
  // The option joins the point and its district, so this also shows that the district picked at
  // creation was kept.
  await pick('POE', 'Heron Ferry · Greywater District')
  await page.getByRole('textbox', { name: 'Full name' }).fill('Ann Zulu')
  await page.getByRole('textbox', { name: 'Phone', exact: true }).fill('+210971234567')
  await expectAccessible(page)
  await press('Save contact')
  await page.getByRole('heading', { name: 'QV-HER-001' }).waitFor()
  // The notice would lie over the next sheet's fields.
  await page.locator('ion-toast').first().waitFor({ state: 'detached' })

  await goTo(page, '/Users')
  await press('Add user')
  await pick('Point of Entry', 'Heron Ferry')
  const district = page.getByRole('combobox', { name: 'District', exact: true })
  // Only the point was picked; the district must have followed from it.
  expect(await district.innerText()).toBe('Greywater District')
})

it('lets a screener find and call the administrator of the post', async () => {
  const page = await app.open()
  await signIn(page, 'screener')
  await goTo(page, '/directory?role=POE_ADMIN')
  await page.getByRole('button', { name: 'Got it' }).click()
  const call = page.getByRole('link', { name: 'Call Grace Phiri' })
  // The link must hold a plus sign and twelve digits without spaces, the shape of +210971234567 in
  // the test above.
  expect(await call.getAttribute('href')).toMatch(/^tel:\+\d{12}$/)
  await expectAccessible(page)

  await page.getByRole('button', { name: /^Grace Phiri/ }).click()
  await page.getByRole('button', { name: 'Copy number' }).waitFor()
  await expectAccessible(page)
})
