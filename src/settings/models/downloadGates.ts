/*
 * Decides whether a model download may start now. `runDownload` asks for a closed gate first, then
 * for the network, then whether consent is needed, and only then awaits `confirmCellularDownload`.
 * That function sends the question as an application event and ends with an answer, a timeout or
 * an abort. Switches and connection are read anew at each call.
 */
import { emitAppEvent, onAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { CAPABILITY_KEYS, isEnabled } from '@/shell/capabilities'
import { t, tf } from '@/shell/language/translate'
import { castrelInfo } from '@/shell/widgets/toasts'
import type { ModelCatalogueEntry } from './data/modelCatalogue'

export const CONFIRM_NEEDED_EVENT = 'castrel-model-confirm-needed'
export const CONFIRM_RESPONSE_EVENT = 'castrel-model-confirm-response'

export type CellularAnswer = 'cellular-ok' | 'wifi-only'

const CELLULAR_CONFIRM_TIMEOUT_MS = 30_000
const CELLULAR_MAX_MB = 5
const CELLULAR_KINDS = new Set<unknown>(['cellular', '2g', '3g', '4g', '5g'])

const castrelMasterOff = () => !isEnabled(CAPABILITY_KEYS.CASTREL_MASTER)
const downloadsFrozen = () => isEnabled(CAPABILITY_KEYS.CASTREL_FROZEN)

/** The switch that forbids every download, by its reason; null when neither does. */
export function closedGate() {
  if (castrelMasterOff()) return 'castrel-master-off'
  return downloadsFrozen() ? 'downloads-frozen' : null
}

export const isDeviceOnline = () => navigator.onLine !== false

function isOnCellular() {
  const connection = 'connection' in navigator ? navigator.connection : null
  // `type` goes before `effectiveType`, which tells speed and not medium: Wi-Fi with an effective
  // type of "4g" is not cellular.
  return isRecord(connection) && CELLULAR_KINDS.has(connection.type || connection.effectiveType)
}

export function needsConsent({ cellularSafe, sizeMb }: ModelCatalogueEntry) {
  // The flag alone is not enough: a `cellularSafe` model of 7 MB still asks, one of 4 MB does not.
  return isOnCellular() && (!cellularSafe || sizeMb > CELLULAR_MAX_MB)
}

/**
 * Asks whichever screen listens whether cellular data may be spent. Silence means no, and so does
 * withdrawing the question through `signal`.
 */
export function confirmCellularDownload(
  { id, label, sizeMb }: ModelCatalogueEntry,
  signal: AbortSignal,
) {
  return new Promise<CellularAnswer>(resolve => {
    function settle(answer: CellularAnswer) {
      clearTimeout(timer)
      stopListening()
      resolve(answer)
    }
    const stopListening = onAppEvent(CONFIRM_RESPONSE_EVENT, detail => {
      // A detail that is no record is taken as the bare response, and without an id it answers
      // whichever question is open.
      const { id: answeredId, response } = isRecord(detail) ? detail : { id, response: detail }
      if (answeredId && answeredId !== id) return
      if (response === 'cellular-ok' || response === 'wifi-only') settle(response)
    })
    const timer = setTimeout(() => {
      void castrelInfo(tf('{label} queued — waiting for Wi-Fi', { label: t(label) }))
      settle('wifi-only')
    }, CELLULAR_CONFIRM_TIMEOUT_MS)
    signal.addEventListener('abort', () => settle('wifi-only'))
    // Comes last, so that a listener answering at once finds the response listener and the timer
    // in place.
    emitAppEvent(CONFIRM_NEEDED_EVENT, { id, sizeMb })
  })
}
