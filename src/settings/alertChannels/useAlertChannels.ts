import { computed, ref, shallowRef } from 'vue'
import { isUnrefused, type JsonAnswer } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { toast } from '../screen/toast'
import { type AlertNotificationPrefs, readPrefs, sendPrefs, storePrefs } from './notificationPrefs'

const SAVE_DELAY_MS = 400

function warningOf(answer: JsonAnswer | null) {
  if (!answer) return t('Saved on this device — the server copy will update when you are online')
  if (answer.failure) return t('Saved on this device only — the server could not be reached')
  return tf('Saved on this device only — the server said: {message}', {
    message: answer.message || `HTTP ${answer.status}`,
  })
}

/** The user's channels for critical alerts, saved as they are changed. */
export function useAlertChannels() {
  const { id: userId } = useUser()
  const prefs = shallowRef(readPrefs(userId))
  const savedAt = ref<number | null>(null)
  /** A timer of the page, not of the screen: a save that is due outlives the screen. */
  let dueSave: ReturnType<typeof setTimeout> | undefined

  useView({
    enter() {
      if (dueSave === undefined) prefs.value = readPrefs(userId)
    },
  })

  async function saveNotificationPrefs() {
    dueSave = undefined
    const isStored = storePrefs(userId, prefs.value)
    if (isStored) savedAt.value = Date.now()
    const answer = isOnline.value ? await sendPrefs(userId, prefs.value) : null
    if (answer && isUnrefused(answer)) {
      savedAt.value = Date.now()
      toast(t('Notification preferences saved'))
    } else toast(isStored ? warningOf(answer) : t('Not saved — storage is full.'), 'warning')
  }

  /** One of the preferences, for `v-model`. */
  function field<Name extends keyof AlertNotificationPrefs>(name: Name) {
    return computed({
      get: () => prefs.value[name],
      set(value) {
        prefs.value = { ...prefs.value, [name]: value }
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
    savedAt,
  }
}
