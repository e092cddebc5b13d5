import {
  type AlertOperation,
  type AlertOutboxOp,
  type AlertWriteKind,
  alertOutbox,
  readAlertOutbox,
  storeAlertOutbox,
} from '@/records/alertOutbox'
import { newClientUuid } from '@/records/recordEnvelope'
import { cacheOutcome, makingRoom } from '../caseFile/caseFileCache'

/** By the kind of a write: which ones, queued before it for the same alert or task, it overtakes. */
const OVERTAKEN: Partial<Record<AlertWriteKind, AlertWriteKind>> = {
  escalate: 'escalate',
  reassign: 'reassign',
  'outcome.record': 'outcome.record',
  'followup.update': 'followup.update',
  reopen: 'close',
  close: 'reopen',
  pheic: 'escalate',
  'blocker.resolve': 'followup.update',
}

/** The path of the alert or of the task, which those of all its writes begin with. */
const subjectOf = ({ path }: AlertOperation) => path.split('/', 3).join('/')

/** False when the change is only in memory, since storage has no room. */
function change(edit: (operations: readonly AlertOutboxOp[]) => AlertOutboxOp[]) {
  readAlertOutbox()
  const changed = edit(alertOutbox.value)
  return makingRoom(() => storeAlertOutbox(changed))
}

export function addOutboxOp(operation: AlertOperation) {
  const queued_at = new Date().toISOString()
  const op = { id: newClientUuid(), queued_at, attempts: 0, last_error: null, ...operation }
  return change(operations => [...operations, op])
}

export function removeOutboxOp(id: string) {
  change(operations => operations.filter(op => op.id !== id))
}

/** One that was removed meanwhile stays away. */
export function updateOutboxOp(changed: AlertOutboxOp) {
  change(operations => operations.map(op => (op.id === changed.id ? changed : op)))
}

/**
 * The server has taken a write, directly or from the outbox: those among the `earlier` ones that
 * would undo it are not sent any more.
 */
export function endWrite(done: AlertOperation, earlier: readonly AlertOutboxOp[]) {
  for (const op of earlier) {
    if (op.kind === OVERTAKEN[done.kind] && subjectOf(op) === subjectOf(done)) removeOutboxOp(op.id)
  }
  if (done.kind === 'outcome.record') cacheOutcome(done)
}
