import { computed, shallowReadonly, shallowRef } from 'vue'
import { isRecord } from './guards'
import { deviceStorage, parseJson } from './keyValueStorage'
import type { JsonObject, Query } from './server/requestJson'

const OUTBOX_KEY = 'ALERT_OUTBOX_V1'

export type AlertWriteKind =
  | 'acknowledge'
  | 'close'
  | 'reopen'
  | 'reassign'
  | 'escalate'
  | 'pheic'
  | 'followup.add'
  | 'followup.update'
  | 'blocker.resolve'
  | 'outcome.record'
  | 'comment.post'
  | 'evidence.add'
  | 'breach.log'

/** What its author knew of an alert when a write was made: the server may hold more by now. */
export interface NotedAlert {
  /** What the last case file from the server held. Null without one. */
  copy: { outcome: JsonObject | null; level: string; reopened: number } | null
  /** The author's own writes since then. */
  own: OwnWrite[]
  /** The write goes with an outcome of its author's. */
  withOutcome?: true
}

export interface OwnWrite extends Pick<AlertOperation, 'id' | 'kind' | 'path' | 'body'> {
  /** False while no answer has come: the server may have taken it. */
  hasArrived: boolean
  /** How often the server may have taken it. */
  times: number
}

export interface AlertOperation {
  id: string
  method: 'PATCH' | 'POST'
  path: string
  body: JsonObject
  /** Who made the write; it is sent in their name whoever is signed in by then. */
  uid: number
  kind: AlertWriteKind
  alert_id: number
  query?: Query
  /** Missing on those that an earlier version has queued. */
  noted?: NotedAlert
}

export interface AlertOutboxOp extends AlertOperation {
  queued_at: string
  attempts: number
  last_error: string | null
  /** The server's last answer was a refusal, which a further attempt hardly changes. */
  refused?: boolean
  /** It was not sent again, since it would undo what a colleague has done meanwhile. */
  heldBack?: boolean
}

function isOutboxOp(op: unknown): op is AlertOutboxOp {
  if (!isRecord(op) || typeof op.id !== 'string' || typeof op.attempts !== 'number') return false
  return typeof op.path === 'string' && (op.method === 'PATCH' || op.method === 'POST')
}

function storedOperations() {
  const stored = parseJson(deviceStorage.get(OUTBOX_KEY))
  return Array.isArray(stored) ? stored.filter(isOutboxOp) : []
}

const store = (changed: AlertOutboxOp[]) => deviceStorage.set(OUTBOX_KEY, JSON.stringify(changed))

const operations = shallowRef(storedOperations())
/** Those that found no room in storage. They end with this run. */
let unstored: AlertOutboxOp[] = []

/** The writes on alerts that have not reached the server, the oldest first, of all users. */
export const alertOutbox = shallowReadonly(operations)

export const waitingAlertOperations = computed(() => operations.value.length)

/** The first that the server refuses; its alert's war room says why. */
export const refusedAlertOperation = computed(() => operations.value.find(op => op.refused))

/** Takes over what other tabs have queued and sent. */
export function readAlertOutbox() {
  operations.value = [...storedOperations(), ...unstored]
}

window.addEventListener('storage', ({ key }) => {
  if (key === OUTBOX_KEY) readAlertOutbox()
})

/** False when storage has no room for all of them. What it held before stays there. */
export function storeAlertOutbox(changed: AlertOutboxOp[]) {
  operations.value = changed
  if (store(changed)) {
    unstored = []
    return true
  }
  const stored = new Set(storedOperations().map(op => op.id))
  unstored = changed.filter(op => !stored.has(op.id))
  store(changed.filter(op => stored.has(op.id)))
  return false
}
