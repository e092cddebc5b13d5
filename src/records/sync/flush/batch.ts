import { dbGet } from '../../database/operations'
import { recordsOf, unsentRecords } from '../../database/slices'
import type { StoreRecords } from '../../database/storeRecords'
import { errorText } from '../../logger/errorText'
import { parseSqlTimestamp } from '../../time/timestamps'
import { type Lock, lockName, pushesHolding } from '../attempt/locks'
import { runPush } from '../attempt/runPush'
import { isWaitingForRetry } from '../attempt/waits'
import { type FlushStats, isServerPaused } from '../engineState'
import { isStranded } from '../pushes/stranded'
import { sendingRecords } from '../status/sendingRecords'
import { debugLine } from '../syncEvents'
import {
  isSettled,
  needsPhase2,
  type PushOutcome,
  type SyncRecord,
  type SyncStore,
} from '../syncFields'

interface BatchOptions {
  /** Sends whole cases that are open on the server, whatever their `sync_status`. */
  phase2?: boolean
}

/** Sends what is due in one store, one record after another. */
export async function runPushBatch<S extends SyncStore>(
  store: S,
  push: (record: StoreRecords[S]) => Promise<PushOutcome>,
  { phase2 = false }: BatchOptions = {},
): Promise<FlushStats> {
  const stats: FlushStats = { pushed: 0, deferred: 0, errored: 0, parked: 0, oldestMs: 0 }
  const belongs = phase2 ? needsPhase2 : (record: SyncRecord) => record.sync_status === 'UNSYNCED'
  const lock: Lock = phase2 ? 'p2' : 'p1'

  for await (const slice of candidates(store, phase2)) {
    let isFresh = true
    for (const candidate of slice) {
      if (!candidate?.client_uuid || !belongs(candidate)) continue
      // A request takes seconds: meanwhile a screen may have changed this record or sent it itself.
      const record = isFresh ? candidate : await readAgain(store, candidate.client_uuid)
      if (!record || !belongs(record)) continue

      const locks = [lockName(record.client_uuid, lock)]
      if (!isDue(record, locks, stats)) continue
      const outcome = await runPush(store, record, locks, push)
      stats[tallyOf(outcome)] += 1
      isFresh = false
    }
  }
  return stats
}

async function keysNeedingPhase2(store: SyncStore) {
  return (await sendingRecords(store)).filter(needsPhase2).map(record => record.client_uuid)
}

/** A store that cannot be read has no candidates: the flush goes on with the next. */
async function* candidates<S extends SyncStore>(store: S, phase2: boolean) {
  try {
    yield* phase2 ? recordsOf(store, await keysNeedingPhase2(store)) : unsentRecords(store)
  } catch (error) {
    debugLine(`cannot read ${store}`, errorText(error))
  }
}

function readAgain<S extends SyncStore>(store: S, clientUuid: string) {
  return dbGet(store, clientUuid).catch(() => null)
}

/** Counts the record when it has to wait. One that is being sent right now counts nowhere. */
function isDue(record: SyncRecord, locks: string[], stats: FlushStats): boolean {
  // Whether a stranded record still is one, its push finds out.
  if (record.needs_attention && (isSettled(record) || !isStranded(record))) {
    stats.parked += 1
    return false
  }
  stats.oldestMs = Math.max(stats.oldestMs, ageOf(record))
  if (pushesHolding(locks).length > 0) return false
  if (!isWaitingForRetry(record) && !isServerPaused()) return true
  stats.deferred += 1
  return false
}

function ageOf({ created_at }: SyncRecord): number {
  const created = parseSqlTimestamp(created_at)
  return created ? Date.now() - created : 0
}

function tallyOf({ ok, parked, skipped }: PushOutcome) {
  if (ok) return 'pushed'
  if (parked) return 'parked'
  return skipped ? 'deferred' : 'errored'
}
