/*
 * Queues an escalation offline, restarts the app and checks that the waiting item is shown at
 * home, in the menu and at sign-out. The network then returns, and the escalation must reach the
 * server once.
 */
import { expect, test } from 'vitest'
import { travellerNamed } from '../app-server/practice/namedTravellers'
import { goOffline, goTo, restartAtHome, signIn, useApp } from './app'

const app = useApp({ practice: true })

test('an escalation without a network is counted after a restart, until it has arrived once', async () => {
  const id = travellerNamed(app.server.state, 'Bernard Chomba').alert?.id
  // Counts requests rather than stored rows, so a repeated send shows up as 2.
  const arrived = () => app.server.requests.filter(({ path }) => path.includes('/escalate'))
  const page = await app.open()
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
  await signIn(page, 'pheoc')
  await goTo(page, `/alerts/${id}/war-room`)
  await page.getByRole('heading', { name: 'Bernard Chomba' }).waitFor()

  await goOffline(page)
  await press('More actions')
  await press(/^Escalate/)
  await page.getByLabel(/^Reason/).fill('The post has no isolation room left.')
  await press('Escalate')
  await page.getByText('1 queued · offline').waitFor()
  await restartAtHome(page)

  await page.getByText('1 waiting on this device').waitFor()
  await press('Open the menu')
  await page.getByRole('button', { name: 'Sync: Offline — auto-sync paused 1 pending' }).waitFor()
  await press(/^Sign out/)
  await page.getByText('1 unsynced record(s) will remain').waitFor()
  await press('Cancel')

  // The delay of two seconds opens a gap between the request's arrival and its answer. In that gap
  // the page must not yet say that all is sent.
  app.server.fail(`/alerts/${id}/escalate`, { delayMs: 2000 })
  const allIsSent = page.getByText(/All synced|Nothing waiting/)
  await page.context().setOffline(false)
  await expect.poll(() => arrived().length, { timeout: 15_000 }).toBe(1)
  expect(await allIsSent.count()).toBe(0)
  // The message is expected in two places on the page, hence 2.
  await expect.poll(() => allIsSent.count(), { timeout: 15_000 }).toBe(2)
  expect(arrived()).toHaveLength(1)
})
