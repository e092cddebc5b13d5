/*
 * Works the case form in a real browser, from the border screening to the filed case, under the
 * conditions that could lose or falsify an answer: no network, a failing server, reloads, a small
 * screen with a keyboard, and double taps. The tests act through caseDesk and then read the
 * practice server's tables to see what arrived. They share one server, and what one test files
 * stays in its state, so each works on a traveller that no other test here changes. Uploads run in
 * the background, which is why server state is polled before it is compared.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { travellerNamed } from '../app-server/practice/namedTravellers'
import { rowsOf } from '../app-server/state'
import { goOffline, goTo, SMALL_PHONE, signIn, useApp } from './app'
import { fileBleedingTraveller } from './desks/bleedingTraveller'
import { caseDesk } from './desks/caseDesk'

const app = useApp({ practice: true })
/**
 * Of the 640 pixels of the small phone 340 stay above the keyboard; the width is unchanged.
 */
const WITH_KEYBOARD = { ...SMALL_PHONE, height: 340 }

test('without a network a bleeding traveller is referred, examined and filed; the alert follows', async () => {
  const page = await app.open()
  await signIn(page, 'post')
  await goOffline(page)
  // Everything up to the filing happens offline, so the rows compared below can only come from the
  // upload after the network returns.
  await fileBleedingTraveller(page, 'JOHN MOYO', caseDesk(page).checkAccessible)

  await page.context().setOffline(false)
  const { state } = app.server
  // The lookup by name runs only once the screening row has arrived; until then the poll simply
  // sees false and asks again.
  const hasAlert = () => {
    const arrived = rowsOf(state, 'primary_screenings').some(
      row => row.traveler_full_name === 'JOHN MOYO',
    )
    return arrived && travellerNamed(state, 'JOHN MOYO').alert !== undefined
  }
  await expect.poll(hasAlert, { timeout: 20_000 }).toBe(true)
  const { referral, screening } = travellerNamed(state, 'JOHN MOYO')
  const cases = rowsOf(state, 'secondary_screenings').filter(
    row => row.primary_screening_id === screening.client_uuid,
  )
  expect(referral.status).toBe('CLOSED')
  // An array here must match in length too, so a second case for this screening would fail the
  // test. A bare length, as for symptoms, checks the number of entries and not which they are.
  expect(cases).toMatchObject([
    {
      case_status: 'CLOSED',
      risk_level: 'CRITICAL',
      traveler_age_years: 41,
      temperature_value: 39.5,
      symptoms: { length: 4 },
      exposures: [{ exposure_code: 'CONTACT_DEAD_BODY', response: 'YES' }],
      actions: [{ action_code: 'ISOLATION_PRECAUTIONS' }],
      suspected_diseases: { length: 3 },
    },
  ])
  // The alert is tied to the case by the server's id, and exactly one is allowed.
  expect(
    rowsOf(state, 'alerts').filter(row => row.secondary_screening_id === cases[0]?.id),
  ).toMatchObject([{ routed_to_level: 'NATIONAL', risk_level: 'CRITICAL' }])
})

