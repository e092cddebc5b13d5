/*
 * Drives the settings screen as several users and checks three places: the requests the server
 * got, the rows it keeps and the copies in device storage. A change is stored at once but sent
 * only after a short delay, so the tests wait for a row, a request or a toast before they go on.
 * Sending what was left unanswered is the watcher's work, and tests that need it start
 * `watchUnsentPrefs` themselves and stop it through `onTestFinished`.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import {
  actAs,
  appears,
  closeScreens,
  openScreen,
  press,
  setOnline,
  textOf,
  told,
  type,
} from '@/shell/testing'
import { rowsOf } from '../../../app-server/state'
import { readPrefs, sendPrefs, watchUnsentPrefs } from './notificationPrefs'

const PATH = '/users/1/notification-prefs'

let server: ReturnType<typeof startPhone>
beforeEach(() => {
  server = startPhone()
})

/**
 * Takes in all users' requests, so that a test can see whose were sent and in which order. It must
 * stay a function, as `server` is replaced before each test.
 */
const sent = () => server.requests.filter(({ path }) => path.endsWith('/notification-prefs'))
const kept = () => rowsOf(server.state, 'notification_prefs')

test("one user's number is saved once, as theirs, and never sent as the next one's", async () => {
  await openScreen('/settings', 'data')
  await press(/^SMS Alerts/)
  await type('Phone number for SMS', '+210 7')
  await type('Phone number for SMS', '+210 700 111')
  // The screen closes while the 400 ms of the last change may still be running. That timer belongs
  // to the page, so the save still goes out, under user 4, although user 2 is present by then.
  closeScreens()
  actAs('primary')
  await vi.waitFor(() => expect(kept()).toHaveLength(1))

  await openScreen('/settings', 'primary')
  await press(/^SMS Alerts/)
  await appears(/Saved \d\d:\d\d/)
  await vi.waitFor(() => expect(kept()).toHaveLength(2))
  await told('Notification preferences saved')
  const channels = { in_app: true, sms: true, email: true, email_address: '' }
  // User 2's number is empty because the stored copy belongs to user 4: `readPrefs` then looks for
  // a copy of user 2's own, finds none and gives the defaults.
  expect(sent().slice(-2)).toEqual([
    {
      method: 'PATCH',
      path: '/users/4/notification-prefs',
      body: { ...channels, sms_number: '+210 700 111' },
    },
    { method: 'PATCH', path: '/users/2/notification-prefs', body: { ...channels, sms_number: '' } },
  ])
})

test("a user's channels stay after a colleague has saved theirs on the same phone", async () => {
  await openScreen('/settings', 'data')
  await press(/^SMS Alerts/)
  await type('Phone number for SMS', '+210 700 111')
  await vi.waitFor(() => expect(kept()).toHaveLength(1))
  await openScreen('/settings', 'primary')
  await press(/^Email Alerts/)
  await vi.waitFor(() => expect(kept()).toHaveLength(2))

  // User 2's save moved user 4's copy to a key of its own. Reading it back from there keeps `sms`
  // and the number, so this press turns only `email` off.
  await openScreen('/settings', 'data')
  await press(/^Email Alerts/)
  await vi.waitFor(() => expect(sent()).toHaveLength(3))
  expect(sent().at(-1)).toMatchObject({
    path: '/users/4/notification-prefs',
    body: { sms: true, sms_number: '+210 700 111', email: false },
  })
  expect(readPrefs(2)).toMatchObject({ sms: false, email: false })
})

test('a number that is followed by a reload at once is kept, and sent after it', async () => {
  await openScreen('/settings')
  await press(/^SMS Alerts/)
  await vi.waitFor(() => expect(kept()).toHaveLength(1))
  // Clearing the faked timers stands for the reload: the delayed save is lost, and only what the
  // field stored while typing is left.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await type('Phone number for SMS', '+210 700 111')
  vi.clearAllTimers()
  vi.useRealTimers()
  expect(readPrefs(1).sms_number).toBe('+210 700 111')
  // The watcher runs once as it starts, so the number is sent without any change of user or
  // network.
  onTestFinished(watchUnsentPrefs())
  await vi.waitFor(() => expect(kept()).toMatchObject([{ sms_number: '+210 700 111' }]))
})

