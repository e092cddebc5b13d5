/*
 * Puts records back into line for sending before the passes of a flush run. One path takes
 * `FAILED` records from a list of stores, the other takes filed cases that are marked `SYNCED`
 * although their newest version is not. Both first collect candidates and then patch them one by
 * one, and both patchers check the stored record again, since it may have changed in between.
 * Errors end in the debug log, so the flush goes on.
 */
import { dbGetAllByIndex } from '../../database/operations'
import { allRecords } from '../../database/slices'
import { STORES } from '../../database/stores'
import { TAXONOMY_CODES } from '../../diagnosticCodes'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { errorText } from '../../logger/errorText'
import { isCaseFiled } from '../../serverCase'
import { serverNowIso } from '../../time/clock'
import { guardedPatch } from '../attempt/guardedPatch'
import { NO_WAIT } from '../attempt/recordMarks'
import { debugLine } from '../syncEvents'
import { isUpToDate, type SyncRecord, type SyncStore } from '../syncFields'

const REARMED_STORES = [
  STORES.PRIMARY_SCREENINGS,
  STORES.NOTIFICATIONS,
  STORES.SECONDARY_SCREENINGS,
  STORES.ALERTS,
  STORES.ALERT_FOLLOWUPS,
  STORES.AGGREGATED_SUBMISSIONS,
  STORES.POE_NOTIFICATION_CONTACTS,
]

/** Gives records that older releases left `FAILED` another chance. */
export async function rearmAllFailed() {
  // An error is caught per store, so one store that cannot be read does not keep the later ones
  // from their turn.
  for (const store of REARMED_STORES) await rearmFailed(store)
}

async function rearmFailed(store: SyncStore) {
  try {
    const failed = await dbGetAllByIndex(store, 'sync_status', 'FAILED')
    for (const { client_uuid } of failed) {
      if (client_uuid) await guardedPatch(store, client_uuid, null, rearmed)
    }
  } catch (error) {
    debugLine(`rearm failed→unsynced for ${store}`, errorText(error))
  }
}

/** The first time the record is sent again; the second time a person has to look at it. */
export function rearmed(stored: SyncRecord): SyncRecord {
  if (stored.sync_status !== 'FAILED') return stored
  const now = serverNowIso()
  // `NO_WAIT` is spread after the stored fields so that its values win over them.
  const unsynced = { ...stored, ...NO_WAIT, sync_status: 'UNSYNCED', updated_at: now } as const
  // Nothing here clears this mark once it is set, so it tells a second failure from the first.
  if (!stored.rearmed_from_failed_at) {
    return {
      ...unsynced,
      sync_retryable: true,
      rearmed_from_failed_at: now,
      last_sync_attempt_at: null,
      _4xx_streak: 0,
    }
  }
  // Leaves `FAILED` as well, so the next flush does not find the record by that status and rearm
  // it once more. `sync_retryable: false` and the attention fields set it apart from a record on
  // its first new chance.
  return {
    ...unsynced,
    sync_retryable: false,
    needs_attention: true,
    attention_code: stored.last_sync_error_code || TAXONOMY_CODES.SYNC_REJECTED_TERMINAL,
    attention_at: now,
    last_sync_error:
      stored.last_sync_error || 'This record failed again after it was sent a second time.',
  }
}

/** Sends filed cases again whose newest version never reached the server. */
export async function rearmSecondaryHalfSynced() {
  const store = STORES.SECONDARY_SCREENINGS
  try {
    for await (const slice of allRecords(store)) {
      // The filter spares a patch for each case that is in order.
      for (const { client_uuid } of slice.filter(isHalfSynced)) {
        await guardedPatch<SecondaryCase>(store, client_uuid, null, stored =>
          isHalfSynced(stored) ? dueAgain(stored) : stored,
        )
      }
    }
  } catch (error) {
    debugLine('rearmSecondaryHalfSynced', errorText(error))
  }
}

function isHalfSynced(stored: SecondaryCase) {
  return isCaseFiled(stored) && stored.sync_status === 'SYNCED' && !isUpToDate(stored)
}

/**
 * Raises the version although no field of the case itself changed: 4 becomes 5, and a missing
 * version counts as 1 and becomes 2. Attempts and the last error are reset, so the case starts
 * over.
 */
function dueAgain(stored: SecondaryCase): SecondaryCase {
  return {
    ...stored,
    sync_status: 'UNSYNCED',
    sync_retryable: true,
    sync_attempt_count: 0,
    last_sync_attempt_at: null,
    last_sync_error: null,
    record_version: (stored.record_version ?? 1) + 1,
    updated_at: serverNowIso(),
  }
}
