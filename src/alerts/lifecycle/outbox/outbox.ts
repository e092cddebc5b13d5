import { computed, shallowReadonly } from 'vue'
import {
  type AlertOperation,
  type AlertOutboxOp,
  type AlertWriteKind,
  alertOperations,
  storeAlertOperations,
} from '@/records/alertOutbox'
import { newClientUuid } from '@/records/recordEnvelope'
import { makingRoom } from '../caseFile/caseFileCache'

/** Each of these replaces what the one before it on the same path has set. */
const REPLACING_KINDS: AlertWriteKind[] = [
  'escalate',
  'reassign',
  'outcome.record',
  'followup.update',
]

/** The writes that have not reached the server, the oldest first. One for all screens and users. */
export const outbox = shallowReadonly(alertOperations)

function save(changed: AlertOutboxOp[]) {
  makingRoom(() => storeAlertOperations(changed))
}

export function addOutboxOp(operation: AlertOperation) {
  const queued_at = new Date().toISOString()
  const op = { id: newClientUuid(), queued_at, attempts: 0, last_error: null, ...operation }
  save([...outbox.value, op])
}

export function removeOutboxOp(id: string) {
  save(outbox.value.filter(op => op.id !== id))
}

/** One that was removed meanwhile stays away. */
export function updateOutboxOp(changed: AlertOutboxOp) {
  save(outbox.value.map(op => (op.id === changed.id ? changed : op)))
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
