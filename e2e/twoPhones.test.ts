/*
 * Plays two officers on separate phones who work on the same case or alert, and checks that late
 * or offline work does not overwrite what a colleague has done. Each test drives both pages
 * through desk helpers and reads the outcome from the server's state. The order of steps is the
 * substance here: a wait on the server usually separates one officer's deed from the other's, so
 * that the second one really acts on an outdated page.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { travellerNamed } from '../app-server/practice/namedTravellers'
import { acknowledgeAlert, blockersOf, rowsOfAlert } from '../app-server/rows/alertWork'
import { goOffline, goTo, SMALL_PHONE, signIn, useApp } from './app'
import { caseDesk } from './desks/caseDesk'

const app = useApp({ practice: true })

/**
 * Looks the traveller up in the server's state at each call, so a poll has to call it again rather
 * than keep an earlier result.
 */
const held = (name: string) => travellerNamed(app.server.state, name)
const eventually = <T>(read: () => T) => expect.poll(read, { timeout: 20_000 })

async function openForm(page: Page, name: string) {
  // The route needs the client_uuid of the referral, not an id of the case. Reading the name
  // afterwards makes sure that the form is up before a caller acts on it.
  await goTo(page, `/secondary-screening/${held(name).referral.client_uuid}`)
  await caseDesk(page).read(name)
}

/** Goes on with the case from wherever it stands, up to its analysis. */
async function analyse(page: Page) {
  const desk = caseDesk(page)
  await desk.openStep(2)
  await desk.press('Stiff Neck')
  await desk.openStep(3)
  await desk.answer(/mass gathering/, 'Yes')
  await desk.press('Analyse →')
  await desk.atStep(4)
  // Ends on step 5 with nothing filed, so a caller can put another officer's deed between the
  // analysis and the filing.
  await desk.openStep(5)
}

test('what one officer has filed, another who still has the form open cannot undo', async () => {
  const [a, b] = await Promise.all([app.open({ viewport: SMALL_PHONE }), app.open()])
  await Promise.all([signIn(a, 'secondary'), signIn(b, 'post')])
  const [deskA, deskB] = [caseDesk(a), caseDesk(b)]

  const closed = 'Josué Kitenge'
  await openForm(a, closed)
  await deskA.press('Save & continue')
  await deskA.atStep(2)
  // The first officer's case has to be on the server before the second one opens the form, so that
  // both work on the same case.
  await eventually(() => held(closed).secondaryCase?.traveler_full_name).toBe(closed)

  await openForm(b, closed)
  await analyse(b)
  await deskB.isolateAndFile()
  await eventually(() => held(closed).secondaryCase?.case_status).toBe('CLOSED')
  await eventually(() => held(closed).alert).toBeDefined()
  // A copy is needed: if the server changed its rows in place, the later comparison would
  // otherwise hold the rows against themselves and pass.
  const filed = structuredClone(held(closed))
  expect(filed.secondaryCase).toMatchObject({ final_disposition: 'ISOLATED' })

  // This page has stood on step 2 since before the filing, so its close comes from an outdated
  // form.
  await deskA.press('Close without screening', 'Traveller left')
  await deskA.read('This case is already filed.')
  expect(held(closed)).toEqual(filed)

  const twice = 'Wanjiku Gathoni'
  await openForm(a, twice)
  await analyse(a)
  await openForm(b, twice)
  // Both analyses are finished before either officer files. The second phone files first, which
  // makes the first phone's filing the late one.
  await analyse(b)
  await deskB.isolateAndFile()
  await eventually(() => held(twice).secondaryCase?.case_status).toBe('CLOSED')
  const first = structuredClone(held(twice).secondaryCase)
  await deskA.isolateAndFile()
  await deskA.read(
    /^Wanjiku Gathoni · Another officer filed this case first · .* Tell your supervisor now$/,
  )
  await deskA.press('Back to queue')
  await goTo(a, '/primary-screening/records')
  await deskA.button('1 Needs attention').click()
  // The disposition and risk in the message are those of the filing that came first, and the
  // server's case must still equal the copy taken then.
  await deskA.read(/Another officer filed this case first \(ISOLATED, CRITICAL risk\)/)
  expect(held(twice).secondaryCase).toEqual(first)
})

