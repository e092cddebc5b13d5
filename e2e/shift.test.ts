/*
 * Works through the primary screening desk as an officer would: a full shift with its
 * interruptions, double presses on a small phone, and each pane and sheet with an accessibility
 * check. The desk's helpers drive the page, and the shift ends by comparing the server's rows with
 * the travellers who passed. Its counts build up from one traveller to the next, so a step added
 * or moved changes the numbers expected after it.
 */
import { expect, test } from 'vitest'
import { seedReturningTravellers } from '../app-server/practice/returningTravellers'
import { rowsOf } from '../app-server/state'
import { goOffline, goTo, SMALL_PHONE, signIn, useApp, withinOneDay } from './app'
import { screeningDesk } from './desks/screeningDesk'

await withinOneDay()
const app = useApp()
seedReturningTravellers(app.server.state)
/**
 * Counted after the seeding and before the tests, so that the shift can cut these rows off and
 * compare only its own.
 */
const earlierVisits = rowsOf(app.server.state, 'primary_screenings').length

test('a shift at the desk, and everybody who passed is on the server at its end', async () => {
  const page = await app.open()
  await signIn(page, 'screener')
  await goTo(page, '/PrimaryScreening')
  const { field, choice, read, press, enterTraveller, comeFrom, readCount } = screeningDesk(page)

  await choice('→ Entry').click()
  await enterTraveller('GRACE OKELLO', 'Female')
  await comeFrom('tanz')
  await press('Nowhere else', 'On foot', 'Save · no symptoms')
  await read(/Saved · GRACE OKELLO · cleared/)

  // The next in line comes from the same country. He has a fever and must be reached later.
  await enterTraveller('JOHN MOYO', 'Male')
  await press('Nowhere else', 'On foot', 'Symptomatic')
  await field('Temperature value').fill('39.2')
  // 39.2 lies above the limit of 38.5, so together with the symptoms it brings up the warning.
  await read('≥38.5°C with symptoms detected')
  // Pressed on purpose without contact details: the save must be refused and say what is missing.
  await press('Save and refer')
  await read('Enter an email or a phone number')
  await field('Phone').fill('0970 123 456')
  await field('Address in Kavelia').fill('Plot 5, Market Road')
  await press('Save and refer')
  await read('Saved · referred')
  await press('Next traveller')
  await readCount('Queue', 1)

  // The phone takes the application away in the middle of a traveller.
  await enterTraveller('MARY BANDA', 'Female')
  await press('Nowhere else')
  // The name, the sex and the first journey answer were given before the reload. Going straight on
  // with "On foot" works only if the phone kept them.
  await page.reload()
  await press('On foot', 'Save · no symptoms')
  await read(/Saved · MARY BANDA · cleared/)

  // The feverish man is sent to the desk once more.
  await enterTraveller('Moyo John', 'Male')
  // Another order of the words and other capitals must still lead to the earlier JOHN MOYO. The
  // traveller is cleared without saving, so he appears only once among the server's rows.
  await press('Nowhere else', 'On foot', 'Save · no symptoms')
  await read('Save this as a second screening?')
  await press('View that record')
  await read('Symptomatic — Referral Created')
  await press('Close')
  // The record and the question beneath it both have a "Close" button, so the first must be gone
  // before the next press.
  await page.getByRole('dialog', { name: 'Screening record' }).waitFor({ state: 'hidden' })
  await press('Close', 'Clear · next traveller')

  // Her passport tells who she is, and the server that she has been here before.
  await press('Type instead', 'More ways to enter the name')
  // The pasted text is a row of `key=value` parts separated by bars, and fills in the name, the
  // passport, the nationality and the sex together.
  await field('Paste passport MRZ or ID text').fill(
    'name=Amina Diallo|passport=VS7730041|nationality=SEN|sex=F',
  )
  await press('Read', 'Use these details', 'Nowhere else', 'On foot', 'Close')
  await read('Seen before · 1 screening')
  await press('Save · no symptoms')
  await read(/Saved · Amina Diallo · cleared/)
  // GRACE, JOHN, MARY and Amina make 4. The seeded earlier visits do not count, nor does the
  // second attempt for JOHN MOYO.
  await readCount('Today', 4)
  // Voiding takes the record out of today's count, from 4 to 3, but not off the server: Amina
  // Diallo is still in the list compared at the end.
  await press('Void', 'Test or training record', 'Confirm Void')
  await readCount('Today', 3)
  await readCount('Pending', 0)

  await goOffline(page)
  await read('Saved locally · syncs later')
  await enterTraveller('PETER ZULU', 'Male')
  await press('Nowhere else', 'On foot', 'Save · no symptoms')
  await read(/Saved · PETER ZULU · cleared · Pending/)
  await readCount('Pending', 1)
  await page.context().setOffline(false)
  // Nothing is pressed to send the waiting record; the return of the network alone must bring the
  // count back to 0.
  await readCount('Pending', 0)

  const { state } = app.server
  const screenings = rowsOf(state, 'primary_screenings').slice(earlierVisits)
  expect(screenings.map(({ traveler_full_name: name }) => name)).toEqual([
    'GRACE OKELLO',
    'JOHN MOYO',
    'MARY BANDA',
    'Amina Diallo',
    'PETER ZULU',
  ])
  // Five travellers leave one referral, since an array matches only at equal length. It points to
  // its screening by `client_uuid`, and index 1 is JOHN MOYO.
  expect(rowsOf(state, 'notifications')).toMatchObject([
    { primary_screening_id: screenings[1]?.client_uuid, status: 'OPEN' },
  ])
})

