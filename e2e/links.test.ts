/*
 * Follows links inside the running application and checks that each lands on the right record,
 * register or search. The tests share one application with practice data, and the server's state
 * supplies the ids that go into the addresses. A helper signs a user in and returns the page with
 * a desk bound to it; from there a test moves by route, by click or by an event raised on the
 * window. Arrival is judged by address and by visible content.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { travellerNamed } from '../app-server/practice/namedTravellers'
import { goTo, signIn, useApp, withinOneDay } from './app'
import { caseDesk } from './desks/caseDesk'

// Each link is followed twice where it can be: the second time its target is a kept page.

await withinOneDay()
const app = useApp({ practice: true })

const traveller = (name: string) => travellerNamed(app.server.state, name)
/**
 * A page that was left can still hold a card of the same traveller. Without the visible filter the
 * locator could match both, and Playwright refuses to click when there is more than one match.
 */
const card = (page: Page, name: string) =>
  page.getByRole('article').filter({ hasText: name, visible: true })

async function signedIn(username: string) {
  const page = await app.open()
  await signIn(page, username)
  return { page, desk: caseDesk(page) }
}

/**
 * The second address has no query and no wildcard at its end, so it cannot match while the case is
 * still open in the address. Waiting for the sheet to be hidden as well leaves the register closed
 * for the next way in.
 */
async function closeCaseInRegister(page: Page, name: string) {
  const sheet = page.getByRole('dialog', { name })
  await page.waitForURL('**/#/primary-screening/records?open=*')
  await sheet.waitFor()
  await caseDesk(page).press('Close')
  await page.waitForURL('**/#/primary-screening/records')
  await sheet.waitFor({ state: 'hidden' })
}

/**
 * Raises the event with the route as its detail and does not navigate by itself, so any change of
 * screen that follows comes from the application's own listener.
 */
const tapNotice = (page: Page, route: string) =>
  page.evaluate(detail => window.dispatchEvent(new CustomEvent('app:deep-link', { detail })), {
    route,
  })

/**
 * Returns once two readings of the request count, two seconds apart, are equal. The start of -1
 * equals no length, so there is at least one wait: with 5 requests, then 7, then 7, it waits three
 * times. Requests that keep coming more often than that would hold it until the test times out.
 */
async function untilQuiet(page: Page) {
  for (let seen = -1; seen !== app.server.requests.length; ) {
    seen = app.server.requests.length
    await page.waitForTimeout(2000)
  }
}

test('every way from an alert opens its case in the register', async () => {
  const { page, desk } = await signedIn('pheoc')

  await goTo(page, '/my-cases')
  await card(page, 'Bernard Chomba').getByRole('button', { name: 'Open case file record' }).click()
  await closeCaseInRegister(page, 'Bernard Chomba')

  await goTo(page, '/alerts')
  await card(page, 'Daudi Ndunguru').getByRole('heading').click()
  await desk.press('View full screening record')
  await closeCaseInRegister(page, 'Daudi Ndunguru')

  // Without an alert the id would be written into the address as "undefined", and the wait for the
  // tab below would then fail instead of this line.
  await goTo(page, `/alerts/${traveller('Bernard Chomba').alert?.id}/war-room`)
  await page.getByRole('tab', { name: /^Case file/i }).click()
  // The anchors keep out longer names that begin with the same word, such as the button used on
  // /my-cases.
  await desk.button(/^Open$/).click()
  await closeCaseInRegister(page, 'Bernard Chomba')
})

test('the form of a filed case leads to its record', async () => {
  const { page, desk } = await signedIn('secondary')
  await goTo(page, `/secondary-screening/${traveller('Alice Mwandila').referral.client_uuid}`)
  await desk.press('Open in Records')
  await closeCaseInRegister(page, 'Alice Mwandila')
})

test('notices lead from one record to the next', async () => {
  const { page } = await signedIn('pheoc')
  const names = ['Bernard Chomba', 'Marceline Tshibanda']
  // The second name matters most: only the id in the route changes, so a screen that is already
  // open has to replace one traveller by the other.
  for (const name of names) {
    await tapNotice(page, `/alerts/${traveller(name).alert?.id}/war-room`)
    await page.getByRole('heading', { name }).filter({ visible: true }).waitFor()
  }
  for (const name of names) {
    await tapNotice(page, `/primary-screening/records?open=${traveller(name).secondaryCase?.id}`)
    await page.getByRole('dialog', { name }).waitFor()
  }
  // The route sent and the address reached differ: /sync/queue ends at #/sync. The last record's
  // sheet is still open here and has to go with its register.
  await tapNotice(page, '/sync/queue')
  await page.waitForURL('**/#/sync')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
})