test('an early Ebola suspect is referred on one phone, and another says to isolate', async () => {
  const screener = await app.open()
  await signIn(screener, 'post')
  await goTo(screener, '/PrimaryScreening')
  const border = caseDesk(screener)
  await border.choice('→ Entry').click()
  await border.enterTraveller('MWAMBA ILUNGA', 'Male')
  await border.comeFrom('dr congo')
  await border.press('Nowhere else', 'On foot', 'Symptomatic')
  await border.field('Temperature value').fill('38.6')
  await border.press('Save and refer')
  await border.field('Phone').fill('0970 123 456')
  await border.field('Address in Kavelia').fill('Plot 5, Market Road')
  await border.press('Save and refer')
  await border.read('Saved · referred')
  const { state } = app.server
  const hasArrived = () =>
    rowsOf(state, 'primary_screenings').some(row => row.traveler_full_name === 'MWAMBA ILUNGA')
  // The second phone finds the referral through the server, so the first phone's upload has to be
  // there before it is looked up.
  await expect.poll(hasArrived, { timeout: 20_000 }).toBe(true)

  // A second browser profile with storage of its own, so it knows nothing of the first phone but
  // what the server passes on.
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'secondary')
  const { referral } = travellerNamed(state, 'MWAMBA ILUNGA')
  await goTo(page, `/secondary-screening/${referral.client_uuid}`)
  const { read, press, atStep, pickCountry, answer, button, choice } = caseDesk(page)
  await read('Traveler Identity')
  await page.getByLabel('Age (years) or Year of Birth').fill('41')
  await pickCountry('Nationality', 'Tanzania')
  await press('Save & continue')
  await atStep(2)
  await press('Vomiting')
  // Measured while step 2 still shows, since the place of this button is where the second half of
  // a double tap would land.
  const { x = 0, y = 0 } = (await button('Next').boundingBox()) ?? {}
  // Not awaited yet: the watch has to run before "Next" is pressed, and it ends only when step 3
  // is there. Awaited here, it would wait for a step that nobody opens.
  const underSecondTap = page.evaluate(
    async ([x, y]) => {
      const isThere = () => document.querySelector('[aria-current=step][aria-label^="Section 3:"]')
      // Looks once per frame, so that the point is tested in the first moments of the new step,
      // when a second tap would come.
      while (!isThere()) await new Promise(requestAnimationFrame)
      return document.elementFromPoint(x, y)?.closest('button')?.textContent
    },
    [x + 20, y + 20] as const,
  )
  await press('Next')
  // Undefined means that no button lies under that point; otherwise this would be the button's
  // text.
  expect(await underSecondTap).toBeUndefined()
  await answer(/dead body/, 'Yes')
  await press('Analyse →')
  await read('Isolate the traveller now')
  await button('Review complete — Disposition →').last().click()
  await button(/^Tap to record: Isolation/)
    .filter({ hasText: 'Now' })
    .click()
  await choice('Isolated / admitted for case management').click()

  // In large text the words of a question's buttons stay whole.
  await page.addStyleTag({ content: 'html { font-size: 200% }' })
  await press('Save & Disposition')
  const words = page.locator('ion-alert .alert-button').filter({ hasText: 'File disposition' })
  // The scroll width exceeds the client width by as much as the words overflow, so zero means that
  // nothing is cut off.
  expect(await words.evaluate(part => part.scrollWidth - part.clientWidth)).toBe(0)
  await words.click()
  await page.getByRole('dialog', { name: 'Case filed' }).waitFor()
})

test('the second half of a double tap on an answer reaches nothing beneath it', async () => {
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'secondary')
  const { referral } = travellerNamed(app.server.state, 'Edwin Mazuba')
  await goTo(page, `/secondary-screening/${referral.client_uuid}`)
  const desk = caseDesk(page)
  await desk.read('Journey Information')

  /** Whether a tap that follows the first at once would land on the form. */
  async function formTakesSecondTap(answer: Locator) {
    // Starts listening before the click and is awaited after it. The page itself measures the 80
    // milliseconds, as a round trip from the test would take an uncertain time.
    const landed = answer.evaluate(
      (element: HTMLElement) =>
        new Promise<boolean>(resolve => {
          // Asks what lies at the tapped point now, not what was tapped. A sheet or dialog that
          // still covers the form gives false, and so does a point with no element, since the
          // loose comparison takes undefined for null.
          const landsOnForm = ({ clientX, clientY }: MouseEvent) =>
            document.elementFromPoint(clientX, clientY)?.closest('ion-router-outlet') != null
          element.addEventListener('click', tap => setTimeout(() => resolve(landsOnForm(tap)), 80))
        }),
    )
    await answer.click()
    return landed
  }

  await page.getByRole('combobox', { name: 'Nationality', exact: true }).click()
  // Options that are in the document but hidden are left out, because a click on one would wait in
  // vain.
  const country = page.getByRole('option').filter({ visible: true })
  expect(await formTakesSecondTap(country.first())).toBe(false)
  await desk.press('Close without screening')
  // The same has to hold for the question that guards leaving the form, not only for the country
  // sheet.
  expect(await formTakesSecondTap(desk.button('Keep the case open'))).toBe(false)
})

