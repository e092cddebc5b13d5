/*
 * Does the work of the panel's small buttons: copying the device id, the state or the event log,
 * and clearing what is stored. Each function takes the whole panel and tells the user the outcome
 * in the feedback line. When the clipboard refuses, the id is shown in that line, and the longer
 * texts go to the console.
 */
import { errorText } from '@/records/logger/errorText'
import { t, tf } from '@/shell/language/translate'
import { copyText } from '@/shell/plugins/copyText'
import { OTA_STATE_KEY } from '@/shell/updates/otaState'
import { updater } from '../updater'
import type { OtaPanel } from './otaPanel'
import { rawStateRows } from './stateRows'

/** Left by earlier versions, whose banner could be put off. */
const BANNER_DISMISSED_KEY = 'qw_poe_ota_banner_dismissed_at'

export async function copyDeviceId({ log, showFeedback }: OtaPanel) {
  // Without an id the note itself is copied, so the button still answers.
  const id = updater.deviceId ?? '(not available — native only)'
  if (!(await copyText(id)).way) return showFeedback(tf('Device ID: {id}', { id }), 'info')
  showFeedback(tf('Copied: {id}', { id }), 'success')
  log.logEvent('info', 'copy', `Device ID copied: ${id}`)
}

export async function copyRawState({ log, showFeedback }: OtaPanel) {
  // Labels become the keys, so two rows with the same label would leave only the later one. The
  // values are text already: a missing one reads "null" in quotes.
  const state = Object.fromEntries(rawStateRows().map(({ label, value }) => [label, value]))
  const json = JSON.stringify({ ...state, capturedAt: new Date().toISOString() }, null, 2)
  if (!(await copyText(json)).way) {
    console.info('[OtaDevPanel] state:', json)
    return showFeedback(t('Clipboard failed — state in console'), 'info')
  }
  showFeedback(t('State JSON copied to clipboard'), 'success')
  log.logEvent('info', 'copy', 'State JSON copied')
}

export async function exportEventLog({ log, showFeedback }: OtaPanel) {
  // An entry becomes, for example, `07:08:09.123 [info] copy: State JSON copied`.
  const lines = log.entries.value.map(
    ({ ts, level, src, msg }) => `${ts} [${level}] ${src}: ${msg}`,
  )
  const text = lines.join('\n')
  if ((await copyText(text)).way) return showFeedback(t('Event log copied'), 'success')
  console.info(text)
  showFeedback(t('Printed to console'), 'info')
}

/** Only what is stored: the updater keeps what it knows until the application starts again. */
export function resetOtaState({ log, showFeedback }: OtaPanel) {
  // Removing a key that is not there is no error; what can throw is the access to the storage
  // itself.
  try {
    // Not through `deviceStorage`, which would hide why the phone refuses.
    localStorage.removeItem(OTA_STATE_KEY)
    localStorage.removeItem(BANNER_DISMISSED_KEY)
    log.logEvent(
      'ok',
      'reset',
      'Stored OTA state cleared — reload the app to start the updater afresh',
    )
    showFeedback(t('OTA state cleared. Reload the app to reinitialise.'), 'success')
  } catch (error) {
    const message = errorText(error)
    log.logEvent('error', 'reset', `Clear failed: ${message}`)
    showFeedback(tf('Clear failed: {message}', { message }), 'danger')
  }
}
