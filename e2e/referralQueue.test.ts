/*
 * Plays two officers on two pages against one test server: the first refers two travellers, the
 * second receives both by polling, claims one and cancels the other, and the first page then has
 * to show the same outcome. The pages meet through the server's state, which is read directly at
 * the end as well. The steps build on each other: the final counts hold only after exactly one
 * claim and one cancellation.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { rowsOf } from '../app-server/state'
import { goTo, openMenu, SMALL_PHONE, signIn, useApp } from './app'
import { screeningDesk } from './desks/screeningDesk'

const app = useApp()

/** Without `from`, the traveller comes from where the last one came. */
async function refer(page: Page, name: string, celsius: string, phone: string, from?: string) {
  const { field, read, press, enterTraveller, comeFrom } = screeningDesk(page)
  await enterTraveller(name, 'Male')
  if (from) await comeFrom(from)
  await press('Nowhere else', 'On foot', 'Symptomatic')
  await field('Temperature value').fill(celsius)
  // The first press does not save yet, because the contact details are missing. It brings up the
  // fields filled next, and the second press files the referral.
  await press('Save and refer')
  await field('Phone').fill(phone)
  await field('Address in Kavelia').fill('Plot 5, Market Road')
  await press('Save and refer')
  await read('Saved · referred')
  await press('Next traveller')
}

/** Lets the page show notices, and keeps their texts. */
async function listenForNotices(page: Page) {
  const notices: string[] = []
  await page.exposeFunction('noticeShown', (text: string) => notices.push(text))
  // An init script runs only in documents loaded after it is added, so the reload below puts the
  // replacement in place. A notice constructed without a title is not recorded.
  await page.addInitScript(`
    window.Notification = class extends EventTarget {
      static permission = 'granted'
      static requestPermission = async () => 'granted'
      constructor(title, options) {
        super()
        if (title) noticeShown(title + ': ' + options.body)
      }
    }`)
  await page.reload()
  return notices
}

const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })

test('referred on one phone, claimed and cancelled on another, and both agree', async () => {
  const [a, b] = await Promise.all([app.open(), app.open({ viewport: SMALL_PHONE })])
  // This reloads the page, so it comes before the sign-in.
  const notices = await listenForNotices(b)
  await Promise.all([signIn(a, 'screener'), signIn(b, 'secondary')])
  const [deskA, deskB] = [screeningDesk(a), screeningDesk(b)]
  await goTo(b, '/NotificationsCenter')
  await deskB.read('No referrals')

  await goTo(a, '/PrimaryScreening')
  await deskA.choice('→ Entry').click()
  await refer(a, 'JOHN MOYO', '39.2', '0970 123 456', 'tanz')
  await refer(a, 'PETER ZULU', '38.1', '0970 654 321')

  // The second officer does nothing: the poll brings both.
  await card(b, 'PETER ZULU').waitFor()
  await expect.poll(() => notices).toHaveLength(2)
  expect(notices.join()).toMatch(/JOHN MOYO/)
  await deskB.checkAccessible()

  await card(b, 'JOHN MOYO').getByText('Symptoms at primary screening').hover()
  await b.mouse.down()
  // The hover left the pointer on the card, so this drags the card sideways to x = 340. The four
  // steps send moves in between, as a swiping finger would.
  await b.mouse.move(340, (await card(b, 'JOHN MOYO').boundingBox())?.y ?? 0, { steps: 4 })
  await b.mouse.up()
  await card(b, 'JOHN MOYO').getByText('Claimed by you').waitFor()

  await card(b, 'PETER ZULU').getByRole('heading').getByRole('button').press('Enter')
  await deskB.read('Awaiting secondary screening')
  await deskB.checkAccessible()
  await deskB.press('Cancel Referral')
  await b.getByRole('alertdialog').getByRole('button', { name: 'Cancel Referral' }).click()
  await deskB.read('Referral cancelled. Primary record preserved.')

  // The first phone has not looked into the queue yet, and its menu knows all the same.
  await goTo(a, '/home')
  await openMenu(a)
  const menu = a.getByRole('navigation')
  // One of the two is left: a claimed referral still counts as open, a cancelled one does not.
  await menu.getByLabel('1 open referrals').waitFor()
  await menu.getByRole('button', { name: /^Secondary queue/ }).click()
  await card(a, 'JOHN MOYO').getByText('Claimed · Ruth Banda').waitFor()
  await expect.poll(() => a.getByRole('article').count()).toBe(1)
  await a.getByRole('tab', { name: 'Closed' }).click()
  await expect.poll(() => a.getByRole('button', { name: /^Closed: / }).count()).toBe(1)
  await a.getByRole('button', { name: 'Closed: PETER ZULU' }).waitFor()

  const referrals = rowsOf(app.server.state, 'notifications')
  // Claiming leaves the status at OPEN, cancelling sets it to CLOSED. The order is that of filing:
  // JOHN MOYO first, then PETER ZULU.
  expect(referrals.map(({ status }) => status)).toEqual(['OPEN', 'CLOSED'])
  await goTo(a, '/PrimaryScreening')
  await deskA.readCount('Pending', 0)
  await deskA.readCount('Queue', 1)
})
