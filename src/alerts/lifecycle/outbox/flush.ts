import { watch } from 'vue'
import type { AlertOperation, AlertOutboxOp } from '@/records/alertOutbox'
import { isOnline } from '@/shell/screen/isOnline'
import { alertApiRequest, verdictOn } from '../alertApi'
import { addOutboxOp, outbox, removeOutboxOp, removeOvertaken, updateOutboxOp } from './outbox'

const FIRST_WAIT_MS = 2000
const LONGEST_WAIT_MS = 60_000
const BACK_ONLINE_WAIT_MS = 250
const ERROR_LENGTH = 240

interface FlushResult {
  sent: number
  failed: number
  queued: number
  skipped?: 'offline'
}

export const outboxSender = ({ method, path, uid, body, query }: AlertOperation) =>
  alertApiRequest(method, path, { uid, body, query })

let running: Promise<FlushResult> | undefined
let timer: ReturnType<typeof setTimeout> | undefined

/** Sends what waits, the oldest first. Whoever asks during a flush shares that one. */
export function flushAlertOutbox(): Promise<FlushResult> {
  running ??= sendAll().finally(() => (running = undefined))
  return running
}

async function sendAll(): Promise<FlushResult> {
  const counts = { sent: 0, failed: 0 }
  if (!isOnline.value) return { ...counts, queued: outbox.value.length, skipped: 'offline' }
  for (const { id } of outbox.value) {
    const op = outbox.value.find(waiting => waiting.id === id)
    if (op) counts[await send(op)] += 1
  }
  return { ...counts, queued: outbox.value.length }
}

async function send(op: AlertOutboxOp): Promise<'sent' | 'failed'> {
  const earlier = outbox.value.slice(0, outbox.value.indexOf(op))
  const answer = await outboxSender(op)
  const verdict = verdictOn(op.kind, answer)
  if (verdict === 'done' || verdict === 'alreadyClosed') {
    removeOutboxOp(op.id)
    removeOvertaken(op, earlier)
    return 'sent'
  }
  // The alert is open, and no close of it is on its way: kept, this would undo its next close.
  const isStaleReopen =
    op.kind === 'reopen' &&
    answer.status === 409 &&
    !earlier.some(older => older.alert_id === op.alert_id)
  const reason = answer.message || `HTTP ${answer.status || 'network'}`
  if (isStaleReopen) removeOutboxOp(op.id)
  else
    updateOutboxOp({ ...op, attempts: op.attempts + 1, last_error: reason.slice(0, ERROR_LENGTH) })
  return 'failed'
}

/** The wait doubles with the attempts of the operation that has had the fewest. */
function scheduleOutboxFlush() {
  if (timer || !isOnline.value || outbox.value.length === 0) return
  const attempts = Math.min(...outbox.value.map(op => op.attempts))
  const waitMs = Math.min(FIRST_WAIT_MS * 2 ** attempts, LONGEST_WAIT_MS)
  timer = setTimeout(() => {
    timer = undefined
    void flushAndGoOn()
  }, waitMs)
}

async function flushAndGoOn() {
  await flushAlertOutbox()
  scheduleOutboxFlush()
}

export function enqueueAlertOp(operation: AlertOperation) {
  addOutboxOp(operation)
  scheduleOutboxFlush()
}

/** Once in a run of the application; it never stops. */
export function startOutboxAutoFlush() {
  watch(isOnline, online => online && setTimeout(flushAndGoOn, BACK_ONLINE_WAIT_MS))
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') void flushAndGoOn()
  })
  scheduleOutboxFlush()
}
