/*
 * Ties the scanner to the life of a screen: mounting starts it, unmounting stops it, and in
 * between the shutter, saving and companions move the scan along. `scanNext` is the shared step to
 * another traveller, and it also sets or clears whom that traveller accompanies. While a draft,
 * the editor or typing covers the camera, the shutter event is ignored.
 */
import { computed, onBeforeUnmount, onMounted, ref, shallowRef } from 'vue'
import { useAppEvent } from '@/shell/screen/useAppEvent'
import { captureText } from '../../captureText'
import { setScanMode } from '../../engine/camera'
import { stopChip } from '../../engine/chipRun'
import { startScanner, stopScanner } from '../../engine/controller'
import { beginScan } from '../../engine/documentScan'
import { SHUTTER_EVENT } from '../../engine/events'
import { showToast } from '../../engine/feedback'
import { resumeScanning } from '../../engine/resumeScanning'
import { cap } from '../../engine/state'
import { capturePhoto } from '../../passes/captureDecision'
import { startManual } from '../../passes/manualDrafts'
import { capApp, capEmbedding } from '../../settings/captureApp'
import type { RecordRow } from '../../standalone/store/recordRow'

const COMPANION_TOAST_MS = 2500

/** The camera runs for as long as the calling screen lives. */
export function useScanScreen(withoutDocument: boolean) {
  // Each call makes its own symbol, so the start and the stop below name the same owner and no
  // other screen's.
  const owner = Symbol('scan screen')
  const isTyping = ref(false)
  /** The saved traveller whom the next one accompanies. */
  const companionOf = shallowRef<RecordRow | null>(null)
  const isCovered = computed(() => Boolean(cap.draft || cap.editor) || isTyping.value)

  useAppEvent(SHUTTER_EVENT, () => isCovered.value || pressShutter())

  onMounted(() => {
    void startScanner(withoutDocument || capApp.mode === 'burst' ? 'photo' : 'auto', owner)
    if (withoutDocument) startManual('none')
  })

  onBeforeUnmount(() => {
    // Vue does not wait for this hook, so `stop` finishes after the screen is gone.
    void stop()
    // Embedded, no photo is stored: nothing of the document may stay behind.
    if (capEmbedding.embedded && !cap.running) beginScan()
  })

  async function stop() {
    // Embedded, the chip is not waited for, so `stopScanner` is called before `stop` first yields
    // and the unmount hook reads `cap.running` after that call. Standing alone, the chip has to
    // stop first.
    if (capEmbedding.embedded) void stopChip()
    else await stopChip()
    await stopScanner(owner)
  }

  async function pressShutter() {
    await capturePhoto()
    if (capApp.mode !== 'burst') return
    // Loaded only in burst mode, and queued only once the photo has been taken.
    const { queueBurstPhoto } = await import('../../standalone/burstPhotos')
    await queueBurstPhoto()
  }

  async function scanNext(companion: RecordRow | null = null) {
    companionOf.value = companion
    await resumeScanning()
  }

  async function afterSave() {
    // Called without a companion, which also clears the one that was just saved.
    await scanNext()
    if (capApp.mode === 'burst') await setScanMode('photo')
  }

  async function scanCompanion(record: RecordRow) {
    await scanNext(record)
    // Empty parts are dropped, so a traveller with one name gets no stray space.
    const name = [record.given_names, record.surname || record.full_name].filter(Boolean).join(' ')
    showToast(`${captureText('companionOf')}: ${name}`, COMPANION_TOAST_MS)
  }

  return {
    isTyping,
    isCovered,
    companionOf,
    stop,
    pressShutter,
    scanNext,
    afterSave,
    scanCompanion,
  }
}
