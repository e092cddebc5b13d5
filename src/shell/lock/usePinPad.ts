/*
 * Holds what the PIN pad shows and decides when the lock opens. Each opening picks a mode, then
 * key presses fill `digits` until the sixth schedules `submit`, which checks the entry or walks
 * through the two entries of a new PIN. A fingerprint or face is a second way in, offered by
 * itself only when a PIN is being asked for. All ways end in `succeed`, which reports how the lock
 * was opened.
 */
import { computed, ref, watch } from 'vue'
import { t } from '@/shell/language/translate'
import {
  biometricAvailable,
  enrollPin,
  hasPin,
  isBiometricEnabled,
  verifyBiometric,
  verifyPin,
} from '@/shell/plugins/biometric'
import { hapticError, hapticLight, hapticSuccess } from '@/shell/plugins/haptics'

export const PIN_LENGTH = 6
/** Long enough to see the last dot light up. */
const SUBMIT_DELAY_MS = 130
const BIOMETRIC_DELAY_MS = 350

export type UnlockWay = 'pin' | 'pin-setup' | 'biometric'

interface LockState {
  open: boolean
  /** Asks for a new PIN although there is one. */
  forceSetup: boolean
}

/** The PIN pad's state: asks for the PIN, or for a new one twice. */
export function usePinPad(lock: LockState, unlocked: (via: UnlockWay) => void) {
  const mode = ref<'verify' | 'setup'>('verify')
  const digits = ref('')
  // Empty until the first of the two entries is in, which is how `submit` and `subtitle` tell the
  // steps of a setup apart.
  const firstEntry = ref('')
  const error = ref('')
  const biometricUsable = ref(false)
  let submission: ReturnType<typeof setTimeout> | undefined
  // Goes up at every opening and closing. Biometric work notes the number it began with and gives
  // up when it has changed, so a late answer cannot unlock a later screen.
  let openings = 0

  const subtitle = computed(() => {
    if (mode.value === 'verify') return t('Use your PIN or biometric to unlock.')
    return firstEntry.value ? t('Re-enter to confirm') : t('Choose six digits to open this app.')
  })

  function clear() {
    digits.value = ''
    firstEntry.value = ''
    error.value = ''
  }

  async function start() {
    const opening = ++openings
    clear()
    mode.value = lock.forceSetup || !hasPin() ? 'setup' : 'verify'
    biometricUsable.value = false
    const { available } = await biometricAvailable()
    if (opening !== openings) return
    biometricUsable.value = available && isBiometricEnabled()
    if (mode.value === 'verify' && biometricUsable.value) {
      setTimeout(() => opening === openings && unlockByBiometric(), BIOMETRIC_DELAY_MS)
    }
  }

  watch(
    () => [lock.open, lock.forceSetup],
    () => {
      // A change of `forceSetup` on an open screen also starts afresh, since the mode may differ.
      if (lock.open) void start()
      else openings += 1
    },
    { immediate: true },
  )

  function succeed(via: UnlockWay) {
    hapticSuccess()
    clear()
    unlocked(via)
  }

  function fail(message: string) {
    hapticError()
    // Also drops the first entry, so a mismatch begins the setup again. The message must follow,
    // because `clear` empties it.
    clear()
    error.value = message
  }

  async function unlockByBiometric() {
    const opening = openings
    if ((await verifyBiometric()) && opening === openings) succeed('biometric')
  }

  function pressBiometric() {
    press()
    void unlockByBiometric()
  }

  function pressDigit(digit: string) {
    press()
    if (digits.value.length === PIN_LENGTH) return
    digits.value += digit
    if (digits.value.length < PIN_LENGTH) return
    // After a quick correction the timer of the earlier sixth digit may still run, and would
    // submit the new entry too soon.
    clearTimeout(submission)
    submission = setTimeout(submit, SUBMIT_DELAY_MS)
  }

  function deleteDigit() {
    press()
    digits.value = digits.value.slice(0, -1)
  }

  function press() {
    error.value = ''
    hapticLight()
  }

  async function submit() {
    const entry = digits.value
    // Within the delay a digit may have been deleted or the screen closed.
    if (!lock.open || entry.length < PIN_LENGTH) return
    if (mode.value === 'verify') {
      if (await verifyPin(entry)) succeed('pin')
      else fail(t('Incorrect PIN — try again.'))
    } else if (!firstEntry.value) {
      firstEntry.value = entry
      digits.value = ''
    } else if (entry !== firstEntry.value) {
      fail(t("PINs didn't match — start again."))
    } else if (await enrollPin(entry)) {
      succeed('pin-setup')
    } else {
      error.value = t('Could not save PIN. Try a different one.')
      digits.value = ''
    }
  }

  return {
    mode,
    digits,
    error,
    subtitle,
    biometricUsable,
    pressDigit,
    deleteDigit,
    pressBiometric,
  }
}
