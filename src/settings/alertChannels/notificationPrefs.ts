import { watch } from 'vue'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import type { UserId } from '@/records/kinds/codes'
import { logger } from '@/records/logger/logger'
import { isUnrefused, requestJson } from '@/records/server/requestJson'
import { isOnline } from '@/shell/screen/isOnline'
import { currentUser } from '@/shell/signIn/currentUser'

const PREFS_KEY = 'alert_notif_prefs_v1'
/** Phones are shared: this names the user whose number and address are stored. */
const OWNER_KEY = 'alert_notif_prefs_owner_v1'
/** A user's own copy, once another user has saved theirs. */
const earlierKey = (userId: UserId | string) => `alert_notif_prefs_v1:${userId}`
/** What a user saved without a network. It waits for them, whoever uses the phone in between. */
const unsentKey = (userId: UserId) => `alert_notif_prefs_unsent_v1:${userId}`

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

export async function sendPrefs(userId: UserId, prefs: AlertNotificationPrefs) {
  const answer = await requestJson(`/users/${encodeURIComponent(userId)}/notification-prefs`, {
    method: 'PATCH',
    body: { in_app: true, ...prefs },
    timeoutMs: null,
  })
  const { failure, failureText, status } = answer
  if (!isUnrefused(answer)) {
    logger.warn('notification prefs not saved on server', {
      taxonomy: failure ? 'SYNC_NETWORK' : status >= 500 ? 'HTTP_5XX' : 'HTTP_4XX',
      source: 'settings',
      extra: failure ? { message: failureText } : { status },
    })
  }
  return answer
}

/** Without a network they are sent later. False when storage has no room. */
export function storePrefs(userId: UserId, prefs: AlertNotificationPrefs) {
  const text = JSON.stringify(prefs)
  const isStored =
    keepCopyOfOther(userId) &&
    deviceStorage.set(PREFS_KEY, text) &&
    deviceStorage.set(OWNER_KEY, `${userId}`)
  if (!isOnline.value) return isStored && deviceStorage.set(unsentKey(userId), text)
  deviceStorage.remove(unsentKey(userId))
  return isStored
}

async function sendUnsentPrefs(userId: UserId) {
  const key = unsentKey(userId)
  const unsent = deviceStorage.get(key)
  if (unsent === null) return
  const { failure, ok, accepted, body } = await sendPrefs(userId, parsePrefs(unsent))
  // A public network's sign-in page is no answer of the server. A refusal is one, and ends it.
  const isUnanswered = failure !== null || (ok && !accepted && body === null)
  if (!isUnanswered && deviceStorage.get(key) === unsent) deviceStorage.remove(key)
}

/** Sends what was saved without a network as soon as its user has one. The result stops that. */
export function watchUnsentPrefs() {
  return watch(
    () => isOnline.value && currentUser.value?.id,
    userId => userId && sendUnsentPrefs(userId),
    { immediate: true },
  )
}
