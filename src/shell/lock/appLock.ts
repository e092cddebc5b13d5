import { reactive, readonly } from 'vue'
import { AUTH_KEY } from '@/records/access/session'
import { emitAppEvent, onAppEvent } from '@/records/appEvents'
import { deviceStorage, sessionStore } from '@/records/keyValueStorage'
import { CAPABILITY_KEYS, getValue, isEnabled } from '@/shell/capabilities'
import { t } from '@/shell/language/translate'
import {
  biometricAvailable,
  clearPin,
  hasPin,
  setBiometricEnabled,
} from '@/shell/plugins/biometric'
import { currentUser } from '@/shell/signIn/currentUser'
import { endAllSessions, isSessionEnded } from '@/shell/signIn/endedSessions'
import { clearSessionDrafts } from '@/shell/signIn/sessionDrafts'
import { confirmSheet } from '@/shell/widgets/sheets/confirmSheet'
import type { UnlockWay } from './usePinPad'

const LAST_ACTIVE_KEY = 'app.lock.last_active_at'
const DEFAULT_LOCK_MINUTES = 5

const state = reactive({ open: false, forceSetup: false })

/** Whether the lock screen stands before everything, and whether it asks for a new PIN. */
export const lockScreen = readonly(state)

/** The application has just started with this user: ask for the PIN whatever the time. */
export function lockAtStart() {
  if (isLockOn()) openLock()
  else stampActivity()
}

/** Locks when the application was away for too long, and asks for a PIN where none was set. */
function lockOnReturn() {
  if (currentUser.value && isSessionEnded()) return endSession()
  if (isLockOn() && (!hasPin() || minutesAway() >= lockAfterMinutes())) openLock()
}

function isLockOn() {
  return currentUser.value !== null && isEnabled(CAPABILITY_KEYS.APP_LOCK)
}

/** A change of PIN that was left open turns into a lock here, not into a way in. */
function openLock() {
  Object.assign(state, { open: true, forceSetup: !hasPin() })
}

/** A lock that waits for its PIN does not give way to a new one. */
function openPinSetup() {
  if (!state.open) Object.assign(state, { open: true, forceSetup: true })
}

export function closeLock() {
  Object.assign(state, { open: false, forceSetup: false })
}

export function unlock({ via }: { via: UnlockWay }) {
  closeLock()
  stampActivity()
  emitAppEvent('app-lock-changed')
  if (via === 'pin-setup') void offerBiometric()
}

/** A new PIN is the moment to choose the quicker way. */
async function offerBiometric() {
  const { available } = await biometricAvailable()
  if (!available) return
  const wanted = await confirmSheet({
    title: t('Unlock with your fingerprint or face?'),
    message: t('Your PIN keeps working.'),
    confirmText: t('Yes'),
    cancelText: t('Not now'),
  })
  setBiometricEnabled(wanted)
}

/** Whoever forgot the PIN signs in again, in every tab: another would offer to set a new one. */
export function forgetPin() {
  clearPin()
  endAllSessions()
  endSession()
}

/** The reload may never end: the user is gone before it. */
function endSession() {
  sessionStore.remove(AUTH_KEY)
  clearSessionDrafts()
  currentUser.value = null
  closeLock()
  stampActivity()
  location.reload()
}

/** Infinite without a stamp, and with one from the future: the clock was set back. */
function minutesAway() {
  const stamp = Number(deviceStorage.get(LAST_ACTIVE_KEY))
  const away = (Date.now() - stamp) / 60_000
  return stamp > 0 && away >= 0 ? away : Number.POSITIVE_INFINITY
}

function lockAfterMinutes() {
  const minutes = Number(getValue(CAPABILITY_KEYS.APP_LOCK_MIN))
  return Number.isFinite(minutes) && minutes > 0 ? minutes : DEFAULT_LOCK_MINUTES
}

function stampActivity() {
  deviceStorage.set(LAST_ACTIVE_KEY, String(Date.now()))
}

let notedAt = Number.NEGATIVE_INFINITY

/** Scrolling fires many times a second; one stamp a second is enough. */
function noteActivity({ timeStamp }: Event) {
  if (timeStamp - notedAt < 1000) return
  notedAt = timeStamp
  stampActivity()
}

/** Listens for the life of the page. */
export function watchLock() {
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') stampActivity()
    else lockOnReturn()
  })
  for (const activity of ['pointerdown', 'keydown', 'touchstart', 'scroll']) {
    window.addEventListener(activity, noteActivity, { capture: true, passive: true })
  }
  onAppEvent('app-lock-request-setup', openPinSetup)
}