test('a slow second tap on a country field picks no country', async () => {
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'secondary')
  const { referral } = travellerNamed(app.server.state, 'Wanjiku Gathoni')
  await goTo(page, `/secondary-screening/${referral.client_uuid}`)
  await caseDesk(page).read('Journey Information')
  const country = page.getByRole('combobox', { name: 'Journey origin country', exact: true })
  await country.scrollIntoViewIfNeeded()
  // Kept as the measure for both checks below: the second tap must leave this text as it is, the
  // third must change it.
  const chosen = await country.innerText()
  const { x = 0, y = 0 } = (await country.boundingBox()) ?? {}
  // Every tap hits the same point, measured before the sheet opens: first the field, later
  // whatever the sheet has put there.
  const tap = () => page.touchscreen.tap(x + 40, y + 20)
  const sheet = page.getByRole('dialog', { name: 'Journey origin country' })

  await page.clock.install()
  // From here the page's timers move only through runFor. The moment to pause at must lie ahead of
  // the page's clock, hence the added minute.
  await page.clock.pauseAt(Date.now() + 60_000)
  await tap()
  await page.clock.runFor(340)
  // The sheet takes no tap at all while it rises, which goes by the browser's own clock.
  await sheet.evaluate(element => Promise.all(element.getAnimations().map(rise => rise.finished)))
  // By the page's clock this tap comes 340 milliseconds after the first and must do nothing. The
  // next one comes at 340 + 20 + 200 = 560 and must choose a country.
  await tap()
  // Gives a choice made by mistake a moment to take effect, so that the check does not pass too
  // early.
  await page.clock.runFor(20)
  expect([await sheet.isVisible(), await country.innerText()]).toEqual([true, chosen])
  await page.clock.runFor(200)
  await tap()
  await sheet.waitFor({ state: 'detached' })
  expect(await country.innerText()).not.toBe(chosen)
})

test('a reload at each step, with the server failing, loses and doubles no answer', async () => {
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'secondary')
  // A function and not a value, because the case comes to the server only later and each call has
  // to read the state afresh.
  const held = () => travellerNamed(app.server.state, 'Wanjiku Gathoni')
  await goTo(page, `/secondary-screening/${held().referral.client_uuid}`)
  const desk = caseDesk(page)
  const { field, read, press, atStep, openStep } = desk
  await read('Declared by traveller')
  // Both faults last until recover is called, one as an error answer and one as a dropped
  // connection. Up to the filing the answers therefore have to survive on the phone.
  app.server.fail('/secondary-screenings', { status: 500 }, Number.POSITIVE_INFINITY)
  app.server.fail('/notifications', { drop: true }, Number.POSITIVE_INFINITY)

  // The traveller's name shows that the form is back; then the step is opened again, so the test
  // goes on where it was.
  async function reloadAt(step: number) {
    await page.reload()
    await read('Wanjiku Gathoni')
    await openStep(step)
  }

  /** Beside the keyboard, both the field and the button that leads on must stay in sight. */
  async function typeInto(name: string, text: string) {
    await field(name).focus()
    // The viewport shrinks after the focus, as it does when a keyboard rises for the field that
    // was touched.
    await page.setViewportSize(WITH_KEYBOARD)
    await field(name).fill(text)
    const foot = await page.locator('.screen__foot:visible').boundingBox()
    // Scrolling into view may take a moment, so the field is measured repeatedly. Its top must lie
    // below the screen's edge and its bottom no lower than the top of the foot, which is measured
    // once.
    await expect
      .poll(async () => {
        const box = await field(name).boundingBox()
        return box && foot && box.y > 0 && box.y + box.height <= foot.y
      })
      .toBe(true)
    await page.setViewportSize(SMALL_PHONE)
  }

  await typeInto('Occupation', 'Nurse')
  await reloadAt(1)
  await press('Save & continue')
  await atStep(2)
  await reloadAt(2)
  await typeInto('Temperature (°C)', '39.5')
  await press('Stiff Neck', 'Next')
  await atStep(3)
  await reloadAt(3)
  await desk.answer(/mass gathering/, 'Yes')
  await press('Analyse →')
  await atStep(4)
  await reloadAt(4)
  await read('System recommendation')
  await openStep(5)
  await field('Officer notes').fill('Seen at once')
  // The last reload follows the notes directly, without a press that might have saved them.
  await reloadAt(5)
  // The server has to answer again before the filing, or the case could never become CLOSED there.
  app.server.recover()
  await desk.isolateAndFile()

  await expect.poll(() => held().secondaryCase?.case_status, { timeout: 20_000 }).toBe('CLOSED')
  const filed = held().secondaryCase
  // The lengths catch both kinds of damage: an answer lost in a reload makes a list shorter, one
  // sent twice makes it longer.
  expect(filed).toMatchObject({
    traveler_occupation: 'Nurse',
    temperature_value: 39.5,
    officer_notes: 'Seen at once',
    travel_countries: { length: 2 },
    exposures: { length: 4 },
    suspected_diseases: { length: 3 },
  })
  const present = filed?.symptoms?.filter(row => row.is_present).map(row => row.symptom_code)
  // Of these four only the stiff neck is pressed in this test. Others may stand beside them, and
  // the order is free.
  expect(present).toEqual(expect.arrayContaining(['high_fever', 'cough', 'headache', 'stiff_neck']))
})
