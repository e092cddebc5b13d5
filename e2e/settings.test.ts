/*
 * Takes an administrator through the settings screen in one session: alert channels that reach the
 * server, the test suite of the update service, and the sign-out. Signing out comes last because
 * it ends the session that the other steps need.
 */
import { expect, test } from 'vitest'
import { rowsOf } from '../app-server/state'
import { expectAccessible } from './accessibility'
import { goTo, signIn, useApp } from './app'

const app = useApp()

test('an administrator sets the alert channels, tests the update service and signs out', async () => {
  const page = await app.open()
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click()
  await signIn(page, 'post')
  await goTo(page, '/settings')

  await page.getByRole('switch', { name: 'SMS Alerts' }).check()
  await page.getByLabel('Phone number for SMS').fill('+210 700 111 222')
  // No save button is pressed: the switch and the number reach the server by themselves, hence the
  // poll.
  await expect
    .poll(() => rowsOf(app.server.state, 'notification_prefs'), { timeout: 15_000 })
    .toMatchObject([{ user_id: 5, sms: true, sms_number: '+210 700 111 222' }])

  // A browser is no phone, and stores no check: tests 4 and 9 fail.
  await press('Run full test suite')
  await page.getByText('Suite complete: 8 pass · 2 fail · 0 skip').waitFor()
  expect(app.updateService.requests).toHaveLength(4)
  for (const section of ['File System Audit', 'Raw Plugin State', 'QA Checklist'])
    await press(section)
  await expectAccessible(page)

  await press(/^Sign Out End this session/)
  // Listening starts before the click, so the page load that signing out causes is not missed.
  const reloaded = page.waitForEvent('load')
  await page.getByRole('button', { name: 'Sign out', exact: true }).click()
  await reloaded
  await page.getByLabel('Username or email').waitFor()
})
