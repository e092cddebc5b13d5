import { Capacitor } from '@capacitor/core'
import type { ActionPerformed, LocalNotificationSchema } from '@capacitor/local-notifications'
import { emitAppEvent } from '@/records/appEvents'
import { callListeners } from '@/records/logger/callListeners'
import { errorText } from '@/records/logger/errorText'
import { CAPABILITY_KEYS } from '../capabilities'
import { makePluginSandbox } from './sandbox'

type NotificationsModule = typeof import('@capacitor/local-notifications')

/** Travels with a notice and comes back when it is tapped. */
export interface NoticePayload {
  /** The screen that a tap opens. */
  route?: string
  kind?: string
  [field: string]: unknown
}

interface Notice {
  id: number
  title: string
  body: string
  at?: Date | number | string | null
  payload?: NoticePayload
}

export interface PermissionResult {
  granted: boolean
  /** The system refused without asking the user: only its settings can change that. */
  permanent: boolean
  settingsUrl: string | null
}

/** A tap on a notice, or a notice that arrived while the application was open. */
export type NoticeEvent = ActionPerformed | (LocalNotificationSchema & { _foreground: true })

/** A notice is only scheduled when it is due later than this; callers pass now and a second. */
const SHOWN_AT_ONCE_MS = 2_000
/** Nobody reads and answers a question faster. */
const UNASKED_MS = 200

/** Without a sound of its own, for which the phone would look for a file: it gets the system's. @english */
const CHANNEL = {
  id: 'castrel-alerts',
  name: 'Castrel Alerts',
  description: 'Health surveillance alerts (high priority)',
  importance: 5,
  visibility: 1,
  lights: true,
  lightColor: '#00B4A6',
  vibration: true,
} as const

const sandbox = makePluginSandbox({
  name: 'local-notifications',
  importer: () => import('@capacitor/local-notifications'),
  settingsKey: CAPABILITY_KEYS.LOCAL_NOTIFS,
})

export const isAvailable = () => sandbox.isAvailable()

/** Shows a notice now, or at a later time. True when the phone or the browser took it. */
export async function schedule(
  id: number,
  title: string,
  body: string,
  at?: Notice['at'],
  payload?: NoticePayload,
): Promise<boolean> {
  const notice = { id, title, body, at, payload }
  const time = new Date(at ?? Number.NaN).getTime()
  const later = time > Date.now() + SHOWN_AT_ONCE_MS ? new Date(time) : undefined
  const taken = await sandbox.run(plugin => scheduleOnPhone(plugin, notice, later), {
    fallback: false,
  })
  return taken || (!later && (await showInBrowser(notice)))
}

async function scheduleOnPhone(plugin: NotificationsModule, notice: Notice, later?: Date) {
  if (!(await hasPermission()) && !(await requestPermission())) return false
  await prepareChannel(plugin)
  const { id, title, body, payload } = notice
  try {
    await plugin.LocalNotifications.schedule({
      notifications: [
        {
          id: Number(id),
          title: String(title).slice(0, 80),
          body: String(body).slice(0, 240),
          smallIcon: 'ic_stat_icon_config_sample',
          channelId: CHANNEL.id,
          // No file has this name, so the system's own sound is played; an iPhone is silent without.
          sound: 'default',
          extra: payload,
          autoCancel: true,
          ongoing: false,
          ...(later && { schedule: { at: later } }),
        },
      ],
    })
    return true
  } catch (error) {
    console.debug('[local-notifications] schedule failed:', errorText(error))
    refused.push(notice)
    return false
  }
}

/** Notices that the phone refused; it is asked again whenever the application comes to the front. */
const refused: Notice[] = []
document.addEventListener('visibilitychange', () => {
  if (document.visibilityState !== 'visible') return
  for (const { id, title, body, at, payload } of refused.splice(0)) {
    void schedule(id, title, body, at, payload)
  }
})

let channelReady = false

async function prepareChannel({ LocalNotifications }: NotificationsModule) {
  if (channelReady) return
  try {
    // Only Android sorts its notices into channels.
    if (Capacitor.getPlatform() === 'android') await LocalNotifications.createChannel(CHANNEL)
    channelReady = true
  } catch (error) {
    console.debug('[local-notifications] createChannel failed:', errorText(error))
  }
}

async function showInBrowser({ id, title, body, payload }: Notice) {
  if (!('Notification' in window)) return false
  try {
    if (Notification.permission === 'default') await Notification.requestPermission()
    if (Notification.permission !== 'granted') return false
    const notice = new Notification(title, { body, tag: String(id), data: payload })
    notice.onclick = () => {
      window.focus()
      emitAppEvent('app:deep-link', {
        route: payload?.route || '/',
        kind: payload?.kind,
        payload,
      })
    }
    return true
  } catch {
    // Browsers on phones have the constructor but refuse to run it.
    return false
  }
}

export function cancel(id: number): Promise<boolean> {
  return sandbox.run(
    async ({ LocalNotifications }) => {
      await LocalNotifications.cancel({ notifications: [{ id: Number(id) }] })
      return true
    },
    { fallback: false },
  )
}

export function clearAll(): Promise<boolean> {
  return sandbox.run(
    async ({ LocalNotifications }) => {
      const { notifications } = await LocalNotifications.getPending()
      const ids = notifications.map(({ id }) => ({ id }))
      if (ids.length) await LocalNotifications.cancel({ notifications: ids })
      return true
    },
    { fallback: false },
  )
}

export function listPending() {
  return sandbox.run(
    async ({ LocalNotifications }) => (await LocalNotifications.getPending()).notifications,
    { fallback: [] },
  )
}

export function hasPermission(): Promise<boolean> {
  return sandbox.run(
    async ({ LocalNotifications }) =>
      (await LocalNotifications.checkPermissions()).display === 'granted',
    { fallback: false },
  )
}

export async function requestPermission(): Promise<boolean> {
  return (await requestPermissionDetailed()).granted
}

export function requestPermissionDetailed(): Promise<PermissionResult> {
  return sandbox.run(
    async ({ LocalNotifications }) => {
      const before = await LocalNotifications.checkPermissions().catch(() => null)
      if (before?.display === 'granted') {
        return { granted: true, permanent: false, settingsUrl: null }
      }
      const askedAt = performance.now()
      const { display } = await LocalNotifications.requestPermissions()
      const granted = display === 'granted'
      const unasked = performance.now() - askedAt <= UNASKED_MS
      const permanent = before?.display === 'denied' && !granted && unasked
      return { granted, permanent, settingsUrl: permanent ? 'app-settings:' : null }
    },
    { fallback: { granted: false, permanent: false, settingsUrl: null } },
  )
}

const tapListeners = new Set<(event: NoticeEvent) => void>()
let listening = false

/** Calls the listener with every tap on a notice; the result stops that. */
export function onTap(listener: (event: NoticeEvent) => void): () => void {
  tapListeners.add(listener)
  if (!listening) listenToPlugin()
  return () => void tapListeners.delete(listener)
}

function listenToPlugin() {
  listening = true
  const tell = (event: NoticeEvent) => callListeners(tapListeners, event, 'local-notifications')
  void sandbox.run(async ({ LocalNotifications }) => {
    await LocalNotifications.addListener('localNotificationActionPerformed', tell)
    await LocalNotifications.addListener('localNotificationReceived', notice =>
      tell({ ...notice, _foreground: true }),
    )
  })
}
