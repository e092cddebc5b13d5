/*
 * Carries out one write on an alert: shows it in the local copy, looks whether it would undo a
 * colleague's step, sends it, and turns the verdict into a result and a toast. Offline or without
 * an answer it goes to the outbox and still counts as ok. A write that would undo newer work is
 * held back there and its preview withdrawn. What the user knows of the alert travels along in
 * `noted`, which other writes may replace while this one is underway.
 */
import type { SessionUser } from '@/records/access/session'
import { type AlertOperation, alertOutbox, type NotedAlert } from '@/records/alertOutbox'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { newClientUuid } from '@/records/recordEnvelope'
import type { JsonObject } from '@/records/server/requestJson'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { castrelToast } from '@/shell/widgets/toasts'
import { type AlertAnswer, errorOf, verdictOn } from './alertApi'
import { type AlertCaseFile, type AlertTask, readTasks } from './caseFile/caseFile'
import {
  addPendingTimelineEvent,
  patchCachedAlert,
  takeBackPending,
} from './caseFile/caseFileCache'
import { enqueueAlertOp, outboxSender } from './outbox/flush'
import { lookFirst } from './outbox/lookFirst'
import { whileNoting } from './outbox/noting'
import { settleWrite } from './outbox/outbox'

/**
 * The alert and the user of an action, fixed when it starts. Its screen may move on to another
 * alert before the answer comes, and then shows nothing of this one.
 */
export interface WriteTarget {
  alertId: number
  userId: number
  user: SessionUser | null
  /**
   * `noteUnderway` replaces this on the object that was handed to `whileNoting`, so pass the
   * target itself and not a copy.
   */
  noted: NotedAlert
  caseFile(): AlertCaseFile | null
  /** Changes the copy on the phone, where there is one. */
  change(edit: (data: JsonObject) => JsonObject): void
  reload(): Promise<unknown>
  /** Gives the words of the failure. */
  recordLastError(answer: AlertAnswer, fallback: string): string
}

export interface AlertWrite extends Pick<AlertOperation, 'method' | 'path' | 'kind'> {
  body: object
  /**
   * Shown ahead only together with a `timelineEvent`. With a patch, a write that was turned down
   * also waits for the reload.
   */
  alertPatch?: ServerAlertRow
  timelineEvent?: JsonObject
  successMessage?: string
  failMessage?: string
}

export interface AlertWriteResult {
  /** Done, or queued to be done. */
  ok: boolean
  queued?: true
  blocked?: true
  blockers?: AlertTask[]
  conflict?: true
  body?: JsonObject | null
}

/** Shows a write at once, sends it, and queues it when the server cannot be reached. */
export async function runAlertWrite(
  target: WriteTarget,
  write: AlertWrite,
): Promise<AlertWriteResult> {
  const { method, path, kind, alertPatch, failMessage } = write
  // A copy: the form behind the body is emptied while the write may still wait.
  const body = { ...write.body }
  const { userId: uid, alertId: alert_id } = target
  // The id stays the same in the outbox, so `withOwnWrite` counts repeated attempts as one write
  // tried several times.
  const operation = { id: newClientUuid(), method, path, body, uid, kind, alert_id }
  // Read before `showAhead` patches the status.
  const fromStatus = target.caseFile()?.alert?.status || 'OPEN'
  const takeBack = showAhead(target, write)
  // A later close from this target is then compared with the recorded outcome even if no copy was
  // known. A new object is set, since `NOTHING_NOTED` is shared.
  if (kind === 'outcome.record') target.noted = { ...target.noted, withOutcome: true }
  if (!isOnline.value) {
    const message = t('Offline — queued. Will sync when network returns.')
    return queue({ ...operation, noted: target.noted }, message)
  }

  const sent = await whileNoting(target, () => sendLookingFirst(target, operation))
  // The write was not sent. It is queued as refused and held back, while the screen returns to
  // what the server has.
  if (!sent) {
    takeBack()
    enqueueAlertOp({ ...operation, noted: target.noted, refused: true, heldBack: true })
    tellNewerStep()
    void target.reload()
    return { ok: false, conflict: true }
  }
  const { answer, verdict, noted } = sent
  // The preview stays, since the write is still to come. `noted` already includes this attempt if
  // it was sent, because it may have arrived without its answer.
  if (verdict === 'unreachable') {
    const message = t('Server unavailable — queued. Retrying in background.')
    return queue({ ...operation, noted }, message)
  }
  if (verdict === 'done') {
    void castrelToast(write.successMessage, 'success')
    void target.reload()
    return { ok: true, body: answer.body }
  }
  if (verdict === 'blocked') {
    // An alert that was ACKNOWLEDGED before the attempt is shown as ACKNOWLEDGED again.
    const takenBack = { status: fromStatus, closed_at: null }
    if (alertPatch) target.change(data => patchCachedAlert(data, takenBack))
    target.recordLastError(answer, failMessage ?? t('Cannot close — blockers open.'))
    const blockers = readTasks(errorOf(answer)?.blockers)
    return { ok: false, blocked: true, blockers, body: answer.body }
  }

  // An alert that is already closed is what the user wanted, so there the preview stays.
  if (verdict !== 'alreadyClosed') takeBack()
  if (alertPatch) await target.reload()
  if (verdict === 'alreadyClosed') {
    tellAlreadyClosed()
    return { ok: true, body: answer.body }
  }
  if (verdict === 'conflict') {
    const conflict = t('Conflict — another officer may have modified this alert. Please refresh.')
    void castrelToast(answer.message || conflict, 'warning')
    return { ok: false, conflict: true, body: answer.body }
  }
  // Recorded after the awaited reload, because a case file that arrives sets `lastError` to null.
  void castrelToast(target.recordLastError(answer, failMessage ?? t('Action failed.')), 'danger')
  return { ok: false, body: answer.body }
}