test('a disease of the IHR reference searches the alerts', async () => {
  const { page } = await signedIn('national')
  for (const [disease, term] of [
    [/^Ebola/, 'Ebola'],
    [/^Cholera/, 'Cholera'],
  ] as const) {
    await goTo(page, '/alerts/matrix')
    await page.getByRole('tab', { name: 'Tier 2' }).click()
    await page.getByRole('link', { name: disease }).click()
    const search = page.getByLabel('Search alerts')
    // The field is polled because it may be filled only after the screen has appeared. The
    // comparison is exact, so the search must hold the bare term even if the link's name goes on
    // after it.
    await expect.poll(() => search.inputValue()).toBe(term)
    await card(page, term).first().waitFor()
  }
})

// Each row names a user and the figures to follow, as pairs of a path and the pattern of a tile's
// label. Every figure costs at least the two seconds of untilQuiet, which the time limit at the
// end has to cover.
test.each([
  [
    'post',
    [
      ['/home', /Screened today/i],
      ['/screening-dashboard', /^\d+ Symptomatic/i],
      ['/primary-screening/report', /Referred to secondary/i],
      ['/secondary-screening/report', /^\d+ Critical/i],
    ],
  ],
  [
    'national',
    [
      ['/home', /Open investigations/i],
      ['/screening-dashboard', /^\d+ Fever ≥/i],
    ],
  ],
] as const)(
  'a figure opens its register on as many records, for %s',
  async (username, figures) => {
    const { page, desk } = await signedIn(username)
    for (const [path, label] of figures) {
      await goTo(page, path)
      const tile = desk.button(label).first()
      await tile.waitFor()
      // A report counts what the phone has, and then again with each page of the server.
      await untilQuiet(page)
      // Takes the first run of digits on the tile. A tile that reads "12 Symptomatic" gives 12,
      // and the register must then say "12 results" or "12+ results". It has to be read before the
      // click, which leaves the tile's screen.
      const figure = /\d+/.exec(await tile.innerText())?.[0]
      await tile.click()
      // In the evening the day has more than the one page that the server has told by then.
      await page
        .getByText(new RegExp(`^${figure}\\+? results?$`))
        .filter({ visible: true })
        .waitFor()
    }
  },
  120_000,
)

test('a linked register is as it was left on the way back, anew by its link, and unlinked from the menu', async () => {
  const { page, desk } = await signedIn('secondary')
  const results = page.getByText(/^\d+\+? results?$/).filter({ visible: true })
  const openFigure = async () => {
    await goTo(page, '/home')
    const tile = desk.button(/Open investigations/i)
    // parseInt reads the digits that the tile's text begins with and ignores the rest. The
    // register is then expected to show exactly that number with the plural and without a plus
    // sign, which is stricter than the pattern of the results locator.
    const figure = parseInt(await tile.innerText(), 10)
    await tile.click()
    await expect.poll(() => results.innerText()).toBe(`${figure} results`)
  }
  await openFigure()
  await desk.button(/^\d+ High/).click()
  await desk.button('Remove risk filter').waitFor()
  const narrowed = await results.innerText()
  // Leaves and returns through the history. The status filter came with the link and the risk
  // filter was pressed by hand; an unchanged count shows that both still apply.
  await goTo(page, '/home')
  await page.goBack()
  await desk.button('Remove status filter').waitFor()
  expect(await results.innerText()).toBe(narrowed)

  // Following the link again must give the full figure, so the risk filter pressed before may not
  // narrow it.
  await openFigure()
  await goTo(page, '/home')
  await goTo(page, '/primary-screening/records')
  // Reached by its plain address, the register has the risk filter again but not the link's status
  // filter. The wait has to come first, because count() does not wait and would also give 0 on a
  // screen that is not there yet.
  await desk.button('Remove risk filter').waitFor()
  expect(await desk.button('Remove status filter').count()).toBe(0)
})