test('an officer who goes on with an open examination finds there what a colleague has found', async () => {
  const [a, b] = await Promise.all([app.open({ viewport: SMALL_PHONE }), app.open()])
  await Promise.all([signIn(a, 'secondary'), signIn(b, 'post')])
  const [deskA, deskB] = [caseDesk(a), caseDesk(b)]
  const name = 'Tendai Marufu'
  const temperature = (page: Page) => page.getByLabel(/^Temperature/).filter({ visible: true })

  await openForm(a, name)
  await deskA.openStep(2)
  await temperature(a).fill('36.8')
  await deskA.press('Next')
  await eventually(() => held(name).secondaryCase?.temperature_value).toBe(36.8)
  // The officer returns to step 2 and leaves the form from there, so the examination with 36.8 is
  // still open when the colleague records 39.6.
  await deskA.openStep(2)
  await goTo(a, '/NotificationsCenter')

  await openForm(b, name)
  await deskB.openStep(2)
  await temperature(b).fill('39.6')
  await deskB.press('Stiff Neck', 'Next')
  await eventually(() => held(name).secondaryCase?.temperature_value).toBe(39.6)

  const card = a.getByRole('article').filter({ hasText: name })
  await card.getByRole('button', { name: /^Continue/ }).click()
  // The field must now show 39.6. If the form still held 36.8, the next step would send the old
  // reading over the new one.
  await expect.poll(() => temperature(a).inputValue()).toBe('39.6')
  await deskA.press('Next')
  await deskA.atStep(3)
  await eventually(() => held(name).secondaryCase?.symptoms).toContainEqual(
    expect.objectContaining({ symptom_code: 'stiff_neck', is_present: 1 }),
  )
  // Checked after this officer has pressed Next, so it covers what that step sent as well as what
  // the form displayed.
  expect(held(name).secondaryCase?.temperature_value).toBe(39.6)
})

test('what an officer finds after a colleague has closed the case is kept until it is filed', async () => {
  const [a, b] = await Promise.all([app.open({ viewport: SMALL_PHONE }), app.open()])
  await Promise.all([signIn(a, 'secondary'), signIn(b, 'post')])
  const [deskA, deskB] = [caseDesk(a), caseDesk(b)]
  const name = 'Samuel Chiwaya'

  await openForm(a, name)
  await a.getByLabel('Age (years) or Year of Birth').fill('41')
  await deskA.press('Save & continue')
  await eventually(() => held(name).secondaryCase?.traveler_age_years).toBe(41)

  await goTo(b, '/NotificationsCenter')
  const card = b.getByRole('article').filter({ hasText: name })
  await card.getByRole('button', { name: 'Close without screening' }).click()
  await deskB.press('Duplicate')
  // The case is closed without any examination before the first officer goes on, so the findings
  // that follow belong to a case that has already ended.
  await eventually(() => held(name).secondaryCase?.case_status).toBe('CLOSED')

  await analyse(a)
  await deskA.read(
    /^Samuel Chiwaya · Another officer has ended this case · .* Go on and file them$/,
  )
  // The analysis was made on the phone, but the closed case on the server has taken none of it:
  // its symptoms are still empty.
  expect(held(name).secondaryCase).toMatchObject({ case_status: 'CLOSED', symptoms: [] })
  await goTo(a, '/primary-screening/records')
  await deskA.button('1 Needs attention').click()
  await deskA.read(/Another officer has ended this case \(not screened\)/)
  await a.getByText(name, { exact: true }).filter({ visible: true }).last().click()
  await deskA.button(/^Continue screening/).click()
  // Opens step 5 without a new analysis, so the filing rests on what was kept from before. Only
  // now do the disposition and the alert reach the server.
  await deskA.openStep(5)
  await deskA.isolateAndFile()
  await eventually(() => held(name).secondaryCase?.final_disposition).toBe('ISOLATED')
  await eventually(() => held(name).alert).toBeDefined()
})

