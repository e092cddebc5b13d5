/*
 * Checks the two registers that list records held by the server: reading them must cause no
 * writes, continuing a listed case must not lose its findings, and a filing made offline must
 * arrive in the end. The helpers open, read and close records through the page, while the tests
 * look at the server's rows and its request log to see what was really sent.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { travellerNamed } from '../app-server/practice/namedTravellers'
import { saveCase } from '../app-server/rows/cases'
import { goOffline, goTo, signIn, useApp } from './app'
import { caseDesk } from './desks/caseDesk'

const app = useApp({ practice: true })

const SCREENINGS = '/secondary-screening/records'
const CASES = '/primary-screening/records'

/**
 * Looks the traveller up anew at each call. There may be no case, which the callers cover with
 * `?.` or `?? {}`.
 */
const caseOf = (name: string) => travellerNamed(app.server.state, name).secondaryCase
const card = (page: Page, name: string) =>
  page.getByRole('article').filter({ hasText: name, visible: true })

async function openRecord(page: Page, name: string) {
  await page.getByLabel('Search records').filter({ visible: true }).fill(name)
  await card(page, name).getByRole('button', { name }).click()
  await page.getByRole('dialog', { name }).waitFor()
}

async function closeRecord(page: Page, name: string) {
  await caseDesk(page).press('Close')
  await page.getByRole('dialog', { name }).waitFor({ state: 'hidden' })
}

async function readRecord(page: Page, name: string) {
  const desk = caseDesk(page)
  await openRecord(page, name)
  // `all()` does not wait for tabs to appear but takes those present at that moment, which is why
  // openRecord waits for the dialog first.
  for (const tab of await page.locator('ion-modal.show-modal').getByRole('tab').all()) {
    await tab.click()
    await desk.checkAccessible()
  }
  await closeRecord(page, name)
}

async function continueFromQueue(page: Page, name: string) {
  await goTo(page, '/NotificationsCenter')
  await card(page, name).getByRole('button', { name: 'Continue secondary screening' }).click()
}

function writes() {
  return app.server.requests.filter(
    ({ method, path }) => method !== 'GET' && path !== '/client-logs',
  )
}

test('looking at other phones’ records sends nothing, and leaves nothing to send', async () => {
  const page = await app.open()
  await signIn(page, 'secondary')
  const desk = caseDesk(page)
  // Signing in sends requests of its own; emptying the log here leaves only what the looking
  // causes.
  app.server.requests.length = 0

  for (const register of [SCREENINGS, CASES]) {
    await goTo(page, register)
    await card(page, 'Tendai Marufu').waitFor()
    await desk.press('Filters')
    await desk.checkAccessible()
    await desk.press('Filters')
    await readRecord(page, 'Tendai Marufu')
    await readRecord(page, 'Marceline Tshibanda')
  }

  // A new start flushes all that is due.
  await page.reload()
  // Each anchor belongs to its own alternative: "0 Unsynced" matches, while "10 Unsynced" and
  // "Unsynced 10" do not.
  await desk.button(/^0 Unsynced|Unsynced 0$/).waitFor()
  await goTo(page, SCREENINGS)
  await desk.button('All sent').waitFor()
  // That nothing is sent cannot be waited for, so a late write gets three seconds to show itself.
  await page.waitForTimeout(3000)
  expect(writes()).toEqual([])
}, 120_000)

test('a case that was only listed is continued and saved: the server keeps its findings', async () => {
  const page = await app.open()
  await signIn(page, 'secondary')
  const desk = caseDesk(page)
  // Only symptoms marked present are kept, and their codes are sorted, so the order of the
  // server's rows does not affect the comparison.
  const findings = () => {
    const { symptoms = [], pulse_rate, travel_document_number } = caseOf('George Kapembwa') ?? {}
    const present = symptoms.filter(row => row.is_present).map(row => row.symptom_code)
    return { present: present.sort(), pulse_rate, travel_document_number }
  }
  const before = findings()
  // Two empty lists would agree at the end and prove nothing, so there must be findings to lose.
  expect(before.present).not.toEqual([])

  await goTo(page, CASES)
  await card(page, 'George Kapembwa').waitFor()
  await continueFromQueue(page, 'George Kapembwa')
  await desk.atStep(4)
  await desk.openStep(1)
  await desk.field('Occupation').fill('Lorry driver')
  await desk.press('Save & continue')

  await expect
    .poll(() => caseOf('George Kapembwa')?.traveler_occupation, { timeout: 20_000 })
    .toBe('Lorry driver')
  expect(findings()).toEqual(before)
})

test('a filing made without a network arrives, although the register sees the case open', async () => {
  const page = await app.open()
  await signIn(page, 'secondary')
  const desk = caseDesk(page)
  await goTo(page, CASES)
  await openRecord(page, 'George Kapembwa')
  await desk.press('Continue screening →')
  await desk.atStep(4)
  await page.waitForLoadState('networkidle')

  await goOffline(page)
  await desk.button('Review complete — Disposition →').last().click()
  await desk.isolateAndFile()
  await desk.press('Back to queue')
  await page.waitForURL('**/#/NotificationsCenter')

  // The network returns, and the register hears from the server before the engine does.
  const held = caseOf('George Kapembwa')
  // `held` is also what the last poll returns, so the test relies on the server changing this same
  // row object in place.
  if (held) saveCase(app.server.state, held, { record_version: 50 })
  // The failure has no end of its own: it lasts until `recover()`, which keeps the filing back
  // while the register loads the open case.
  app.server.fail('/secondary-screenings', { drop: true }, Number.POSITIVE_INFINITY)
  await page.context().setOffline(false)
  await goTo(page, CASES)
  // Waiting starts before the record is opened, or a quick answer could be missed.
  const detailAnswered = page.waitForResponse(`**/screening-records/${held?.id}?*`)
  await openRecord(page, 'George Kapembwa')
  await detailAnswered
  expect(held?.case_status).toBe('IN_PROGRESS')

  app.server.recover()
  await expect
    .poll(
      async () => {
        const send = desk.button('Sync Now')
        // The button can go away between the check and the click. A failed click is swallowed
        // after a second, and the next round of the poll tries again.
        if (await send.isVisible()) await send.click({ timeout: 1000 }).catch(() => {})
        return held
      },
      { timeout: 20_000, interval: 500 },
    )
    .toMatchObject({ case_status: 'CLOSED', final_disposition: 'ISOLATED' })
})
