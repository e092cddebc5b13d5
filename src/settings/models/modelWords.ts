/*
 * Turns the status, failure reason and byte counts of a model into words for the screen. The
 * tables hold English texts, which are translated at each call and not when the module loads.
 */
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'
import { BYTES_PER_MB, type ModelStatus } from './modelStates'

const STATUS_LABELS: Record<ModelStatus, { text: string; tone: Tone; icon: IconName }> = {
  ready: { text: 'Ready', tone: 'success', icon: 'check' },
  downloading: { text: 'Downloading', tone: 'warning', icon: 'download' },
  queued: { text: 'Queued', tone: 'info', icon: 'hourglass' },
  error: { text: 'Error', tone: 'danger', icon: 'alert' },
  evicted: { text: 'Removed', tone: 'neutral', icon: 'trash' },
  missing: { text: 'Not downloaded', tone: 'neutral', icon: 'cloud' },
  unknown: { text: 'Unknown', tone: 'neutral', icon: 'help' },
}

/**
 * Holds only reasons that have a sentence of their own; `modelReasonText` shows others by their
 * code.
 */
const REASON_TEXTS = new Map([
  [
    'native-plugin-not-yet-built',
    'This model needs a newer app build. Please reinstall the app to continue.',
  ],
  ['max-retries', 'Download failed after several attempts. Tap Retry to try again.'],
  ['offline', 'Offline — queued. The download will resume automatically.'],
  ['waiting-for-wifi', 'Waiting for Wi-Fi.'],
  ['cancelled', 'Cancelled.'],
  ['paused', 'Paused.'],
  ['downloads-frozen', 'Downloads are frozen in Settings.'],
  ['castrel-master-off', 'Castrel is off in Settings.'],
])

export function modelStatusLabel(status: ModelStatus) {
  const label = STATUS_LABELS[status]
  return { ...label, text: t(label.text) }
}

export function modelReasonText(reason: string | null) {
  if (!reason) return t('Download failed.')
  const text = REASON_TEXTS.get(reason)
  // A reason without an entry stays visible: "install-timeout" becomes "Error: install-timeout".
  return text ? t(text) : tf('Error: {reason}', { reason })
}

/**
 * Missing or NaN counts as 0 and gives "0.0". One decimal is kept, so 170,000 bytes read "0.2".
 */
export const formatMegabytes = (bytes: number) => ((bytes || 0) / BYTES_PER_MB).toFixed(1)
