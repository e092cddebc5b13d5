/*
 * Holds one user's alert preferences for the settings screen and saves them as they change.
 * Setting a field stores the whole set at once and restarts a timer; when that runs out, the set
 * is stored again, sent if there is a network, and reported in one toast. `standing` mirrors what
 * storage says of the last change, and `follow` must run after whatever may alter it.
 */
import { computed, ref, shallowRef } from 'vue'
import { isUnrefused, type JsonAnswer } from '@/records/server/requestJson'
import { formatTime } from '@/records/time/timeText'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { toast } from '../screen/toast'
import {
  type AlertNotificationPrefs,
  PREFS_ANSWERED_EVENT,
  prefsStanding,
  readPrefs,
  refusalOf,
  sendPrefs,
  storePrefs,
} from './notificationPrefs'

/**
 * Counted from the last change: keys typed less than 400 ms apart end in one request.
 */
const SAVE_DELAY_MS = 400

/**
 * Asked only when storage took the preferences. Null means that nothing was sent, as the phone was
 * offline.
 */
function warningOf(answer: JsonAnswer | null) {
  if (!answer) return t('Saved on this device — the server copy will update when you are online')
  if (answer.failure) return t('Saved on this device only — the server could not be reached')
  return refusalText(refusalOf(answer))
}

const refusalText = (message: string) =>
  tf('Saved on this device only — the server said: {message}', { message })

/** The user's channels for critical alerts, saved as they are changed. */
export function useAlertChannels() {
  // Read once, so a save that falls due after the phone has changed hands still goes out as this
  // user's.
  const { id: userId } = useUser()
  const prefs = shallowRef(readPrefs(userId))
  const standing = shallowRef(prefsStanding(userId))
  /** Since this screen was opened, and only when the server has them. */
  const savedAt = ref<number | null>(null)
  /** A timer of the page, not of the screen: a save that is due outlives the screen. */
  let dueSave: ReturnType<typeof setTimeout> | undefined

  function follow() {
    const wasWaiting = standing.value.isWaiting
    standing.value = prefsStanding(userId)
    const { isWaiting, refusal } = standing.value
    // Only the step from waiting to answered without a refusal counts as saved; an event about
    // another user changes nothing here.
    if (wasWaiting && !isWaiting && !refusal) savedAt.value = Date.now()
  }

  useAppEvent(PREFS_ANSWERED_EVENT, follow)
  useView({
    enter() {
      follow()
      // While a save is due, the values in memory stay: with storage full, reading would undo the
      // edit.
      if (dueSave === undefined) prefs.value = readPrefs(userId)
    },
  })

  async function saveNotificationPrefs() {
    dueSave = undefined
    savedAt.value = null
    const isStored = storePrefs(userId, prefs.value)
    // Shows them as waiting before the request starts, so that `follow` can notice the answer.
    follow()
    const answer = isOnline.value ? await sendPrefs(userId, prefs.value) : null
    if (answer && isUnrefused(answer)) {
      savedAt.value = Date.now()
      toast(t('Notification preferences saved'))
    } else toast(isStored ? warningOf(answer) : t('Not saved — storage is full.'), 'warning')
  }

  const standingText = computed(() => {
    const { isWaiting, refusal } = standing.value
    if (refusal) return refusalText(refusal)
    if (isWaiting) return t('Saved on this device — waiting to be sent to the server.')
    if (savedAt.value) return tf('Saved {time}', { time: formatTime(savedAt.value) })
    return t('Changes save as you make them.')
  })

  /** One of the preferences, for `v-model`. */
  function field<Name extends keyof AlertNotificationPrefs>(name: Name) {
    return computed({
      get: () => prefs.value[name],
      set(value) {
        // A new object each time, since a `shallowRef` reacts only when its value is replaced.
        prefs.value = { ...prefs.value, [name]: value }
        // A reload before the save finds them, and sends them.
        storePrefs(userId, prefs.value)
        clearTimeout(dueSave)
        dueSave = setTimeout(saveNotificationPrefs, SAVE_DELAY_MS)
      },
    })
  }

  return {
    sms: field('sms'),
    email: field('email'),
    smsNumber: field('sms_number'),
    emailAddress: field('email_address'),
    standingText,
    isOnServer: computed(() => !standing.value.isWaiting && !standing.value.refusal),
  }
}