/** Runs a write, and raises its notice once it counts as done. */
export async function writeAndNotify(
  target: WriteTarget,
  write: AlertWrite,
  notify: (alert: ServerAlertRow | null) => unknown,
) {
  const result = await runAlertWrite(target, write)
  // A queued write counts as ok too, so its notice is raised before the server has it. The alert
  // is read after the write, with the patch applied.
  if (result.ok) notify(target.caseFile()?.alert ?? null)
  return result
}

/** Null when the write was not sent, since it would undo what a colleague has done meanwhile. */
async function sendLookingFirst(target: WriteTarget, operation: AlertOperation) {
  // Taken before the first await: what is queued during the look or the request is not earlier,
  // and `settleWrite` must not remove it.
  const earlier = alertOutbox.value
  // Built anew at each call, since `target.noted` may be replaced while the look waits.
  const look = await lookFirst(() => ({ ...operation, noted: target.noted }))
  if (look.finds === 'newerStep') return null
  if (look.finds === 'noAnswer') {
    // Nothing was sent, so there is nothing to settle; the caller queues the write.
    return { answer: look.answer, verdict: 'unreachable', noted: target.noted } as const
  }
  const { alertId, userId } = target
  const noting = { alertId, userId, noted: look.noted ?? target.noted }
  return whileNoting(noting, async () => {
    const answer = await outboxSender(operation)
    const verdict = verdictOn(operation.kind, answer)
    // Must happen while `noting` is registered, or the `noted` returned below would lack this very
    // write.
    settleWrite(operation, verdict, earlier)
    return { answer, verdict, noted: noting.noted }
  })
}

/** Gives what takes it back. */
function showAhead(target: WriteTarget, { alertPatch = {}, timelineEvent, kind }: AlertWrite) {
  // Without an event even a given patch is not shown, and taking back does nothing.
  if (!timelineEvent) return () => {}
  const id = `pending-${Date.now()}`
  let before: JsonObject = {}
  target.change(data => {
    before = data
    const event = { ...timelineEvent, id, kind }
    return addPendingTimelineEvent(patchCachedAlert(data, alertPatch), event)
  })
  // Works on the copy as it is by then, which may have changed since `before`.
  return () => target.change(data => takeBackPending(data, id, before))
}

export function tellAlreadyClosed() {
  void castrelToast(t('Alert was already closed — your device is now in sync.'), 'success')
}

export function tellNewerStep() {
  void castrelToast(t('A colleague has changed this alert since.'), 'warning')
}

function queue(operation: AlertOperation, message: string): AlertWriteResult {
  // Without room in storage the write still waits in memory, so the result is the same and only
  // the toast differs.
  const isStored = enqueueAlertOp(operation)
  const unstored = t('Storage is full. Keep the app open until this is sent.')
  void castrelToast(isStored ? message : unstored, 'warning')
  return { ok: true, queued: true }
}
