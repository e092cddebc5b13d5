/*
 * Captures three travellers offline, lets the server refuse one upload, and follows that record
 * from the sync page to its screening and back to a retry that delivers it. Server rows show what
 * arrived, page text what the officer is told.
 */
import { expect, test } from 'vitest'
import { rowsOf } from '../app-server/state'
import { expectAccessible } from './accessibility'
import { goOffline, goTo, signIn, useApp } from './app'
import { screeningDesk } from './desks/screeningDesk'

const app = useApp()
const screenings = () => rowsOf(app.server.state, 'primary_screenings')

test('of three travellers captured without a network one is refused, found and delivered', async () => {
  const page = await app.open()
  const { choice, read, press, enterTraveller, comeFrom } = screeningDesk(page)
  await signIn(page, 'screener')
  await goTo(page, '/sync')
  await read('Nothing waiting')
  await goTo(page, '/PrimaryScreening')
  await choice('→ Entry').click()

  await goOffline(page)
  for (const [place, name] of ['GRACE OKELLO', 'MARY BANDA', 'RUTH PHIRI'].entries()) {
    await enterTraveller(name, 'Female')
    if (place === 0) await comeFrom('tanz')
    await press('Nowhere else', 'On foot', 'Save · no symptoms')
    await read(new RegExp(`Saved · ${name}`))
  }
  await goTo(page, '/sync')
  await read('3 waiting to upload')

  // The fault has to be in place before the network returns, or all three uploads could succeed.
  // Two rows then mean that one refusal did not hold up the others.
  app.server.fail('/primary-screenings', { status: 422, body: { message: 'Unknown post.' } })
  await page.context().setOffline(false)
  await expect.poll(() => screenings().length, { timeout: 15_000 }).toBe(2)
  await press('Refresh')
  await read('1 needs attention')
  await read(/Unknown post\./)
  await expectAccessible(page)

  // Which traveller is refused is not fixed, so the test notes the names that arrived and expects
  // the opened screening to show none of them.
  const sent = screenings().map(row => row.traveler_full_name)
  await press('Open the screening')
  const travellers = page.getByText(/GRACE OKELLO|MARY BANDA|RUTH PHIRI/i).filter({ visible: true })
  await expect.poll(() => travellers.count(), { timeout: 15_000 }).toBe(1)
  expect(sent).not.toContain((await travellers.textContent())?.trim())

  await page.goBack()
  await press('Retry')
  await read('All 3 records on server')
  expect(screenings()).toHaveLength(3)
})
