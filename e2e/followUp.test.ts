/*
 * Follows travellers in the follow-up queue on a small phone, and looks at what the server
 * received as well as at the screen. One answer is traced from the form to the alerts table and on
 * to the alert's card. The double tap is played by coordinates under a stopped page clock, so that
 * the time between taps is exact. The reference pages are only opened and checked for
 * accessibility.
 */
import { expect, test } from 'vitest'
import { rowsOf } from '../app-server/state'
import { expectAccessible } from './accessibility'
import { goTo, SMALL_PHONE, signIn, useApp } from './app'

const app = useApp({ practice: true })

/** "Send now" is read out as "Send follow-up check-in", a disease by its count. */
const FIXED_NAMES = ['label-content-name-mismatch']

test('a follow-up answer with symptoms raises an alert for the district', async () => {
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'post')
  await goTo(page, '/FollowUpQueue')
  const row = page.getByRole('button', { name: /^Bijoux Kalonji/ })
  await row.waitFor()
  await expectAccessible(page)

  await row.click()
  await page.getByRole('button', { name: 'Record: Has symptoms…' }).click()
  await page.getByRole('button', { name: 'Fever' }).click()
  // Typed with a decimal comma, which has to arrive as the number 38.9 in the alert and as 38.9°C
  // on its card.
  await page.getByLabel('Temperature, °C').fill('38,9')
  await expectAccessible(page, FIXED_NAMES)
  await page.getByRole('button', { name: 'Save answer' }).click()
  await page.getByText('Saved. An alert was raised for the district team.').waitFor()
  await page.getByText('Passed to an officer to call').waitFor()
  await page.getByRole('button', { name: 'Close follow-up details' }).click()
  await row.waitFor({ state: 'detached' })

  // Takes the last row, so it counts on new alerts being added at the end and on no other being
  // raised in between.
  expect(rowsOf(app.server.state, 'alerts').at(-1)).toMatchObject({
    alert_code: 'FOLLOWUP_SYMPTOMATIC',
    district_code: 'Northgate District',
    reported: { name: 'Bijoux Kalonji', celsius: 38.9 },
  })

  await goTo(page, '/alerts')
  await page.getByLabel('Search alerts').fill('bijoux')
  const card = page.getByRole('article').filter({ hasText: 'follow-up reports symptoms' })
  // The `s` flag lets the dots run over line breaks, which `innerText` puts between the parts of
  // the card.
  expect(await card.innerText()).toMatch(/Open.*Bijoux Kalonji.*38\.9°C/s)
  await card.getByRole('button').click()
  await page.getByText('Bijoux Kalonji reports symptoms during the follow-up').waitFor()
})

test('the second half of a double tap on an overdue traveller records nothing', async () => {
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'post')
  await goTo(page, '/FollowUpQueue')
  const row = page.getByRole('button', { name: /Day \d+ of 21/ }).first()
  const well = page.getByRole('button', { name: 'Record: Well' })
  const before = app.server.requests.length
  // Reads the log anew at each call, leaving out what was requested before this point.
  const answers = () =>
    app.server.requests
      .slice(before)
      .filter(({ method, path }) => method === 'POST' && path.includes('/outcome'))

  // The answer lies where the finger has just opened the question.
  await row.click()
  // The question is opened once just to measure where "Well" lies, then cancelled, so that the
  // same point can be tapped on the list. A button at x 16 and y 500 with a height of 56 would
  // give the point 116, 552.
  const { x = 0, y = 0, height = 0 } = (await well.boundingBox()) ?? {}
  const tap = () => page.touchscreen.tap(x + 100, y + height - 4)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await well.waitFor({ state: 'detached' })
  // Everything must be gone before the clock stops, as a removal that hangs on a timer would not
  // happen afterwards.
  await page.locator('.tap-pane').waitFor({ state: 'detached' })

  await page.clock.install()
  // From here the page's time moves only through `runFor`.
  await page.clock.pauseAt(Date.now() + 60_000)
  // The first tap opens the question and the second hits the answer at the same instant. A third
  // follows after 200 ms. None of them may record anything; the fourth, at 700 ms, must.
  await tap()
  await tap()
  await page.clock.runFor(200)
  expect(await well.count()).toBe(1)
  await tap()
  await page.clock.runFor(500)
  expect(await well.isVisible()).toBe(true)
  expect(answers()).toEqual([])

  await tap()
  // Saving may need timers, so the clock has to run again before the message is awaited.
  await page.clock.resume()
  await page.getByText(/^Saved: .+ is well$/).waitFor()
  expect(answers()).toHaveLength(1)
})

test('the IHR reference can be read by everybody', async () => {
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'district')
  await goTo(page, '/alerts/matrix')
  for (const name of ['Tier 2', 'Annex 2', '7-1-7', 'Escalation', 'PHEIC']) {
    await page.getByRole('tab', { name }).click()
    await expectAccessible(page, FIXED_NAMES)
  }
})
