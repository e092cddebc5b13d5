import { emitAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { callListeners } from '@/records/logger/callListeners'
import { findModel, MODEL_CATALOGUE } from './data/modelCatalogue'

export const MODEL_STATE_EVENT = 'castrel-model-state'
export const BYTES_PER_MB = 1_000_000
const STORAGE_KEY = 'castrel.modelState.v1'

/** "queued" waits for a condition or is paused; "evicted" was removed by the user. */
const MODEL_STATUS = [
  'unknown',
  'missing',
  'queued',
  'downloading',
  'ready',
  'error',
  'evicted',
] as const

export type ModelStatus = (typeof MODEL_STATUS)[number]

export interface ModelState {
  status: ModelStatus
  bytesSoFar: number
  bytesTotal: number
  progressPct: number
  /** In epoch milliseconds, like `lastUsedAt`; 0 for never. */
  lastAttemptAt: number
  /** Why it last failed or stopped. */
  lastError: string | null
  /** Failed attempts in a row. */
  retryCount: number
  lastUsedAt: number
}

export const NO_PROGRESS = { bytesSoFar: 0, progressPct: 0 } as const

function defaultModelState(id: string): ModelState {
  const entry = findModel(id)
  return {
    status: entry ? 'missing' : 'unknown',
    ...NO_PROGRESS,
    bytesTotal: (entry?.sizeMb ?? 0) * BYTES_PER_MB,
    lastAttemptAt: 0,
    lastError: null,
    retryCount: 0,
    lastUsedAt: 0,
  }
}

/** What is missing or malformed keeps its default. No download survives a restart. */
function readModelState(id: string, stored: unknown): ModelState {
  const state = defaultModelState(id)
  if (!isRecord(stored)) return state
  const number = (field: Exclude<keyof ModelState, 'status' | 'lastError'>) => {
    const value = stored[field]
    return typeof value === 'number' ? value : state[field]
  }
  return {
    status: MODEL_STATUS.find(status => status === stored.status) ?? state.status,
    bytesSoFar: number('bytesSoFar'),
    bytesTotal: number('bytesTotal'),
    progressPct: number('progressPct'),
    lastAttemptAt: number('lastAttemptAt'),
    lastError: typeof stored.lastError === 'string' ? stored.lastError : null,
    retryCount: number('retryCount'),
    lastUsedAt: number('lastUsedAt'),
    ...(stored.status === 'downloading' && { status: 'missing', ...NO_PROGRESS }),
  }
}

function loadModelStates() {
  const text = deviceStorage.get(STORAGE_KEY)
  const parsed = parseJson(text)
  if (text && !isRecord(parsed)) console.debug('[modelManager] the stored states are unreadable')
  const stored = isRecord(parsed) ? parsed : {}
  return new Map(MODEL_CATALOGUE.map(({ id }) => [id, readModelState(id, stored[id])]))
}

let loaded: Map<string, ModelState> | undefined
const states = () => (loaded ??= loadModelStates())

export function getModelState(id: string): Readonly<ModelState> {
  return states().get(id) ?? defaultModelState(id)
}

/** Changes and stores a state without telling anybody. */
export function keepModelState(id: string, fields: Partial<ModelState>) {
  states().set(id, { ...getModelState(id), ...fields })
  if (!deviceStorage.set(STORAGE_KEY, JSON.stringify(Object.fromEntries(states()))))
    console.debug('[modelManager] the states were not stored')
}

const listeners = new Map<string, Set<(state: ModelState) => void>>()

/** Changes and stores a state, then tells the model's listeners and the application. */
export function emitModelState(id: string, status: ModelStatus, fields: Partial<ModelState> = {}) {
  keepModelState(id, { ...fields, status })
  const state = getModelState(id)
  callListeners(listeners.get(id) ?? [], state, 'modelManager')
  const { progressPct, lastError } = state
  emitAppEvent(MODEL_STATE_EVENT, { id, status, progressPct, reason: lastError })
}

/** Calls the listener after every change of the model; the result stops that. */
export function subscribeModel(id: string, listener: (id: string, state: ModelState) => void) {
  const tell = (state: ModelState) => listener(id, state)
  const subscribed = listeners.get(id) ?? new Set()
  listeners.set(id, subscribed.add(tell))
  return () => void subscribed.delete(tell)
}
