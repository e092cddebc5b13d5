/*
 * Drives the alert lists in a phone-sized browser and checks what reaches the server as well as
 * what the screen shows. The first test loads the list, restarts offline and expects that reading
 * alone sends no write. The second answers alerts by swipe, keyboard and button, and compares the
 * server's log of writes with the exact sequence expected. The traveller's name links the two
 * sides: it finds the card on the page and the alert's id in the server state.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { travellerNamed } from '../app-server/practice/namedTravellers'
import { expectAccessible } from './accessibility'
import { goOffline, goTo, signIn, useApp } from './app'

const app = useApp({ practice: true })

/** "Case File" is read out as "Open case file record". */
const FIXED_NAMES = ['label-content-name-mismatch']

const cardOf = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
/**
 * Looks the id up in the server state on each call. A traveller without an alert gives a path
 * ending in "undefined", which matches no real write.
 */
const pathOf = (name: string) => `/alerts/${travellerNamed(app.server.state, name).alert?.id}`

/**
 * Paths of all requests under /alerts that are not GET, in the order logged and without their
 * query, so that they compare as plain strings.
 */
function alertWrites() {
  return app.server.requests
    .filter(({ method, path }) => method !== 'GET' && path.startsWith('/alerts'))
    .map(({ path }) => path.replace(/\?.*/, ''))
}

/** With a finger, and from the edge at which the side menu waits. */
async function swipe(page: Page, card: Locator) {
  const headline = card.getByRole('heading')
  // The card has to be on screen before its height is read, because the touch goes to viewport
  // coordinates.
  await headline.evaluate(element => element.scrollIntoView({ block: 'center' }))
  const y = (await headline.boundingBox())?.y ?? 0
  // Playwright's own touchscreen offers a tap but no drag, so the touch goes through the DevTools
  // protocol, which only Chromium speaks.
  const screen = await page.context().newCDPSession(page)
  // The finger lands at x = 30 and moves in four steps to 240, which is 210 pixels to the right at
  // one height.
  for (const x of [30, 60, 110, 170, 240]) {
    const type = x === 30 ? 'touchStart' : 'touchMove'
    await screen.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y }] })
  }
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test('after a pull and a restart without a network the list holds, and nothing is unsent', async () => {
  const page = await app.open()
  await signIn(page, 'national')
  await goTo(page, '/alerts')
  await page.getByRole('button', { name: 'All Time' }).click()
  await page.getByRole('button', { name: '50+ Total' }).waitFor()
  await expectAccessible(page)

  await goOffline(page)
  await page.reload()
  await page.getByText('Showing the copy on this phone').waitFor()
  await page.getByRole('button', { name: 'All Time' }).click()
  await page.getByRole('button', { name: '50+ Total' }).waitFor()
  await page.getByLabel('Search alerts').fill('tshibanda')
  await cardOf(page, 'Marceline Tshibanda').getByRole('button').click()
  await page.getByRole('heading', { name: 'Alert lifecycle' }).waitFor()
  await expectAccessible(page)

  await page.context().setOffline(false)
  // Only when the phone calls itself synced does an empty list of writes prove anything. Being in
  // the document is enough, so the text need not be visible.
  await page.getByText('All synced').first().waitFor({ state: 'attached' })
  expect(alertWrites()).toEqual([])
})

test('a supervisor swipes, undoes, acknowledges and closes', async () => {
  const page = await app.open()
  await signIn(page, 'pheoc')
  await goTo(page, '/my-cases')
  await page.getByRole('tab', { name: 'Open' }).click()
  const swiped = cardOf(page, 'Carl Hendricks')
  const confirmed = cardOf(page, 'Rosine Kapinga')
  const closed = cardOf(page, 'Bernard Chomba')
  await swiped.waitFor()
  await expectAccessible(page, FIXED_NAMES)

  // This swipe is taken back, and the same alert is closed later. Had its acknowledgement been
  // sent all the same, the list of writes below would hold a fifth path.
  await swipe(page, closed)
  await page.getByRole('button', { name: 'Undo' }).click()
  await page.getByText('Not acknowledged.').waitFor()
  await swipe(page, swiped)
  // An acknowledged alert leaves the "Open" tab, so the card's removal shows that the swipe
  // counted.
  await swiped.waitFor({ state: 'detached' })

  await confirmed.getByRole('button', { name: 'Acknowledge', exact: true }).press('Enter')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Acknowledge' }).click()
  await confirmed.waitFor({ state: 'detached' })

  await closed.getByRole('button', { name: 'Close', exact: true }).click()
  await page.getByRole('button', { name: 'False positive' }).click()
  await page.getByRole('button', { name: 'Confirm — close alert' }).click()
  await closed.waitFor({ state: 'detached' })

  // The order counts here: closing makes two writes, the outcome of the case before the close
  // itself.
  expect(alertWrites()).toEqual([
    `${pathOf('Carl Hendricks')}/acknowledge`,
    `${pathOf('Rosine Kapinga')}/acknowledge`,
    `${pathOf('Bernard Chomba')}/case-outcome`,
    `${pathOf('Bernard Chomba')}/close`,
  ])
  await page.getByRole('article').getByRole('heading').first().click()
  await page.waitForURL('**/war-room')
})
