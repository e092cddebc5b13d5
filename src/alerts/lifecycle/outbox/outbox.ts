import { computed, shallowReadonly, shallowRef } from 'vue'
import { isRecord } from '@/records/guards'
import { deviceStorage, parseJson } from '@/records/keyValueStorage'
import { newClientUuid } from '@/records/recordEnvelope'
import type { JsonObject, Query } from '@/records/server/requestJson'
import { storeMakingRoom } from '../caseFile/caseFileCache'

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

/** Each of these replaces what the one before it on the same path has set. */
const REPLACING_KINDS: AlertWriteKind[] = [
  'escalate',
  'reassign',
  'outcome.record',
  'followup.update',
]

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

const operations = shallowRef(readOutbox())

window.addEventListener('storage', ({ key }) => {
  if (key === OUTBOX_KEY) operations.value = readOutbox()
})

/** The writes that have not reached the server, the oldest first. One for all screens and users. */
export const outbox = shallowReadonly(operations)

function save(changed: AlertOutboxOp[]) {
  operations.value = changed
  storeMakingRoom(OUTBOX_KEY, JSON.stringify(changed))
}

export function addOutboxOp(operation: AlertOperation) {
  const queued_at = new Date().toISOString()
  const op = { id: newClientUuid(), queued_at, attempts: 0, last_error: null, ...operation }
  save([...operations.value, op])
}

export function removeOutboxOp(id: string) {
  save(operations.value.filter(op => op.id !== id))
}

/** One that was removed meanwhile stays away. */
export function updateOutboxOp(changed: AlertOutboxOp) {
  save(operations.value.map(op => (op.id === changed.id ? changed : op)))
}

/** Once a write is done, those among the `earlier` ones that would undo it are not sent any more. */
export function removeOvertaken(done: AlertOperation, earlier: readonly AlertOutboxOp[]) {
  if (!REPLACING_KINDS.includes(done.kind)) return
  for (const op of earlier) if (op.path === done.path) removeOutboxOp(op.id)
}

export function useAlertOutbox() {
  return {
    pending: computed(() => outbox.value.length),
    pendingFor: (alertId: unknown) =>
      outbox.value.filter(op => Number(op.alert_id) === Number(alertId)).length,
  }
}