test("a copy without an owner is the present user's", () => {
  // `email` is missing from this text, and a missing one counts as true.
  localStorage.setItem('alert_notif_prefs_v1', '{"sms":true,"sms_number":"7"}')
  expect(readPrefs(1)).toEqual({ sms: true, email: true, sms_number: '7', email_address: '' })
})

const WAITS = 'Saved on this device — waiting to be sent to the server.'
const REFUSED = 'Saved on this device only — the server said: No.'

// Each row gives the fault, the end of the toast, the standing and the standing after a retry. The
// first fault is a refusal, which is an answer: nothing waits any longer, so both standings are
// the same. The other three give no answer, so the preferences wait and the watcher sends them.
test.each([
  [{ status: 200, body: { success: false, message: 'No.' } }, 'said: No.', REFUSED, REFUSED],
  [{ status: 500, body: {} }, 'said: HTTP 500', WAITS, /Saved \d\d:\d\d/],
  [{ status: 200, body: '<h1>Sign in</h1>' }, 'said: HTTP 200', WAITS, /Saved \d\d:\d\d/],
  [{ drop: true }, 'could not be reached', WAITS, /Saved \d\d:\d\d/],
])('after %o says how they stand, and sends again only what was not answered', async (...row) => {
  const [fault, reason, standing, afterRetry] = row
  server.fail(PATH, fault)
  await openScreen('/settings')
  await press(/^Email Alerts/)
  await told(`Saved on this device only — the server ${reason}`)
  // Opened anew, the screen can tell the standing only from what storage holds.
  await openScreen('/settings')
  await appears(standing)
  expect(readPrefs(1).email).toBe(false)

  onTestFinished(watchUnsentPrefs())
  await appears(afterRetry)
  // Refused preferences are not sent again, so the server has no row for them.
  expect(kept()).toHaveLength(standing === WAITS ? 1 : 0)
})

test('says that nothing was saved when neither storage nor the server has taken them', async () => {
  await openScreen('/settings')
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  // With storage full and no network, neither place can take the change.
  setOnline(false)
  await press(/^Email Alerts/)
  await told('Not saved — storage is full.')
  expect(textOf()).not.toMatch(/Saved \d\d:\d\d/)
  // Storage is still full here: the server's consent alone is enough for the good message.
  setOnline(true)
  await press(/^Email Alerts/)
  await told('Notification preferences saved')
})

test.each([
  ['takes them', {}, 1],
  ['refuses them', { status: 422 }, 1],
  ['is not reached at first', { drop: true }, 2],
])(
  'what was saved offline goes out when its user is back online, and the server %s',
  async (_, fault, requests) => {
    await openScreen('/settings')
    onTestFinished(watchUnsentPrefs())
    setOnline(false)
    await press(/^SMS Alerts/)
    await told('Saved on this device — the server copy will update when you are online')
    closeScreens()
    actAs('primary')
    setOnline(true)
    // The fault waits on user 1's path, so user 2's requests do not use it up.
    server.fail(PATH, fault)

    // Each return of the screener makes the watcher look for unsent preferences again. Three turns
    // are one more than the longest case needs: a dropped request takes two, and a third would
    // show up as a request too many.
    for (const who of ['primary', 'screener', 'primary', 'screener', 'primary', 'screener']) {
      actAs(who)
      await flushPromises()
      // A colleague's goes the same way, so what was sent before it has its answer before it.
      await sendPrefs(2, readPrefs(2))
    }
    const request = { path: PATH, body: { sms: true } }
    const own = sent().filter(({ path }) => path === PATH)
    // Matching against an array checks its length too, and so the number of requests.
    expect(own).toMatchObject(Array.from({ length: requests }, () => request))
  },
)