async function openWarRoom(page: Page, name: string) {
  await goTo(page, `/alerts/${held(name).alert?.id}/war-room`)
  await page.getByRole('heading', { name }).filter({ visible: true }).waitFor()
}

/**
 * Returns after the last press without waiting for a result, because the close may be queued
 * offline or sent at once. Callers check which it was.
 */
async function closeAsRecovered(page: Page, name: string) {
  await openWarRoom(page, name)
  const desk = caseDesk(page)
  await desk.button('Close case').click()
  await desk.button(/^Resolved — recovered/).click()
  await desk.button('Confirm — close alert').click()
}

test('closes made without a network undo nothing that a colleague has done since', async () => {
  const [confirmed, reopened] = ['Bernard Chomba', 'Marceline Tshibanda'] as const
  const alertOf = (name: string) => held(name).alert ?? expect.fail(`No alert: ${name}`)
  const { state } = app.server
  acknowledgeAlert({ state, alert: alertOf(confirmed) })
  // Completed blockers leave nothing to hold this alert open, so the colleague's close further
  // down can go through. Both alerts are prepared before a phone reads them.
  for (const task of blockersOf(state, alertOf(reopened))) task.status = 'COMPLETED'
  const [a, b] = await Promise.all([app.open({ viewport: SMALL_PHONE }), app.open()])
  await Promise.all([signIn(a, 'pheoc'), signIn(b, 'national')])
  const [deskA, deskB] = [caseDesk(a), caseDesk(b)]

  // Both war rooms are visited while there is a network, so that the phone has a copy to open once
  // it is offline.
  for (const name of [confirmed, reopened]) await openWarRoom(a, name)
  await goOffline(a)
  for (const name of [confirmed, reopened]) {
    await closeAsRecovered(a, name)
    // One close queues two writes, the case outcome and the close itself. The second alert also
    // reads 2 rather than 4, so each war room counts its own.
    await deskA.read('2 queued · offline')
  }

  // While the first phone is offline, the colleague records an outcome on one alert, and closes
  // and reopens the other. Each wait makes sure that the server has the change before the queued
  // closes are released.
  await openWarRoom(b, confirmed)
  await deskB.button('More actions').click()
  await deskB.button(/^Record outcome/).click()
  await deskB.choice('Confirmed').click()
  await b.getByLabel('Notes').fill('Two positive tests')
  await deskB.press('Save outcome')
  await eventually(() => rowsOfAlert(state, 'alert_outcomes', alertOf(confirmed))).toHaveLength(1)
  await closeAsRecovered(b, reopened)
  await eventually(() => alertOf(reopened).status).toBe('CLOSED')
  await deskB.button('Reopen').click()
  await b.getByLabel(/^Reason/).fill('A contact has fallen ill.')
  await b.locator('.sheet-foot').getByRole('button', { name: 'Reopen' }).click()
  await eventually(() => alertOf(reopened).status).toBe('ACKNOWLEDGED')

  await a.context().setOffline(false)
  for (const name of [reopened, confirmed]) {
    await openWarRoom(a, name)
    await deskA.read('A colleague has changed this alert since.')
    expect(alertOf(name).status).toBe('ACKNOWLEDGED')
  }
  // Exactly one outcome, with the colleague's notes: the queued one was neither added beside it
  // nor put in its place.
  const outcomes = rowsOfAlert(state, 'alert_outcomes', alertOf(confirmed))
  expect(outcomes).toMatchObject([{ notes: 'Two positive tests' }])
})
