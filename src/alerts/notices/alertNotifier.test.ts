import { Capacitor } from '@capacitor/core'
import type { LocalNotificationSchema } from '@capacitor/local-notifications'
import { beforeEach, expect, test, vi } from 'vitest'
import { onAppEvent } from '@/records/appEvents'
import * as notifier from './alertNotifier'
import { deepLink } from './deepLink'

/**
 * Hoisted with the mock below, whose factory runs before ordinary constants of the module exist.
 */
const phone = vi.hoisted(() => ({
  notices: new Map<number, LocalNotificationSchema>(),
  listeners: new Map<string, (event: object) => void>(),
}))

vi.mock('@capacitor/local-notifications', () => ({
  LocalNotifications: {
    checkPermissions: async () => ({ display: 'granted' }),
    createChannel: async () => {},
    async schedule({ notifications }: { notifications: LocalNotificationSchema[] }) {
      // A notice with a number already in use replaces the earlier one, so clashing numbers show
      // up as a missing notice.
      for (const notice of notifications) phone.notices.set(notice.id, notice)
    },
    async cancel({ notifications }: { notifications: { id: number }[] }) {
      for (const { id } of notifications) phone.notices.delete(id)
    },
    addListener: async (name: string, listener: (event: object) => void) =>
      phone.listeners.set(name, listener),
  },
}))

const notices = () => [...phone.notices.values()]
const ALERT = { id: 42, alert_code: 'VHF', alert_title: 'Suspected Ebola' }
const LABEL = 'Suspected Ebola · VHF'
const WAR_ROOM = '/alerts/42/war-room'
/**
 * An id that is no number: it has to work without an alert number in the payload or a war room in
 * the route.
 */
const UUID = '0b1f6c1e-6a55-4c0e-9d4e-3f1f4d1c2a01'

beforeEach(() => {
  phone.notices.clear()
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  // Five milliseconds after the low 24 bits of the clock were all zero.
  vi.useFakeTimers({ now: 2 ** 24 * 105_000 + 5, toFake: ['Date'] })
  // Vitest runs a function returned from here as the clean-up after the test.
  return () => vi.useRealTimers()
})

// biome-ignore format: a table
test.each<[() => Promise<boolean>, number, string, string, string]>([
  [() => notifier.notifyAlert({ ...ALERT, risk_level: 'critical' }), 100_042, 'Very high risk alert', LABEL, WAR_ROOM],
  [() => notifier.notifyAlert({ id: 3_000_042 }), 100_042, 'New alert', 'Alert raised', '/alerts/3000042/war-room'],
  [() => notifier.notifyAlert({ id: UUID, alert_code: 'VHF' }), 100_000, 'New alert', 'VHF · VHF', '/alerts'],
  [() => notifier.notifyHighRiskScreening({ risk_level: 'high' }), 200_000, 'High risk screening', 'Traveller flagged', '/my-cases'],
  [() => notifier.notifyHighRiskScreening({ secondary_screening_id: 7, risk_level: 'CRITICAL', traveler_label: 'Ada', suspected_disease: 'Mpox' }), 200_007, 'Very high risk screening', 'Traveller: Ada · suspected Mpox', '/primary-screening/records?open=7'],
  [() => notifier.notifyReferralReceived({ notification_id: 142_715, urgency: 'CRITICAL', poe_label: 'Northgate' }), 1_400_005, 'Urgent referral received', 'Traveller · Northgate', '/NotificationsCenter'],
  [() => notifier.notifyAcknowledged(ALERT, 3), 500_294, 'Alert acknowledged', `${LABEL} · by user #3`, WAR_ROOM],
  [() => notifier.notifyClosed(ALERT, { close_category: 'LOST_TO_FOLLOWUP' }), 600_294, 'Alert closed', `${LABEL} · LOST TO FOLLOWUP`, WAR_ROOM],
  [() => notifier.notifyReopened({ id: 42 }, 'r'.repeat(90)), 700_294, 'Alert reopened', `Alert · ${'r'.repeat(80)}`, WAR_ROOM],
  [() => notifier.notifyEscalated(ALERT), 800_294, 'Alert escalated → HIGHER', LABEL, WAR_ROOM],
  [() => notifier.notifyReassigned(ALERT, 9), 900_294, 'Alert reassigned', `${LABEL} · to user #9`, WAR_ROOM],
  [() => notifier.notifyPheic(ALERT), 1_100_294, 'PHEIC pathway entered', LABEL, WAR_ROOM],
  [() => notifier.notifyComment(ALERT, { author: 'Ada', snippet: 'Seen' }), 1_200_299, 'New comment on alert', `Ada: Seen (${LABEL})`, WAR_ROOM],
  [() => notifier.notifyFollowupCreated(ALERT, {}), 1_300_299, 'Follow-up added', `New follow-up · ${LABEL}`, WAR_ROOM],
  [() => notifier.notifyOverrideApplied({ secondary_screening_id: 'a b', by_user: 'Ada' }), 1_500_000, 'Officer override applied', 'Disease declared · Ada', '/primary-screening/records?open=a%20b'],
  [() => notifier.notifySyncFailure({ kind: 'alerts', count: 3 }), 1_600_097, 'Sync needs attention', '3 alerts pending — check Sending records', '/sync/queue'],
])('notice %#: its number, words and screen', async (notify, id, title, body, route) => {
  // For alert 42 the step notices end in 294, while a comment ends in 299: the five milliseconds
  // of the clock are its time offset. The sync failure ends in 97, the character code of the "a"
  // in "alerts".
  expect(await notify()).toBe(true)
  // Matching against a list of one also proves that no second notice was made.
  expect(notices()).toMatchObject([{ id, title, body, extra: { ns: 'castrel-alerts', route } }])
  // `show` asks for a second from now, which is near enough to go out without a schedule.
  expect(notices()[0]?.schedule).toBeUndefined()
})

