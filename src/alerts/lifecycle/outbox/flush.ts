import { promiseTimeout } from '@vueuse/core'
import { computed, shallowRef, watch } from 'vue'
import {
  type AlertOperation,
  type AlertOutboxOp,
  alertOutbox,
  readAlertOutbox,
} from '@/records/alertOutbox'
import { isOnline } from '@/shell/screen/isOnline'
import { alertApiRequest, isRefusal, verdictOn } from '../alertApi'
import { addOutboxOp, endWrite, removeOutboxOp, updateOutboxOp } from './outbox'

const FIRST_WAIT_MS = 2000
const LONGEST_WAIT_MS = 60_000
const BACK_ONLINE_WAIT_MS = 250
const ERROR_LENGTH = 240
/** The next tab is told of the lock's end before it sees what this one has stored. */
const STORAGE_DELAY_MS = 1000

interface FlushResult {
  sent: number
  failed: number
  queued: number
  skipped?: 'offline'
}

export const outboxSender = ({ method, path, uid, body, query }: AlertOperation) =>
  alertApiRequest(method, path, { uid, body, query })

const running = shallowRef<Promise<FlushResult>>()
let timer: ReturnType<typeof setTimeout> | undefined

export const isFlushing = computed(() => running.value !== undefined)

/** Sends what waits, the oldest first. Whoever asks during a flush shares that one. */
export function flushAlertOutbox(): Promise<FlushResult> {
  running.value ??= oneTabAtATime(sendAll).finally(() => (running.value = undefined))
  return running.value
}

/** Tabs share the outbox, and each would send it. */
function oneTabAtATime<Result>(work: () => Promise<Result>): Promise<Result> {
  if (!('locks' in navigator)) return work()
  return new Promise((resolve, reject) => {
    const turn = navigator.locks.request('alert-outbox', async () => {
      resolve(await work())
      await promiseTimeout(STORAGE_DELAY_MS)
    })
    turn.catch(reject)
  })
}

async function sendAll(): Promise<FlushResult> {
  const counts = { sent: 0, failed: 0 }
  // Another tab may have sent some of it while this one waited for its turn.
  readAlertOutbox()
  if (!isOnline.value) return { ...counts, queued: alertOutbox.value.length, skipped: 'offline' }
  for (const { id } of alertOutbox.value) {
    const op = alertOutbox.value.find(waiting => waiting.id === id)
    if (op) counts[await send(op)] += 1
  }
  return { ...counts, queued: alertOutbox.value.length }
}

async function send(op: AlertOutboxOp): Promise<'sent' | 'failed'> {
  const earlier = alertOutbox.value.slice(0, alertOutbox.value.indexOf(op))
  const answer = await outboxSender(op)
  const verdict = verdictOn(op.kind, answer)
  if (verdict === 'done' || verdict === 'alreadyClosed') {
    removeOutboxOp(op.id)
    endWrite(op, earlier)
    return 'sent'
  }
  // The alert is open, and no close of it is on its way: kept, this would undo its next close.
  const isStaleReopen =
    op.kind === 'reopen' &&
    answer.status === 409 &&
    !earlier.some(older => older.alert_id === op.alert_id)
  if (isStaleReopen) removeOutboxOp(op.id)
  else {
    const reason = answer.message || `HTTP ${answer.status || 'network'}`
    updateOutboxOp({
      ...op,
      attempts: op.attempts + 1,
      last_error: reason.slice(0, ERROR_LENGTH),
      refused: isRefusal(answer),
    })
  }
  return 'failed'
}

/** The wait doubles with the attempts of the operation that has had the fewest. */
function scheduleOutboxFlush() {
  if (timer || !isOnline.value || alertOutbox.value.length === 0) return
  const attempts = Math.min(...alertOutbox.value.map(op => op.attempts))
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

/** False when it is only in memory, since storage has no room. */
export function enqueueAlertOp(operation: AlertOperation) {
  const isStored = addOutboxOp(operation)
  scheduleOutboxFlush()
  return isStored
}

// The flushing starts with this file, once in a run of the application, and never stops.
watch(isOnline, online => online && setTimeout(flushAndGoOn, BACK_ONLINE_WAIT_MS))
document.addEventListener('visibilitychange', () => {
  if (document.visibilityState === 'visible') void flushAndGoOn()
})
scheduleOutboxFlush()
