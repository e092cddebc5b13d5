import { readSession } from '../../access/session'
import { STORES } from '../../database/stores'
import type { PrimaryScreeningRecord } from '../../kinds/primaryScreening'
import { guardedPatch } from '../attempt/guardedPatch'
import { failedAttempt, markSynced } from '../attempt/recordMarks'
import { isAccepted, isConflict, patchJson } from '../attempt/serverCalls'
import { emitSyncEvent } from '../syncEvents'
import { hasServerId, type PushOutcome, type ServerId } from '../syncFields'
import { noteReferralsReceived } from './pushReferral'
import { noteRefusal } from './pushSteps'

const STORE = STORES.PRIMARY_SCREENINGS

/** The server has all of a voided screening but the void. A list's copy is never sent back itself. */
export function lacksOnlyVoid(screening: PrimaryScreeningRecord) {
  const { record_status, full_copy_version, record_version } = screening
  const isReceived = (screening.last_synced_record_version ?? 0) >= record_version
  return (
    record_status === 'VOIDED' && hasServerId(screening) && (full_copy_version === 0 || isReceived)
  )
}

/** Notes that the server has the screening; should its void fail, only that is sent again. */
export async function noteReceived(sent: PrimaryScreeningRecord, serverId: ServerId) {
  await guardedPatch(STORE, sent.client_uuid, null, stored => ({
    ...stored,
    id: serverId,
    server_id: serverId,
    last_synced_record_version: sent.record_version,
  }))
}

/** A screening is sent without its void, which the server takes by itself, from whoever is signed in. */
export async function sendVoid(
  sent: PrimaryScreeningRecord,
  serverId: ServerId,
): Promise<PushOutcome> {
  const answer = await patchJson(`/primary-records/${serverId}/void`, {
    user_id: readSession()?.id,
    void_reason: sent.void_reason,
  })
  const duplicate = isConflict(answer)
  if (!duplicate && !isAccepted(answer)) {
    return noteRefusal(STORE, sent, answer, 'HTTP', failedAttempt(answer))
  }
  await markSynced(STORE, sent, { _dup_409_count: 0 })
  // The server closes the referral together with its screening, as the phone did.
  await noteReferralsReceived(sent.client_uuid)
  const { status, body } = answer
  emitSyncEvent('primary-synced', {
    client_uuid: sent.client_uuid,
    server_id: serverId,
    duplicate,
  })
  return { ok: true, status, body, duplicate, serverId }
}
