import { findModel, MODEL_CATALOGUE, type ModelCatalogueEntry } from './data/modelCatalogue'
import { closedGate } from './downloadGates'
import { cancelRetry, markCancelled, runDownload, runningAttempt, stopDownload } from './downloads'
import {
  emitModelState,
  getModelState,
  keepModelState,
  type ModelState,
  NO_PROGRESS,
} from './modelStates'

export type Model = ModelCatalogueEntry & ModelState
type EnsureModelResult = { ok: true } | { ok: false; reason: string; progressPct?: number }

export function listModels(): Model[] {
  return MODEL_CATALOGUE.map(entry => ({ ...entry, ...getModelState(entry.id) }))
}

/** Says whether a model can be used now, and starts getting one that is not on its way yet. */
export function ensureModel(id: string): EnsureModelResult {
  const entry = findModel(id)
  if (!entry) return { ok: false, reason: 'unknown-model' }
  const gate = closedGate()
  if (gate) return { ok: false, reason: gate }
  if (entry.bundled === false) return { ok: false, reason: 'module-not-bundled' }

  const { status, progressPct } = getModelState(id)
  if (status === 'ready') {
    keepModelState(id, { lastUsedAt: Date.now() })
    return { ok: true }
  }
  if (status === 'downloading') return { ok: false, reason: status, progressPct }
  if (status === 'queued') return { ok: false, reason: status }
  void runDownload(id)
  return { ok: false, reason: 'missing', progressPct: 0 }
}

/** The install call runs on; its result counts only if the download is resumed before it ends. */
export function pauseDownload(id: string) {
  if (!findModel(id)) return
  const attempt = runningAttempt(id)
  if (attempt) attempt.paused = true
  emitModelState(id, 'queued', { lastError: 'paused' })
}

export async function resumeDownload(id: string) {
  const attempt = runningAttempt(id)
  if (attempt?.paused && !attempt.cancelled) {
    attempt.paused = false
    emitModelState(id, 'downloading', { lastError: null })
  } else if (['queued', 'error', 'missing', 'evicted'].includes(getModelState(id).status)) {
    await runDownload(id)
  }
}

/** A model that is downloading becomes "missing" only when its install call returns. */
export function cancelDownload(id: string) {
  stopDownload(id)
  if (['queued', 'error'].includes(getModelState(id).status)) markCancelled(id)
}

/** Changes only what is recorded: the installer cannot take a module off the phone. */
export function deleteModel(id: string) {
  if (!findModel(id)) return
  stopDownload(id)
  emitModelState(id, 'evicted', {
    ...NO_PROGRESS,
    retryCount: 0,
    lastError: 'deleted',
    lastUsedAt: 0,
  })
}

/** Begins a new run of attempts. */
export async function retryModel(id: string) {
  if (!findModel(id)) return
  cancelRetry(id)
  keepModelState(id, { retryCount: 0 })
  await runDownload(id)
}

/** Stops every download. A new one may start before the stopped one's install call has returned. */
export function disposeAll() {
  for (const { id } of MODEL_CATALOGUE) {
    stopDownload(id)
    const attempt = runningAttempt(id)
    if (attempt) attempt.forgotten = true
  }
}
