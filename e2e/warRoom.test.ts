/*
 * Drives an alert's war room on one phone and checks it against the practice server: the offline
 * outbox, blockers that refuse a close, a draft that stays put while comments arrive, and the
 * stored copy that is drawn before the server answers. Some tests change the server's state
 * directly to play a colleague. Others set a delay there, to hold the page in a state that would
 * otherwise pass too quickly to be seen.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { travellerNamed } from '../app-server/practice/namedTravellers'
import { addComment } from '../app-server/rows/alertWork'
import { expectAccessible } from './accessibility'
import { goOffline, goTo, restartAtHome, SMALL_PHONE, signIn, useApp } from './app'

const app = useApp({ practice: true })

function alertOf(traveller: string) {
  return travellerNamed(app.server.state, traveller).alert ?? expect.fail(`No alert: ${traveller}`)
}

/**
 * With exact, a string has to match the whole name, so 'Done' does not find a longer label. A
 * regular expression ignores the option.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true })
const openTab = (page: Page, name: string) => page.getByRole('tab', { name }).click()

async function enter(page: Page, traveller: string) {
  await goTo(page, `/alerts/${alertOf(traveller).id}/war-room`)
  await page.getByRole('heading', { name: traveller }).waitFor()
}

test('what is done without a network outlives a restart, and arrives once and in order', async () => {
  // The last assertion reads this same object, so it sees the close as a change the server made to
  // its own row.
  const alert = alertOf('Bernard Chomba')
  const page = await app.open()
  await signIn(page, 'pheoc')
  await enter(page, 'Bernard Chomba')
  await goOffline(page)

  await button(page, 'Acknowledge').click()
  // The search is limited to the dialog, because the button that opened it has the same name.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Acknowledge' }).click()
  await openTab(page, 'Comments')
  await page.getByLabel('Add a comment…').fill('On oxygen at the district hospital.')
  await button(page, 'Post').click()
  await button(page, 'Close case').click()
  await button(page, /^Transferred out of country/).click()
  await button(page, 'Confirm — close alert').click()
  // The four are the acknowledgement, the comment, the case outcome and the close: closing a case
  // queues two writes.
  await page.getByText('4 queued · offline').waitFor()

  await restartAtHome(page)
  // Two tabs of one phone, both with the same outbox.
  await (await page.context().newPage()).goto(app.url)
  await page.context().setOffline(false)
  await page.waitForFunction(() => localStorage.getItem('ALERT_OUTBOX_V1') === '[]')
  // An empty outbox does not show that both tabs are done. The test also waits until no lock is
  // held or waited for, so that a late second send would already be among the requests.
  await page.waitForFunction(async () => {
    const { held, pending } = await navigator.locks.query()
    return held?.length === 0 && pending?.length === 0
  })
  const writes = app.server.requests.filter(
    ({ method, path }) => method !== 'GET' && path.startsWith('/alert'),
  )
  // Compares the whole list, so a write sent by both tabs or out of order fails the test.
  expect(writes.map(({ path }) => path)).toEqual(
    ['acknowledge', 'comments', 'case-outcome', 'close'].map(
      step => `/alerts/${alert.id}/${step}?user_id=7`,
    ),
  )
  expect(alert).toMatchObject({ status: 'CLOSED', close_category: 'TRANSFERRED_OUT_OF_COUNTRY' })
})

test('an alert with blockers is refused its close, then resolved, closed and reopened', async () => {
  const page = await app.open()
  await signIn(page, 'pheoc')
  await enter(page, 'Marceline Tshibanda')
  await expectAccessible(page)
  await openTab(page, 'Case file')
  await expectAccessible(page)

  await button(page, 'Close case').click()
  await button(page, /^Resolved — recovered/).click()
  await button(page, /^Skip/).click()
  await button(page, 'Confirm — close alert').click()
  // The refused close lists two blockers. Done settles one and leaves 1, N/A settles the other,
  // and only then does the way back to confirming appear.
  await page.getByText('2 blocker(s) hold this alert open').waitFor()
  await expectAccessible(page)
  await button(page, 'Done').first().click()
  await page.getByText('1 blocker(s) hold this alert open').waitFor()
  await button(page, 'N/A').click()
  await button(page, 'All clear → confirm').click()
  await page.getByText('Confirmed by laboratory').waitFor()
  await button(page, 'Confirm — close alert').click()

  await page.getByText('Alert closed.').waitFor()
  await button(page, 'Reopen').click()
  await page.getByLabel(/^Reason/).fill('A fellow passenger tested positive.')
  await page.locator('.sheet-foot').getByRole('button', { name: 'Reopen' }).click()
  await openTab(page, 'Timeline')
  await page.getByText('Alert reopened: A fellow passenger tested positive.').waitFor()
  const events = page.getByRole('tabpanel').locator('.tag[data-tone=brand]')
  // The timeline runs from newest to oldest, so the reopening comes first and the task marked Done
  // comes fifth. Older events are cut off.
  expect((await events.allInnerTexts()).slice(0, 5)).toEqual([
    'Alert reopened',
    'Closed',
    'Case outcome recorded',
    'Task not applicable',
    'Task completed',
  ])
})

test("a colleague's comments come in above a draft, which stays where it is", async () => {
  const deed = { state: app.server.state, alert: alertOf('Marceline Tshibanda') }
  for (const text of ['First', 'Second', 'Third']) addComment(deed, text)
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'pheoc')
  await enter(page, 'Marceline Tshibanda')
  await openTab(page, 'Comments')
  const draft = page.getByLabel('Add a comment…')
  await draft.fill('Half a thou')
  // Measures where the draft box stands on the screen, before and after the comment comes in above
  // it.
  const top = () => draft.evaluate(box => Math.round(box.getBoundingClientRect().top))
  const before = await top()

  addComment(deed, 'The family knows')
  // The colleague's comment is already on the server when the network drops and returns. The page
  // has to take it in without a reload.
  await goOffline(page)
  await page.context().setOffline(false)
  await page.getByText('The family knows').waitFor()
  // A precision of -1 allows a difference of less than 5 pixels, so small layout shifts pass but a
  // comment's height does not.
  await expect.poll(top).toBeCloseTo(before, -1)
  expect(await draft.inputValue()).toBe('Half a thou')
})

test('a war room draws from its copy before the server answers, and only for its user', async () => {
  const page = await app.open()
  await signIn(page, 'national')
  await enter(page, 'Augustin Mbuyi')

  // With an answer held back for a minute, the heading after the reload can only come from the
  // copy on the phone, and the page stays at 'Refreshing'.
  app.server.fail(`/alerts/${alertOf('Augustin Mbuyi').id}/case-file`, { delayMs: 60_000 })
  await page.reload()
  await page.getByRole('heading', { name: 'Augustin Mbuyi' }).waitFor()
  await page.getByText('Refreshing').waitFor()

  // A new page in the same context shares the first one's storage. The district user, offline,
  // must still be refused the copy that the national user left there.
  const next = await page.context().newPage()
  await next.goto(app.url)
  await signIn(next, 'district')
  await goOffline(next)
  await goTo(next, `/alerts/${alertOf('Augustin Mbuyi').id}/war-room`)
  await next.getByText('No connection · Connect and try again').waitFor()

  // Both warnings of an offline opening can be read.
  const boxOf = (text: RegExp) => next.locator('ion-toast').getByText(text).boundingBox()
  await expect
    .poll(async () => {
      const [first, second] = [await boxOf(/^Advisor needs/), await boxOf(/^Notifications need/)]
      // The gap between the two messages: with tops at 100 and 160 and a first height of 50 it is
      // 10, and an overlap gives a negative number. While either box is missing the value is not a
      // number, so the poll tries again.
      return first && second && second.y - first.y - first.height
    })
    .toBeGreaterThan(0)
})
