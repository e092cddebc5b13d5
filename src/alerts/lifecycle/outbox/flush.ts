import { promiseTimeout } from '@vueuse/core'
import { computed, shallowRef, watch } from 'vue'
import {
  type AlertOperation,
  type AlertOutboxOp,
  alertOutbox,
  readAlertOutbox,
} from '@/records/alertOutbox'
import { isOnline } from '@/shell/screen/isOnline'
import { type AlertAnswer, alertApiRequest, isRefusal, verdictOn } from '../alertApi'
import { lookFirst } from './lookFirst'
import {
  addOutboxOp,
  type NewOutboxOp,
  removeOutboxOp,
  settleWrite,
  updateOutboxOp,
} from './outbox'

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
    const end = await send(id)
    if (end) counts[end] += 1
  }
  return { ...counts, queued: alertOutbox.value.length }
}

const waiting = (id: string) => alertOutbox.value.find(op => op.id === id)

/** Nothing for one that was discarded or overtaken meanwhile. */
async function send(id: string): Promise<'sent' | 'failed' | undefined> {
  const look = await lookFirst(() => waiting(id))
  const op = waiting(id)
  if (!op) return undefined
  if (look.finds === 'newerStep') return keep(op, { refused: true, heldBack: true })
  if (look.finds === 'noAnswer') return keep(op, failureOf(op, look.answer))
  if (look.noted) updateOutboxOp(id, { noted: look.noted })

  const at = alertOutbox.value.findIndex(other => other.id === id)
  const earlier = alertOutbox.value.slice(0, at)
  const answer = await outboxSender(op)
  const verdict = verdictOn(op.kind, answer)
  const isDone = verdict === 'done' || verdict === 'alreadyClosed'
  // A reopen of an open alert, if it were kept, would undo the next close.
  if (isDone || (op.kind === 'reopen' && verdict === 'conflict')) removeOutboxOp(id)
  else keep(op, failureOf(op, answer))
  settleWrite(op, verdict, earlier)
  return isDone ? 'sent' : 'failed'
}

function keep({ id, attempts }: AlertOutboxOp, why: Partial<AlertOutboxOp>) {
  updateOutboxOp(id, { attempts: attempts + 1, ...why })
  return 'failed' as const
}

/** A refusal stands until the server says something else. */
function failureOf(op: AlertOutboxOp, answer: AlertAnswer): Partial<AlertOutboxOp> {
  const refused = isRefusal(answer)
  if (op.refused && !refused) return {}
  const reason = answer.message || `HTTP ${answer.status || 'network'}`
  return { last_error: reason.slice(0, ERROR_LENGTH), refused, heldBack: false }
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
export function enqueueAlertOp(operation: NewOutboxOp) {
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
