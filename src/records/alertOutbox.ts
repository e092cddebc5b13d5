import { computed, shallowRef } from 'vue'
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

export interface AlertOperation {
  method: 'PATCH' | 'POST'
  path: string
  body: JsonObject
  /** Who made the write; it is sent in their name whoever is signed in by then. */
  uid: number
  kind: AlertWriteKind
  alert_id: number
  query?: Query
}

export interface AlertOutboxOp extends AlertOperation {
  id: string
  queued_at: string
  attempts: number
  last_error: string | null
}

function isOutboxOp(op: unknown): op is AlertOutboxOp {
  if (!isRecord(op) || typeof op.id !== 'string' || typeof op.attempts !== 'number') return false
  return typeof op.path === 'string' && (op.method === 'PATCH' || op.method === 'POST')
}

function readOutbox() {
  const stored = parseJson(deviceStorage.get(OUTBOX_KEY))
  return Array.isArray(stored) ? stored.filter(isOutboxOp) : []
}

/** The writes on alerts that have not reached the server; only `alerts/lifecycle/outbox` writes it. */
export const alertOperations = shallowRef(readOutbox())

window.addEventListener('storage', ({ key }) => {
  if (key === OUTBOX_KEY) alertOperations.value = readOutbox()
})

/** Of all users, with those that found no room in storage. */
export const waitingAlertOperations = computed(() => alertOperations.value.length)

/** False when storage has no room for them. */
export function storeAlertOperations(operations: AlertOutboxOp[]): boolean {
  alertOperations.value = operations
  return deviceStorage.set(OUTBOX_KEY, JSON.stringify(operations))
}
