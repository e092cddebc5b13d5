/*
 * Tries capabilities out for real through their plugin wrappers and returns a translated line on
 * how it went. A refusal that a wrapper reports in its result, such as a cancelled scan or a
 * missing permission, becomes a line as well. Nothing is caught here, so an error thrown by a
 * wrapper reaches the caller.
 */
import { scanOnce } from '@/capture/accelerators/barcodeScanner'
import { t, tf } from '@/shell/language/translate'
import { biometricAvailable, hasPin } from '@/shell/plugins/biometric'
import { hapticCritical } from '@/shell/plugins/haptics'
import { activate, deactivate } from '@/shell/plugins/keepAwake'
import { schedule } from '@/shell/plugins/localNotifications'
import { getStatus } from '@/shell/plugins/network'
import { sharePdf } from '@/shell/plugins/share'
import { dotted } from '@/shell/wording'

const AWAKE_MS = 5000
const SHOWN_CHARACTERS = 60
const REMINDER_ID = 99_901
/**
 * Half a second more than the 10 s on the card's button.
 */
const REMINDER_DELAY_MS = 10_500

export function buzz() {
  // The result is not looked at, so the line says that the pattern was fired and not that the
  // phone vibrated.
  hapticCritical()
  return t('Fired CRITICAL pattern.')
}

export async function checkConnection() {
  const { connected, connectionType } = await getStatus()
  return tf('Connected: {connected} · Type: {type}', {
    connected: String(connected),
    type: connectionType || 'n/a',
  })
}

export async function stayAwake() {
  const isActive = await activate(AWAKE_MS)
  // Set whatever `activate` answered, and not awaited, so the line appears while the screen is
  // still being kept awake.
  setTimeout(deactivate, AWAKE_MS)
  return isActive
    ? t('Active for 5 s (watch the screen).')
    : t('Plugin not available on this device.')
}

export async function scanCode() {
  const code = await scanOnce()
  if (!code) return t('Nothing scanned (cancelled or unsupported).')
  // A value of 73 characters loses its last 13 without a mark, and one of 60 or fewer stays whole.
  const value = code.value.slice(0, SHOWN_CHARACTERS)
  return tf('Scanned ({format}): {value}', { format: code.format, value })
}

export async function remind() {
  const body = t('Demo reminder — everything is wired.')
  return (await schedule(REMINDER_ID, 'ZUR Eveduzode', body, Date.now() + REMINDER_DELAY_MS))
    ? t('Scheduled — stays in background.')
    : t('Not scheduled (permission denied or not supported).')
}

export async function shareFile() {
  const content = `ZUR Eveduzode test PDF — ${new Date().toISOString()}`
  const result = await sharePdf(new Blob([content], { type: 'application/pdf' }), {
    filename: 'poe-test.pdf',
    title: 'ZUR Eveduzode Test',
    dialogTitle: t('Share test'),
  })
  // `target` is read only from a successful result and `reason` only from a failed one.
  return result.shared
    ? tf('Shared via {target}', { target: result.target })
    : tf('Failed: {reason}', { reason: result.reason })
}

export async function checkLock() {
  // Biometrics and PIN are reported independently, so either can be there without the other.
  const { available } = await biometricAvailable()
  return dotted(
    available ? t('Biometric available') : t('Biometric unavailable'),
    hasPin() ? t('PIN set') : t('no PIN'),
  )
}
