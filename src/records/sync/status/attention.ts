import { dbGet } from '../../database/operations'
import { allRecords } from '../../database/slices'
import { STORES } from '../../database/stores'
import { transact } from '../../database/transact'
import { errorText } from '../../logger/errorText'
import { serverNowIso } from '../../time/clock'
import { guardedPatch } from '../attempt/guardedPatch'
import { NO_WAIT, NOT_PARKED } from '../attempt/recordMarks'
import { isStranded, parentOf } from '../pushes/stranded'
import { debugLine, emitSyncEvent } from '../syncEvents'
import { isSettled, type SyncRecord, type SyncStore } from '../syncFields'
import { sendingRecords } from './sendingRecords'

const ATTENTION_STORES = [
  STORES.PRIMARY_SCREENINGS,
  STORES.NOTIFICATIONS,
  STORES.SECONDARY_SCREENINGS,
  STORES.ALERTS,
  STORES.ALERT_FOLLOWUPS,
  STORES.SELF_SCREEN_ROUTES,
  STORES.AGGREGATED_SUBMISSIONS,
  STORES.POE_NOTIFICATION_CONTACTS,
]

/** Scanned passes are not reset in bulk. */
const RESET_STORES = ATTENTION_STORES.filter(store => store !== STORES.SELF_SCREEN_ROUTES)

export type ParkedRecord = SyncRecord & { _storeKey: SyncStore }

/** The records that wait for a person, the latest first. */
export async function listNeedsAttention(): Promise<ParkedRecord[]> {
  const parked: ParkedRecord[] = []
  for (const store of ATTENTION_STORES) {
    try {
      for (const record of await sendingRecords(store)) {
        if (record.needs_attention && !isSettled(record))
          parked.push({ ...record, _storeKey: store })
      }
    } catch (error) {
      debugLine(`listNeedsAttention ${store}`, errorText(error))
    }
  }
  const parkedAt = ({ attention_at }: SyncRecord) => attention_at ?? ''
  return parked.sort((a, b) => parkedAt(b).localeCompare(parkedAt(a)))
}

/** A record as before its first attempt. Why it failed last stays on it. */
function withoutAttempts<T extends SyncRecord>(stored: T): T {
  return {
    ...stored,
    ...NO_WAIT,
    ...NOT_PARKED,
    sync_retryable: true,
    _4xx_streak: 0,
    _p2_404_count: 0,
    sync_attempt_count: 0,
    last_sync_attempt_at: null,
    updated_at: serverNowIso(),
  }
}

/** A changed record as it is to be stored: what the server refused was the version before. */
export function withoutParking<T extends SyncRecord>(changed: T): T {
  if (!changed.needs_attention) return changed
  const { updated_at } = changed
  return { ...withoutAttempts(changed), last_sync_error: null, updated_at }
}

/**
 * Lets a parked record be sent again; true when that was noted. The caller asks for the flush. A
 * stranded one takes with it what must go before it, even if that was settled.
 */
export async function clearNeedsAttention(store: SyncStore, clientUuid: string): Promise<boolean> {
  const parked = await dbGet(store, clientUuid)
  const above = parked && isStranded(parked) ? await parentOf(store, parked) : null
  if (above?.parent.needs_attention) {
    await clearNeedsAttention(above.store, above.parent.client_uuid)
  }
  const { ok } = await guardedPatch(store, clientUuid, null, stored => ({
    ...withoutAttempts(stored),
    sync_status: stored.sync_status === 'FAILED' ? 'UNSYNCED' : stored.sync_status,
  }))
  emitSyncEvent('needs-attention-cleared', { store, client_uuid: clientUuid, ok })
  return ok
}

/**
 * Ends a parked record because a person has dealt with it. False when it is not parked any more, or
 * not as that person saw it; fails when the phone cannot note it.
 */
export async function settleRecord(store: SyncStore, seen: SyncRecord): Promise<boolean> {
  const { client_uuid, record_version = 1 } = seen
  const ok = await transact(store, async tx => {
    const stored = await tx.get(store, client_uuid)
    if (!stored?.needs_attention || (stored.record_version ?? 1) !== record_version) return false
    tx.put(store, { ...stored, settled_version: record_version })
    return true
  })
  emitSyncEvent('needs-attention-cleared', { store, client_uuid, ok })
  return ok
}

/** Forgets all failures and waits; answers how many records had any. */
export async function resetStaleRecords(): Promise<number> {
  let resetCount = 0
  for (const store of RESET_STORES) {
    try {
      for await (const slice of allRecords(store)) {
        for (const { client_uuid } of slice.filter(isStale)) {
          await guardedPatch(store, client_uuid, null, stored => ({
            ...withoutAttempts(stored),
            last_sync_error: null,
          }))
          resetCount += 1
        }
      }
    } catch (error) {
      debugLine(`resetStaleRecords ${store}`, errorText(error))
    }
  }
  emitSyncEvent('reset-stale-done', { resetCount })
  return resetCount
}

function isStale(record: SyncRecord) {
  const { _4xx_streak = 0, needs_attention, next_sync_attempt_at } = record
  return Boolean(_4xx_streak > 0 || needs_attention || next_sync_attempt_at) && !isSettled(record)
}
