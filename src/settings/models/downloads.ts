import { type InstallResult, installModule } from '@/capture/accelerators/moduleInstaller'
import { errorText } from '@/records/logger/errorText'
import { findModel, type ModelCatalogueEntry } from './data/modelCatalogue'
import { closedGate, confirmCellularDownload, isDeviceOnline, needsConsent } from './downloadGates'
import { emitModelState, getModelState, NO_PROGRESS } from './modelStates'

/** An install call cannot be stopped: the marks say what becomes of its result. */
interface Attempt {
  cancelled: boolean
  paused: boolean
  /** It no longer keeps a new attempt from starting. */
  forgotten: boolean
}

const MINUTE_MS = 60_000
const MODEL_RETRY_DELAYS_MS = [0.5, 2, 10, 30, 120, 480].map(minutes => minutes * MINUTE_MS)
/** So many failed attempts in a row end the retrying. */
const MODEL_MAX_RETRIES = 6

/** Failures that waiting does not heal. */
const NON_RETRIABLE_REASONS = new Set([
  'native-plugin-not-yet-built',
  'native-plugin-not-registered',
  'library-not-bundled',
  'module-not-bundled',
  'invalid-module-id',
  'malformed-plugin-response',
  'install-error',
  'install-timeout',
  'unsupported-language',
])
const NON_RETRIABLE_START =
  /^(unknown-downloader:|library-init-failed:|module-install-client-unavailable)/

const isNonRetriable = (reason: string) =>
  NON_RETRIABLE_REASONS.has(reason) || NON_RETRIABLE_START.test(reason)

// At most one of each for a model, by its id.
const attempts = new Map<string, Attempt>()
const retryTimers = new Map<string, ReturnType<typeof setTimeout>>()
const questions = new Map<string, AbortController>()

export function runningAttempt(id: string) {
  const attempt = attempts.get(id)
  return attempt?.forgotten ? undefined : attempt
}

/** One attempt to get the model, if switches, network and user allow it now. */
export async function runDownload(id: string) {
  const entry = findModel(id)
  if (!entry || runningAttempt(id)) return
  const gate = closedGate()
  if (gate) return emitModelState(id, 'missing', { lastError: gate })
  if (!isDeviceOnline()) return emitModelState(id, 'queued', { lastError: 'offline' })
  if (needsConsent(entry) && !(await getConsent(entry))) return

  const attempt: Attempt = { cancelled: false, paused: false, forgotten: false }
  attempts.set(id, attempt)
  withdrawPlans(id)
  emitModelState(id, 'downloading', { ...NO_PROGRESS, lastAttemptAt: Date.now(), lastError: null })
  const result = await install(entry, attempt)

  if (attempts.get(id) !== attempt) return // The state is a newer attempt's.
  attempts.delete(id)
  if (attempt.cancelled) return markCancelled(id)
  if (attempt.paused) return
  if (result.ok) markReady(id)
  else markFailed(id, result.reason || 'unknown-error')
}

/** False also while the same question is open, and for one that was withdrawn before its answer. */
async function getConsent(entry: ModelCatalogueEntry) {
  const { id } = entry
  if (questions.has(id)) return false
  const question = new AbortController()
  questions.set(id, question)
  const answer = await confirmCellularDownload(entry, question.signal)
  if (question.signal.aborted) return false
  questions.delete(id)
  if (answer === 'wifi-only') emitModelState(id, 'queued', { lastError: 'waiting-for-wifi' })
  return answer === 'cellular-ok'
}

async function install(
  { id, downloader }: ModelCatalogueEntry,
  attempt: Attempt,
): Promise<InstallResult> {
  try {
    return await installModule(id, {
      downloader,
      onProgress({ bytesSoFar, bytesTotal, progressPct }) {
        if (attempt.cancelled || attempt.paused) return
        emitModelState(id, 'downloading', {
          bytesSoFar,
          bytesTotal: bytesTotal || getModelState(id).bytesTotal,
          progressPct,
        })
      },
    })
  } catch (error) {
    console.debug('[modelManager] the installer threw:', errorText(error))
    return { ok: false, reason: 'install-error' }
  }
}

function markReady(id: string) {
  emitModelState(id, 'ready', {
    bytesSoFar: getModelState(id).bytesTotal,
    progressPct: 100,
    retryCount: 0,
    lastError: null,
    lastUsedAt: Date.now(),
  })
}

function markFailed(id: string, reason: string) {
  const giveUp = (lastError: string) =>
    emitModelState(id, 'error', { retryCount: MODEL_MAX_RETRIES, lastError })
  if (isNonRetriable(reason)) return giveUp(reason)
  const retryCount = getModelState(id).retryCount + 1
  if (retryCount >= MODEL_MAX_RETRIES) return giveUp('max-retries')
  scheduleRetry(id, retryCount)
  emitModelState(id, 'error', { retryCount, lastError: reason })
}

export function markCancelled(id: string) {
  emitModelState(id, 'missing', { ...NO_PROGRESS, lastError: 'cancelled' })
}

function scheduleRetry(id: string, retry: number) {
  cancelRetry(id)
  const timer = setTimeout(() => runDownload(id), MODEL_RETRY_DELAYS_MS[retry - 1])
  retryTimers.set(id, timer)
}

export function cancelRetry(id: string) {
  clearTimeout(retryTimers.get(id))
  retryTimers.delete(id)
}

/** Ends what would start an attempt later: a planned retry and an open question. */
function withdrawPlans(id: string) {
  cancelRetry(id)
  questions.get(id)?.abort()
  questions.delete(id)
}

/** Leaves nothing under way that could still make the model ready. */
export function stopDownload(id: string) {
  withdrawPlans(id)
  const attempt = attempts.get(id)
  if (attempt) attempt.cancelled = true
}
