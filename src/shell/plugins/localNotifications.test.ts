import { Capacitor } from '@capacitor/core'
import { beforeEach, expect, test, vi } from 'vitest'
import { onAppEvent } from '@/records/appEvents'
import { CAPABILITY_KEYS, setEnabled } from '../capabilities'
import { onTap, requestPermissionDetailed, schedule } from './localNotifications'

interface SentNotice {
  id: number
  title: string
  body: string
  channelId: string
  sound?: string
  schedule?: { at: Date }
}

const phone = vi.hoisted(() => ({
  permission: 'granted',
  answerTakesMs: 0,
  refuses: false,
  notices: [] as SentNotice[],
  channels: [] as object[],
  listeners: new Map<string, (event: object) => void>(),
}))

vi.mock('@capacitor/local-notifications', () => ({
  LocalNotifications: {
    checkPermissions: async () => ({ display: phone.permission }),
    async requestPermissions() {
      vi.advanceTimersByTime(phone.answerTakesMs)
      return { display: phone.permission }
    },
    async schedule({ notifications }: { notifications: SentNotice[] }) {
      if (phone.refuses) throw new Error('busy')
      phone.notices.push(...notifications)
    },
    createChannel: async (channel: object) => void phone.channels.push(channel),
    addListener: async (name: string, listener: (event: object) => void) =>
      phone.listeners.set(name, listener),
  },
}))

const NOW = new Date('2026-03-05T12:00:00Z')
const inSeconds = (seconds: number) => new Date(NOW.getTime() + seconds * 1000)

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: NOW })
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  Object.assign(phone, { permission: 'granted', answerTakesMs: 0, refuses: false, notices: [] })
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

test('a notice is shown at once unless it is due later than two seconds from now', async () => {
  const times = [inSeconds(1), inSeconds(3).toISOString(), inSeconds(-60), null, 'never']
  for (const [id, at] of times.entries()) {
    expect(await schedule(id, 'T'.repeat(100), 'B'.repeat(300), at)).toBe(true)
  }
  expect(phone.notices.map(notice => notice.schedule?.at)).toEqual([
    undefined,
    inSeconds(3),
    undefined,
    undefined,
    undefined,
  ])
  expect(phone.notices[0]).toMatchObject({
    title: 'T'.repeat(80),
    body: 'B'.repeat(240),
    channelId: 'castrel-alerts',
    sound: 'default',
  })
  // The plugin would look for a sound of the channel among the application's own files.
  expect(phone.channels).toEqual([expect.not.objectContaining({ sound: expect.anything() })])
})

test('a notice that the phone refused is sent again when the application comes to the front', async () => {
  phone.refuses = true
  expect(await schedule(7, 'Alert', 'Open it')).toBe(false)
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(0)
  phone.refuses = false
  document.dispatchEvent(new Event('visibilitychange'))
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(0)
  expect(phone.notices.map(({ id }) => id)).toEqual([7])
})

test('with the switch off the browser shows what is due now, and a click opens its route', async () => {
  setEnabled(CAPABILITY_KEYS.LOCAL_NOTIFS, false)
  vi.spyOn(window, 'focus').mockImplementation(() => {})
  const shown: BrowserNotice[] = []
  class BrowserNotice {
    static permission = 'default'
    static async requestPermission() {
      BrowserNotice.permission = 'granted'
    }
    onclick = () => {}
    constructor(readonly title: string) {
      shown.push(this)
    }
  }
  vi.stubGlobal('Notification', BrowserNotice)
  const opened: unknown[] = []
  const stop = onAppEvent('app:deep-link', detail => opened.push(detail))

  expect(await schedule(1, 'Later', '', inSeconds(60))).toBe(false)
  const payload = { route: '/alerts/4/war-room', kind: 'new-alert' }
  expect(await schedule(2, 'Now', '', null, payload)).toBe(true)
  expect(await schedule(3, 'Plain', '')).toBe(true)
  expect(shown.map(({ title }) => title)).toEqual(['Now', 'Plain'])
  for (const notice of shown) notice.onclick()
  expect(opened).toMatchObject([{ ...payload, payload }, { route: '/' }])
  stop()
})

test.each([
  ['granted', 0, { granted: true, permanent: false, settingsUrl: null }],
  ['denied', 150, { granted: false, permanent: true, settingsUrl: 'app-settings:' }],
  ['denied', 900, { granted: false, permanent: false, settingsUrl: null }],
  ['prompt', 150, { granted: false, permanent: false, settingsUrl: null }],
])('permission "%s", answered after %i ms', async (permission, answerTakesMs, result) => {
  Object.assign(phone, { permission, answerTakesMs })
  expect(await requestPermissionDetailed()).toEqual(result)
})

test('taps reach every listener, also after one that fails', async () => {
  const heard: object[] = []
  onTap(() => {
    throw new Error('broken')
  })
  const stop = onTap(event => heard.push(event))
  await vi.advanceTimersByTimeAsync(0)
  phone.listeners.get('localNotificationActionPerformed')?.({ actionId: 'tap' })
  phone.listeners.get('localNotificationReceived')?.({ id: 1 })
  stop()
  phone.listeners.get('localNotificationReceived')?.({ id: 2 })
  expect(heard).toEqual([{ actionId: 'tap' }, { id: 1, _foreground: true }])
})
