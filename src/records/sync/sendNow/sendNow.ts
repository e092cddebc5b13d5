import { dbGet } from '../../database/operations'
import { STORES } from '../../database/stores'
import { errorText } from '../../logger/errorText'
import { serverNowIso } from '../../time/clock'
import { guardedPatch } from '../attempt/guardedPatch'
import { lockNamesFor, pushesHolding } from '../attempt/locks'
import { markUnanswered } from '../attempt/recordMarks'
import { runPush } from '../attempt/runPush'
import { whileServerTalks } from '../attempt/serverCalls'
import { isWaitingForRetry } from '../attempt/waits'
import { engineState, isServerPaused, mayBeOnline } from '../engineState'
import type { PrimaryPushOptions } from '../pushes/pushPrimary'
import { EDITED_MEANWHILE } from '../pushes/pushSteps'
import { PUSH_REGISTRY } from '../pushes/registry'
import { clearNeedsAttention } from '../status/attention'
import { debugLine, emitSyncEvent } from '../syncEvents'
import type { PushOutcome, SyncRecord, SyncStore } from '../syncFields'
import { type SyncNowResult, toSyncNowResult } from './syncNowResult'

export interface SyncNowOptions extends PrimaryPushOptions {
  /** Sends a record that waits after a failure; true unless given. A wait that the server asked for always holds. */
  force?: boolean
  /** Gives a parked record another chance. */
  retryParked?: boolean
  /** Somebody waits for the result: a silent server ends the wait as a time-out, but not the sending. */
  isAwaited?: boolean
  reason?: string
}

/** Sends one record because a person wants it sent. Never fails: the result tells what happened. */
export async function syncRecordNow(
  store: SyncStore,
  clientUuid: string | null | undefined,
  options: SyncNowOptions = {},
): Promise<SyncNowResult> {
  const registered = PUSH_REGISTRY.get(store)
  if (!registered) {
    return toSyncNowResult(null, { error: 'This kind of record is not sent from the phone.' })
  }
  if (!clientUuid) return toSyncNowResult(null)
  try {
    const push = (record: SyncRecord) => registered.push(record, options)
    const sending = sendNow(store, clientUuid, push, options)
    const result = await (options.isAwaited ? whileServerTalks(sending) : sending)
    if (result) return result
    await markUnanswered(store, clientUuid)
    return toSyncNowResult(await dbGet(store, clientUuid), { status: 0 })
  } catch (error) {
    debugLine('syncRecordNow failed', errorText(error))
    const record = await dbGet(store, clientUuid).catch(() => null)
    const message = error instanceof Error && error.message
    return toSyncNowResult(record, { error: message || 'The record could not be sent just now.' })
  }
}

export function syncPrimaryNow(clientUuid: string | null | undefined, options?: SyncNowOptions) {
  return syncRecordNow(STORES.PRIMARY_SCREENINGS, clientUuid, options)
}

async function sendNow(
  store: SyncStore,
  clientUuid: string,
  push: (record: SyncRecord) => Promise<PushOutcome>,
  options: SyncNowOptions,
): Promise<SyncNowResult> {
  const { force = true, retryParked = false, reason = 'manual' } = options
  const locks = lockNamesFor(store, clientUuid)
  const read = () => dbGet(store, clientUuid)
  const join = async (pushes: Promise<PushOutcome>[]): Promise<SyncNowResult> => {
    const outcomes = await Promise.all(pushes.map(push => push.catch(() => null)))
    const record = await read()
    // That push was of an earlier version, or only opened a case.
    const isPassed = outcomes.some(outcome => outcome?.ok || outcome === EDITED_MEANWHILE)
    if (record?.sync_status === 'UNSYNCED' && isPassed)
      return sendNow(store, clientUuid, push, options)
    return toSyncNowResult(record, outcomes.find(outcome => outcome !== null) ?? {})
  }

  const underWay = pushesHolding(locks)
  if (underWay.length > 0) return join(underWay)

  const record = await freeRecord(store, clientUuid, retryParked)
  if (!record || record.sync_status === 'SYNCED' || record.needs_attention) {
    return toSyncNowResult(record)
  }
  const held = resultWhileHeld(record, force)
  if (held) return held

  // From this test on nothing may wait until the push holds its locks.
  const startedMeanwhile = pushesHolding(locks)
  if (startedMeanwhile.length > 0) return join(startedMeanwhile)
  const outcome = await runPush(store, record, locks, push, { attempted: true })

  const result = toSyncNowResult(await read(), outcome)
  const { state, status } = result
  emitSyncEvent('sync-now', { store, client_uuid: clientUuid, reason, state, status })
  if (store === STORES.PRIMARY_SCREENINGS) {
    emitSyncEvent('primary-sync-now', { client_uuid: clientUuid, reason, state, status })
  }
  return result
}

/** Reads the record and lifts what a person may lift: parking, when asked to, and old failures. */
async function freeRecord(store: SyncStore, clientUuid: string, retryParked: boolean) {
  const record = await dbGet(store, clientUuid)
  if (!record || record.sync_status === 'SYNCED') return record
  if (record.needs_attention) {
    if (!retryParked) return record
    await clearNeedsAttention(store, clientUuid)
  } else if (record.sync_status === 'FAILED') {
    await guardedPatch(store, clientUuid, null, unsynced)
  } else {
    return record
  }
  return dbGet(store, clientUuid)
}

function unsynced(stored: SyncRecord): SyncRecord {
  const now = serverNowIso()
  return {
    ...stored,
    sync_status: 'UNSYNCED',
    sync_retryable: true,
    rearmed_from_failed_at: stored.rearmed_from_failed_at ?? now,
    updated_at: now,
  }
}

/** The result of a record that cannot be sent at this moment, or null. */
function resultWhileHeld(record: SyncRecord, force: boolean): SyncNowResult | null {
  if (!mayBeOnline()) {
    return toSyncNowResult(record, {
      error:
        'This phone is offline. The record is saved and will be sent when the connection returns.',
    })
  }
  if (isServerPaused()) {
    const pauseEnd = new Date(engineState.serverPauseUntil).toISOString()
    const waiting = { ...record, next_sync_attempt_at: record.next_sync_attempt_at ?? pauseEnd }
    return toSyncNowResult(waiting, {
      error: 'The server asked this phone to wait before sending more records.',
    })
  }
  return isWaitingForRetry(record, { force }) ? toSyncNowResult(record) : null
}
