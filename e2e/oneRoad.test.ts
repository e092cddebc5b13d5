/*
 * Takes a single traveller from a passport read without a network through examination, alert,
 * closing and follow-up to the weekly report. Each helper does one role's part on that role's own
 * page, and between them the test reads the server's state to see what has arrived. The order is
 * fixed, because a step works on the record that an earlier one left on the shared server. The
 * pages stay open, so that three of them can be checked for unsent records at the end.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { rowsOf } from '../app-server/state'
import { goOffline, goTo, signIn, useApp, withinOneDay } from './app'
import { showToCamera } from './camera'
import { caseDesk } from './desks/caseDesk'
import { deskWithScanner, untilReadersKept } from './desks/documentScanner'
import { reportDesk } from './desks/reportDesk'

// The server begins empty, so every figure on the way can only count this one traveller.
await withinOneDay()
const app = useApp()
const TRAVELLER = /WANJIRU GRACE NJERI/i

async function phoneOf(username: string, address: string) {
  const page = await app.open()
  await signIn(page, username)
  await goTo(page, address)
  return page
}

/**
 * The readers must be kept before the network goes, and the network goes before the passport is
 * shown, so reading and referral both happen offline. The page is returned still offline, and the
 * caller has to reconnect it.
 */
async function referWithoutNetwork() {
  const page = await app.open()
  const { openScanner, confirm, referBleeding, read } = await deskWithScanner(page)
  await untilReadersKept(page)
  await goOffline(page)

  await showToCamera(page, 'passport')
  await openScanner()
  await confirm()
  await referBleeding('kenya')
  await read('Saved · referred')
  return page
}

/**
 * Expects a page that already shows the queue. The referral may arrive after the call, since the
 * click on Claim waits for the card. The case is opened only after the claim is confirmed.
 */
async function examineAndFile(page: Page) {
  const desk = caseDesk(page)
  const card = page.getByRole('article').filter({ hasText: TRAVELLER })
  await card.getByRole('button', { name: /^Claim/ }).click()
  await card.getByText('Claimed by you').waitFor()
  await card
    .getByRole('button', { name: /^(Open|Start|Begin)/ })
    .last()
    .click()

  await desk.read('Traveler Identity')
  await desk.press('Save & continue')
  await desk.atStep(2)
  // Vomiting and the contact with a dead body are added to the bleeding of the referral; the alert
  // awaited below follows from the analysis of the case.
  await desk.press('Vomiting', 'Next')
  await desk.answer(/dead body/, 'Yes')
  await desk.press('Analyse →')
  await desk.button('Review complete — Disposition →').last().click()
  await desk.read('Alert Auto-Triggered')
  await desk.isolateAndFile()
  await desk.press('Back to queue')
}

async function workAndClose(page: Page) {
  const { press, button, field, read } = caseDesk(page)
  await page.getByRole('article').filter({ hasText: TRAVELLER }).getByRole('heading').click()
  await page.getByRole('tab', { name: 'Tasks' }).waitFor()
  await press('Acknowledge')
  // The confirming button has the same name as the one that opened the dialog, so it is looked up
  // inside the dialog.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Acknowledge' }).click()
  await page.getByRole('tab', { name: 'Tasks' }).click()
  await press('Add')
  await field('Action label').fill('Trace the fellow passengers')
  // The presses run in this order: the task has to exist before it can be completed. The test
  // later expects exactly this one follow-up, as COMPLETED.
  await press('Create', 'Complete', 'Close case')
  await button(/^Transferred out of country/).click()
  await press('Confirm — close alert')
  await read('Alert closed.')
}

/** Each screen that counts travellers, and the figures that it must show of this one. */
const COUNTED: [address: string, ...buttons: (string | RegExp)[]][] = [
  ['/secondary-screening/records', '1 Total', '1 Referred', '0 Unsynced', TRAVELLER],
  ['/primary-screening/records', '1 Total', '1 Critical', '0 Active', TRAVELLER],
  ['/screening-dashboard', '1 Screened', '1 Referred', /^0 Open alerts/],
  ['/primary-screening/report', '1 Travellers screened'],
  ['/secondary-screening/report', /^1 (Total cases|Cases opened)/i],
]

async function findCountedOnce(page: Page) {
  await goTo(page, '/home')
  await expect.poll(() => page.locator('.home .figure--hero').innerText()).toBe('1')
  for (const [address, ...buttons] of COUNTED) {
    await goTo(page, address)
    // With a string, exact keeps "1 Total" from matching "11 Total". It has no effect on a
    // pattern, so the patterns for figures bring their own anchor.
    for (const name of buttons) await page.getByRole('button', { name, exact: true }).waitFor()
  }
}

async function reportTheWeek(page: Page) {
  const desk = reportDesk(page)
  await desk.openReport()
  // The one figure typed here is the traveller whom the server must later hold as total_screened
  // 1. The template has to be published before this report is opened.
  await desk.enterFigures({ Female: 1 })
  await desk.submitReport()
  await desk.read('Received')
}

test('one traveller goes the whole road, from the passport to the week’s report', async () => {
  const { state } = app.server
  // The examiner's queue is opened while it is still empty, so the referral has to reach a screen
  // that is already showing.
  const examiner = await phoneOf('secondary', '/NotificationsCenter')
  const screener = await referWithoutNetwork()
  // Must be read before the network returns: it shows that the message about saving came from the
  // phone alone.
  expect(rowsOf(state, 'primary_screenings')).toEqual([])
  await screener.context().setOffline(false)

  await examineAndFile(examiner)
  // Filing reaches the server with a delay, hence the polling. An array in toMatchObject must also
  // agree in length, so a second alert would fail here.
  await expect
    .poll(() => rowsOf(state, 'alerts'), { timeout: 20_000 })
    .toMatchObject([{ routed_to_level: 'NATIONAL', status: 'OPEN' }])

  const national = await phoneOf('national', '/my-cases')
  await workAndClose(national)
  // Read without polling, which relies on the server having the closure by the time the screen
  // says that the alert is closed.
  expect(rowsOf(state, 'alerts')).toMatchObject([{ status: 'CLOSED' }])
  expect(rowsOf(state, 'alert_followups')).toMatchObject([{ status: 'COMPLETED' }])

  const post = await phoneOf('post', '/FollowUpQueue')
  // The 1 at the end of the name is the count, so the follow-up must be listed exactly once within
  // that span.
  await post.getByRole('button', { name: 'Next 7 days 1' }).click()
  await post.getByRole('button', { name: TRAVELLER }).waitFor()
  await findCountedOnce(post)

  await reportDesk(national).publishTemplate('Weekly count')
  await reportTheWeek(post)
  expect(rowsOf(state, 'aggregated_submissions')).toMatchObject([{ total_screened: 1 }])

  for (const page of [screener, examiner, post]) {
    await goTo(page, '/sync')
    await page.getByRole('heading', { name: /^All \d+ records on server/ }).waitFor()
  }
}, 300_000)
