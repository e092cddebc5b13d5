/*
 * Puts each form through three failing saves and one good one. `begin` leaves a single field open,
 * and the test types a text there that serves as a mark: by it the write is known among the page's
 * requests and in the server's own log. After each failure the text must still stand in the field,
 * and at the end the log must hold it exactly once.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { goTo, signIn, useApp } from './app'
import { faultyLine } from './faultyLine'

const app = useApp({ practice: true })

/**
 * Playwright heeds `exact` only for a plain text. A pattern matches as it is written, so /^Add
 * POE/ also finds a button whose name goes on after that.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true })
const field = (page: Page, name: string | RegExp) =>
  page.getByRole('textbox', { name, exact: true })

async function pick(page: Page, name: string, option: string | RegExp) {
  await page.getByRole('combobox', { name, exact: true }).click()
  await page.getByRole('option', { name: option, exact: true }).click()
}

interface Form {
  name: string
  username: string
  address: string
  /** Opens the form and fills it but for one field, which it gives. */
  begin(page: Page): Promise<Locator>
  /**
   * Has to turn up unchanged in the body that is sent, or the write is not recognised.
   */
  typed: string
  save: string
  /** What is asked first when it was sent before: the server may have taken it. */
  looksAt?: RegExp
  refused: RegExp
}

/** The forms that nothing on the phone keeps: what the server does not take lives only in them. */
const FORMS: Form[] = [
  {
    name: 'a follow-up answer',
    username: 'post',
    address: '/FollowUpQueue',
    async begin(page) {
      await button(page, /^Bijoux Kalonji/).click()
      await button(page, /^Record: Has symptoms/).click()
      await button(page, 'Fever').click()
      return page.getByLabel('Temperature, °C')
    },
    typed: '38.9',
    save: 'Save answer',
    looksAt: /\/follow-up\/\d+\?/,
    refused: /A connection is needed|HTTP 500|The request failed/,
  },
  {
    name: 'an alert contact',
    username: 'national',
    address: '/admin/poe-contacts',
    async begin(page) {
      await button(page, 'Add contact').click()
      await pick(page, 'POE', /^Northgate Land Post/)
      await field(page, 'Phone').fill('+210971234567')
      return field(page, 'Full name')
    },
    typed: 'Ann Zulu',
    save: 'Save contact',
    refused: /Your entries are kept/,
  },
  {
    name: 'a point of entry',
    username: 'national',
    address: '/POEs',
    async begin(page) {
      await button(page, 'Add reference data').click()
      await button(page, /^Add POE/).click()
      await pick(page, 'PHEOC / Region', 'Northern Province')
      await pick(page, 'District', 'Greywater District')
      return field(page, 'Name')
    },
    typed: 'Heron Ferry',
    save: 'Create',
    refused: /Your entries are kept/,
  },
]

test.each(FORMS)('$name outlives a failing server, and then arrives once', async form => {
  const page = await app.open({ serviceWorkers: 'block' })
  const line = await faultyLine(page)
  await signIn(page, form.username)
  await goTo(page, form.address)
  const input = await form.begin(page)
  await input.fill(form.typed)
  // Works on the raw text of a browser request as well as on the body that the server logged:
  // '38.9' is found whether it travels as a number or as a text.
  const carriesIt = (body: unknown) => JSON.stringify(body).includes(form.typed)

  for (const fault of ['down', 'status 500', 'a page with 200'] as const) {
    line.fault = fault
    // Set up before the click, since a request that leaves at once would be missed. A second try
    // may stop at the `looksAt` question without writing, so either request counts.
    const asked = page.waitForRequest(
      request => carriesIt(request.postData()) || form.looksAt?.test(request.url()) === true,
    )
    await button(page, form.save).click()
    // For a request that failed, as under 'down', this gives null instead of throwing. The message
    // of the round before may still be showing, so this round's request must be over before the
    // text is looked for.
    await (await asked).response()
    await page.getByText(form.refused).filter({ visible: true }).first().waitFor()
    expect(await input.inputValue(), fault).toBe(form.typed)
  }

  line.fault = null
  await button(page, form.save).click()
  await input.waitFor({ state: 'hidden' })
  // `faultyLine` deals with the three faults itself and passes nothing on, so the one entry is
  // that of the last save.
  expect(app.server.requests.filter(({ body }) => carriesIt(body))).toHaveLength(1)
})