// Each call lacks one thing: an alert, a usable id, a risk high enough, a due time or a count
// above zero. All answer without throwing.
test('what names no record, or is no news, shows nothing', async () => {
  const answers = await Promise.all([
    notifier.notifyAlert(null),
    notifier.notifyAcknowledged({ id: 0 }),
    notifier.notifyHighRiskScreening({ secondary_screening_id: 7, risk_level: 'MEDIUM' }),
    notifier.notifyReferralReceived({ notification_id: '' }),
    notifier.scheduleFollowup({ followup_id: 1 }),
    notifier.notifyOverrideApplied({}),
    notifier.notifySyncFailure({ kind: 'alerts', count: 0 }),
  ])
  expect(answers).not.toContain(true)
  expect(notices()).toEqual([])
})

test('each task that waits to be sent keeps a reminder of its own, at the phone’s time', async () => {
  const due_at = '2031-03-05 14:30:00'
  await notifier.scheduleFollowup({ followup_id: UUID, alert_id: 42, due_at })
  // The two ids differ in their last digit alone, and must still give two numbers, or the second
  // reminder would overwrite the first.
  await notifier.scheduleFollowup({ followup_id: UUID.replace(/1$/, '2'), due_at })
  // Months count from 0, so 2 is March. The date is built in local time, as the typed due time is
  // meant.
  const schedule = { at: new Date(2031, 2, 5, 14, 30) }
  expect(notices()).toMatchObject([
    { schedule, extra: { followup_id: null, alert_id: 42, route: WAR_ROOM } },
    { schedule, extra: { followup_id: null, alert_id: null, route: '/my-cases' } },
  ])

  // Finds the number again from the id alone, and leaves the other reminder in place.
  await notifier.cancelFollowup(UUID)
  expect(notices()).toMatchObject([{ extra: { route: '/my-cases' } }])
})

test('a tap on one of our notices opens its screen, once', async () => {
  const links: unknown[] = []
  const stop = onAppEvent('app:deep-link', link => links.push(link))
  // Two calls at once, as the second must return while the first is still waiting for the
  // permission.
  await Promise.all([notifier.install(), notifier.install()])
  // The listeners are registered asynchronously; a tap before that would find none.
  await vi.waitUntil(() => phone.listeners.size === 2)

  const ours = { ns: 'castrel-alerts', kind: 'ALERT' }
  // In turn: a route to be trimmed, one of ours without a route, which opens "/", a notice of
  // another origin, and one without any payload. The last two give no link.
  for (const extra of [{ ...ours, route: ' /alerts ' }, ours, { ns: 'other' }, undefined]) {
    phone.listeners.get('localNotificationActionPerformed')?.({ notification: { extra } })
  }
  // The arrival of a notice is not a tap and must open nothing.
  phone.listeners.get('localNotificationReceived')?.({ extra: ours })
  stop()
  expect(links).toMatchObject([{ route: '/alerts', kind: 'ALERT' }, { route: '/' }])
})

test('only digits name a war room', () => {
  // Spaces around the digits are dropped, but a single letter leads to the list of alerts instead.
  expect([' 12 ', '12a'].map(deepLink.alert)).toEqual(['/alerts/12/war-room', '/alerts'])
})
