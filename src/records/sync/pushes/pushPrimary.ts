import { readSession } from '../../access/session'
import { STORES } from '../../database/stores'
import { TAXONOMY_CODES } from '../../diagnosticCodes'
import type { UserId } from '../../kinds/codes'
import type { PrimaryScreeningRecord } from '../../kinds/primaryScreening'
import { serverNowIso } from '../../time/clock'
import { guardedPatch } from '../attempt/guardedPatch'
import { failedAttempt, markAttempting, markSynced, NO_WAIT } from '../attempt/recordMarks'
import { getJson, isAccepted, isConflict, postJson } from '../attempt/serverCalls'
import { buildPrimaryScreeningPayload } from '../payloads/primaryScreeningPayload'
import { emitSyncEvent } from '../syncEvents'
import type { PushOutcome, ServerId } from '../syncFields'
import { noteReferralsReceived } from './pushReferral'
import {
  EDITED_MEANWHILE,
  noteRefusal,
  parkIncomplete,
  reasonNotToSend,
  serverIdAt,
} from './pushSteps'
import { lacksOnlyVoid, noteReceived, sendVoid } from './sendVoid'

const STORE = STORES.PRIMARY_SCREENINGS
/** How often the server is asked for the id of a screening that it says it has. */
const ID_QUESTIONS = 2

export interface PrimaryPushOptions {
  /** Stands in for a record that does not say who captured it. */
  fallbackUserId?: UserId | null
  /** The user who asked for the send: takes the place of an author whom the server has refused. */
  actingUserId?: UserId | null
}

/** Sends a screening. The answer also names the referral that the server made of it. */
export async function pushPrimaryScreening(
  record: PrimaryScreeningRecord,
  { fallbackUserId, actingUserId }: PrimaryPushOptions = {},
): Promise<PushOutcome> {
  const notSent = await reasonNotToSend(STORE, record)
  if (notSent) return notSent
  if (!record.client_uuid || !record.captured_at || !record.poe_code) {
    const reason =
      'This screening is missing its time or its port of entry, so the server cannot accept it.'
    return parkIncomplete(STORE, record, reason)
  }
  const sent = await markAttempting(STORE, record)
  if (!sent) return EDITED_MEANWHILE

  if (sent.id && lacksOnlyVoid(sent)) return sendVoid(sent, sent.id)

  const payload = buildPrimaryScreeningPayload(sent, {
    fallbackUserId: fallbackUserId || readSession()?.id,
  })
  if (actingUserId && isAuthorRefused(sent)) payload.captured_by_user_id = actingUserId
  const answer = await postJson('/primary-screenings', payload)

  const duplicate = isConflict(answer)
  if (!duplicate && !isAccepted(answer)) {
    return noteRefusal(STORE, sent, answer, 'HTTP', failedAttempt(answer))
  }
  const { status, body } = answer
  const serverId =
    serverIdAt(body, 'data', 'id') ??
    serverIdAt(body, 'error', 'id') ??
    sent.id ??
    sent.server_id ??
    null
  if (duplicate && !serverId && (sent._dup_409_count ?? 0) < ID_QUESTIONS) {
    await askAgainForId(sent)
    const skipped = 'server-has-it; asking for its id'
    return { ok: false, status, body, duplicate, skipped }
  }

  const isReferred = sent.referral_created === 1
  const notificationId =
    serverIdAt(body, 'data', 'notification', 'id') ??
    (duplicate && isReferred && serverId ? await askForReferralId(serverId) : null)
  if (notificationId && isReferred) {
    await noteReferralsReceived(sent.client_uuid, notificationId)
  }
  if (sent.record_status === 'VOIDED' && serverId) {
    await noteReceived(sent, serverId)
    return { ...(await sendVoid(sent, serverId)), notificationId }
  }
  await markSynced(STORE, sent, { id: serverId, server_id: serverId, _dup_409_count: 0 })
  const { client_uuid } = sent
  emitSyncEvent('primary-synced', { client_uuid, server_id: serverId, duplicate })
  return { ok: true, status, body, duplicate, serverId, notificationId }
}

/** A deactivated officer's screenings could never be sent in their own name. */
function isAuthorRefused({ last_sync_error_code }: PrimaryScreeningRecord) {
  return last_sync_error_code === TAXONOMY_CODES.ROUTE_REFUSED_SCOPE
}

/** Only the first answer to a screening names its referral, and the phone may have lost that one. */
async function askForReferralId(serverId: ServerId) {
  const path = `/primary-records/${encodeURIComponent(serverId)}`
  const { body } = await getJson(path, { user_id: readSession()?.id })
  return serverIdAt(body, 'data', 'notification_id')
}

/** The next flush sends the screening again without a wait: the answer may then bring the id. */
async function askAgainForId({ client_uuid }: PrimaryScreeningRecord) {
  await guardedPatch(STORE, client_uuid, null, stored => ({
    ...stored,
    ...NO_WAIT,
    _dup_409_count: (stored._dup_409_count ?? 0) + 1,
    sync_status: 'UNSYNCED',
    sync_attempt_count: 0,
    last_sync_attempt_at: null,
    last_sync_error: null,
    last_sync_error_code: null,
    updated_at: serverNowIso(),
  }))
}
