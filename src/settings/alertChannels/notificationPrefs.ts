import { watch } from 'vue'
import { emitAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import type { UserId } from '@/records/kinds/codes'
import { logger } from '@/records/logger/logger'
import { isUnrefused, type JsonAnswer, requestJson } from '@/records/server/requestJson'
import { isOnline } from '@/shell/screen/isOnline'
import { currentUser } from '@/shell/signIn/currentUser'

const PREFS_KEY = 'alert_notif_prefs_v1'
/** Phones are shared: this names the user whose number and address are stored. */
const OWNER_KEY = 'alert_notif_prefs_owner_v1'
/** A user's own copy, once another user has saved theirs. */
const earlierKey = (userId: UserId | string) => `alert_notif_prefs_v1:${userId}`
/** What the server has not answered yet. It waits for its user, whoever uses the phone in between. */
const unsentKey = (userId: UserId) => `alert_notif_prefs_unsent_v1:${userId}`
/** Why the server refused what a user saved last. */
const refusalKey = (userId: UserId) => `alert_notif_prefs_refused_v1:${userId}`

export const PREFS_ANSWERED_EVENT = 'alert-prefs:answered'
const RETRY_MS = 60_000

/** How a user hears of critical alerts outside the application. Both texts are as typed. */
export interface AlertNotificationPrefs {
  sms: boolean
  email: boolean
  sms_number: string
  email_address: string
}

function parsePrefs(text: string | null): AlertNotificationPrefs {
  const stored = parseJson(text)
  const { sms, email, sms_number, email_address } = isRecord(stored) ? stored : {}
  return {
    sms: Boolean(sms),
    email: Boolean(email ?? true),
    sms_number: typeof sms_number === 'string' ? sms_number : '',
    email_address: typeof email_address === 'string' ? email_address : '',
  }
}

/** Null unless the copy is another user's; one without an owner is the present user's. */
function otherOwner(userId: UserId) {
  const owner = deviceStorage.get(OWNER_KEY)
  return owner === String(userId) ? null : owner
}

export function readPrefs(userId: UserId) {
  const text = otherOwner(userId)
    ? (deviceStorage.get(earlierKey(userId)) ?? deviceStorage.get(unsentKey(userId)))
    : deviceStorage.get(PREFS_KEY)
  return parsePrefs(text)
}

/** False when storage has no room for it. */
function keepCopyOfOther(userId: UserId) {
  const owner = otherOwner(userId)
  const copy = owner && deviceStorage.get(PREFS_KEY)
  return !copy || deviceStorage.set(earlierKey(owner), copy)
}

/** How the user's last change stands with the server. */
export const prefsStanding = (userId: UserId) => ({
  isWaiting: deviceStorage.get(unsentKey(userId)) !== null,
  refusal: deviceStorage.get(refusalKey(userId)),
})

export const refusalOf = ({ message, status }: JsonAnswer) => message || `HTTP ${status}`

/** A refusal is an answer too; a server that fails gives none, nor does a public network's page. */
function hasAnswered({ failure, status, ok, accepted, body }: JsonAnswer) {
  return failure === null && status < 500 && (accepted || !ok || body !== null)
}

export async function sendPrefs(
  userId: UserId,
  prefs: AlertNotificationPrefs,
  timeoutMs: number | null = null,
) {
  const answer = await requestJson(`/users/${encodeURIComponent(userId)}/notification-prefs`, {
    method: 'PATCH',
    body: { in_app: true, ...prefs },
    timeoutMs,
  })
  const { failure, failureText, status } = answer
  if (!isUnrefused(answer)) {
    logger.warn('notification prefs not saved on server', {
      taxonomy: failure ? 'SYNC_NETWORK' : status >= 500 ? 'HTTP_5XX' : 'HTTP_4XX',
      source: 'settings',
      extra: failure ? { message: failureText } : { status },
    })
  }
  // A later change is still to be answered.
  if (hasAnswered(answer) && deviceStorage.get(unsentKey(userId)) === JSON.stringify(prefs)) {
    deviceStorage.remove(unsentKey(userId))
    if (!isUnrefused(answer)) deviceStorage.set(refusalKey(userId), refusalOf(answer))
    emitAppEvent(PREFS_ANSWERED_EVENT)
  }
  return answer
}

/** They wait for the server's answer from now on. False when storage has no room. */
export function storePrefs(userId: UserId, prefs: AlertNotificationPrefs) {
  const text = JSON.stringify(prefs)
  deviceStorage.remove(unsentKey(userId))
  deviceStorage.remove(refusalKey(userId))
  return (
    keepCopyOfOther(userId) &&
    deviceStorage.set(PREFS_KEY, text) &&
    deviceStorage.set(OWNER_KEY, `${userId}`) &&
    deviceStorage.set(unsentKey(userId), text)
  )
}

async function sendUnsentPrefs() {
  const userId = isOnline.value && currentUser.value?.id
  const unsent = userId && deviceStorage.get(unsentKey(userId))
  if (unsent) await sendPrefs(userId, parsePrefs(unsent), RETRY_MS)
}

/** Sends what the server has not answered as soon as its user has a network. The result stops that. */
export function watchUnsentPrefs() {
  const unwatch = watch([isOnline, () => currentUser.value?.id], sendUnsentPrefs, {
    immediate: true,
  })
  const retrying = setInterval(sendUnsentPrefs, RETRY_MS)
  return () => {
    unwatch()
    clearInterval(retrying)
  }
}