test('a finger that presses twice works nothing that has come under it', async () => {
  const page = await app.open({ viewport: SMALL_PHONE })
  await signIn(page, 'screener')
  await goTo(page, '/PrimaryScreening')
  const { field, choice, read, press, comeFrom } = screeningDesk(page)
  const button = (name: string) => page.getByRole('button', { name, exact: true })

  await choice('→ Entry').click()
  // The first click changes the pane, and the second lands on whatever has come to the same place.
  // That must not count as a press.
  await button('Type instead').dblclick()
  await field('Traveller full name').fill('GRACE OKELLO')
  await choice('Female').dblclick()
  const journey = page.getByRole('dialog', { name: 'Journey' })
  await journey.waitFor()
  // Choosing the sex opens the journey; no answer may be pressed there and no list open because of
  // the second click.
  expect(await journey.locator('[aria-pressed=true], [role=listbox]').count()).toBe(0)

  await comeFrom('tanz')
  // The contact and the temperature are filled in ahead by jumping between steps, so nothing is
  // missing any more and one press on the save is enough.
  await press('Nowhere else', 'On foot', 'Step 3', 'No email or phone')
  await field('Address in Kavelia').fill('Plot 5, Market Road')
  await press('Step 4')
  await field('Temperature value').fill('39.5')
  // The save grows to where the finger is.
  await button('Symptomatic').dblclick()
  // This can be pressed only if the second click on "Symptomatic" has not already saved the
  // traveller.
  await press('Bleeding')
  await button('Save and refer').dblclick()
  await read('Saved · referred')

  // The referral's toast covers neither the queue's button nor the next traveller.
  const toast = page.getByText('Referral filed')
  await toast.waitFor()
  // Both boxes are measured together while the toast is still showing, since it goes away again.
  const [toastBox, queueBox] = await Promise.all([
    toast.boundingBox(),
    button('Queue').boundingBox(),
  ])
  // The toast must begin below the button's lower edge: a button at y = 10 with a height of 40
  // needs a toast beyond 50. A missing box gives undefined or NaN, and the check fails.
  expect(toastBox?.y).toBeGreaterThan(Number(queueBox?.y) + Number(queueBox?.height))
  await button('Next traveller').click()
  // The short limit asks that the toast leaves with the press, and does not stay over the next
  // traveller for long.
  await toast.waitFor({ state: 'hidden', timeout: 1500 })
})

test('every pane and sheet is accessible, and a record voided in the list shows so', async () => {
  const page = await app.open()
  await signIn(page, 'screener')
  await goTo(page, '/PrimaryScreening')
  const { field, choice, read, press, comeFrom, checkAccessible } = screeningDesk(page)
  const sheet = page.locator('ion-modal.show-modal')

  async function checkSheet(name: string) {
    // Names match by part unless `exact` is set, so a longer dialog name that contains this one
    // would pass too.
    await page.getByRole('dialog', { name, exact: true }).waitFor()
    await checkAccessible()
  }

  async function openRow(tab: string) {
    // An open sheet lies over the tabs, so the one before must have closed completely.
    await sheet.waitFor({ state: 'hidden' })
    await page.getByRole('tab', { name: tab }).click()
    const row = page.getByRole('button', { name: /^Ben Hill, / })
    await row.waitFor()
    await checkAccessible()
    await row.click()
  }

  await choice('→ Entry').click()
  await checkAccessible()
  await press('Type instead', 'More ways to enter the name')
  await field('Paste passport MRZ or ID text').fill('name=Ben Hill|passport=B7730041|sex=M')
  await press('Read')
  await checkSheet('Traveller')
  await press('Use these details')
  // A single letter keeps the list of countries open with its matches, so the sheet is checked in
  // that state before one is chosen.
  await page.getByRole('combobox', { name: 'Search all countries' }).fill('k')
  await checkSheet('Journey')
  await comeFrom('kenya')
  await press('Nowhere else', 'On foot', 'Symptomatic', 'WHO list')
  await field('Temperature value').fill('39.2')
  await checkSheet('Health check')
  await press('Save and refer', 'All')
  await checkSheet('Contact in Kavelia')
  await field('Address in Kavelia').fill('Plot 5, Market Road')
  // Closing the sheet does not discard the traveller: the desk behind it is checked, and the save
  // after that still goes through.
  await press('No email or phone', 'Close')
  await checkAccessible()
  await press('Save and refer')
  await checkSheet('Saved · referred')
  await press('Next traveller')

  await openRow('Referrals')
  await checkSheet('Referral')
  await press('Close')
  await openRow('Records')
  await checkSheet('Screening record')
  await press('Void this record')
  await checkSheet('Void this record')
  await press('Test or training record', 'Confirm Void')
  // The pattern asks for an element whose whole text is "Voided", so a longer sentence with that
  // word does not pass.
  await read(/^Voided$/)
  await press('Filter: Today')
  await checkSheet('Choose a date')
})
