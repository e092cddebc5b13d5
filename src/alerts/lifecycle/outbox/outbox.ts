import {
  type AlertOperation,
  type AlertOutboxOp,
  type AlertWriteKind,
  alertOutbox,
  readAlertOutbox,
  storeAlertOutbox,
} from '@/records/alertOutbox'
import type { Verdict } from '../alertApi'
import { cacheOwnWrite, makingRoom } from '../caseFile/caseFileCache'
import { subjectOf, withOwnWrite } from './notedAlert'
import { noteUnderway } from './noting'

/** By the kind of a write: which ones, queued before it for the same alert or task, it overtakes. */
const OVERTAKEN: Partial<Record<AlertWriteKind, AlertWriteKind[]>> = {
  escalate: ['escalate'],
  reassign: ['reassign'],
  'outcome.record': ['outcome.record'],
  'followup.update': ['followup.update'],
  reopen: ['close'],
  close: ['close', 'reopen'],
  pheic: ['escalate'],
  'blocker.resolve': ['followup.update'],
}

/** False when the change is only in memory, since storage has no room. */
function change(edit: (operations: readonly AlertOutboxOp[]) => AlertOutboxOp[]) {
  readAlertOutbox()
  const changed = edit(alertOutbox.value)
  return makingRoom(() => storeAlertOutbox(changed))
}

export type NewOutboxOp = AlertOperation & Pick<AlertOutboxOp, 'refused' | 'heldBack'>

export function addOutboxOp(operation: NewOutboxOp) {
  const queued_at = new Date().toISOString()
  const op = { queued_at, attempts: 0, last_error: null, ...operation }
  return change(operations => [...operations, op])
}

export function removeOutboxOp(id: string) {
  change(operations => operations.filter(op => op.id !== id))
}

/** One that was removed meanwhile stays away. */
export function updateOutboxOp(id: string, changes: Partial<AlertOutboxOp>) {
  change(operations => operations.map(op => (op.id === id ? { ...op, ...changes } : op)))
}

/** Tells all who may take it for a colleague's. */
function noteOwnWrite(write: AlertOperation, hasArrived: boolean) {
  noteUnderway(write, hasArrived)
  cacheOwnWrite(write, hasArrived)
  const isConcerned = ({ alert_id, uid, heldBack }: AlertOutboxOp) =>
    alert_id === write.alert_id && uid === write.uid && !heldBack
  if (alertOutbox.value.some(isConcerned)) {
    change(operations =>
      operations.map(op =>
        op.noted && isConcerned(op)
          ? { ...op, noted: withOwnWrite(op.noted, write, hasArrived) }
          : op,
      ),
    )
  }
}

/**
 * What the answer to a write, sent directly or from the outbox, means for the others: those among
 * the `earlier` ones that would undo it are not sent any more.
 */
export function settleWrite(
  write: AlertOperation,
  verdict: Verdict,
  earlier: readonly AlertOutboxOp[],
) {
  const hasArrived = verdict === 'done' || verdict === 'alreadyClosed'
  if (hasArrived || verdict === 'unreachable') noteOwnWrite(write, hasArrived)
  // The alert is open, as its officer wants it.
  const isNeedless = write.kind === 'reopen' && verdict === 'conflict'
  if (!hasArrived && !isNeedless) return
  for (const op of earlier) {
    if (OVERTAKEN[write.kind]?.includes(op.kind) && subjectOf(op) === subjectOf(write))
      removeOutboxOp(op.id)
  }
}
