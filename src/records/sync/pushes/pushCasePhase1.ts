/*
 * Gets a case its server id and, if it has rows, goes on to the second phase. A chain of checks
 * comes first, and each can end the push before the case is marked as attempted. A look by
 * referral then decides whether the case joins one that the server holds or is posted as new. Both
 * ways store the id before they go on, because the second phase works from the stored record and
 * does nothing without an id.
 */
import { dbGet } from '../../database/operations'
import { STORES } from '../../database/stores'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { errorText } from '../../logger/errorText'
import { caseStage, type ServerCase } from '../../serverCase'
import { serverNowIso } from '../../time/clock'
import { guardedPatch } from '../attempt/guardedPatch'
import { failedAttempt, markAttempting } from '../attempt/recordMarks'
import { isAccepted, postJson } from '../attempt/serverCalls'
import { guardCrossTenant } from '../attempt/tenantGuard'
import { buildCaseOpeningPayload, caseOpener } from '../payloads/caseOpeningPayload'
import { debugLine, emitSyncEvent } from '../syncEvents'
import { hasServerId, type PushOutcome, type ServerId } from '../syncFields'
import { hasCaseChildren } from './caseChildren'
import { fillFromServer } from './fillFromServer'
import { noteUnanswered } from './heedLook'
import { awaitsScreening, lookByReferral, readParents } from './lookAtCase'
import { pushSecondaryPhase2 } from './pushCasePhase2'
import { EDITED_MEANWHILE, leaveForNextFlush, noteRefusal, serverIdAt } from './pushSteps'
import { parkIfStranded } from './stranded'

const STORE = STORES.SECONDARY_SCREENINGS
const REQUIRED = ['client_uuid', 'notification_id', 'primary_screening_id'] as const

/**
 * Gives a case its place on the server: the one that somebody has opened for the traveller, or else
 * a new one. A case that has rows already is sent whole right after.
 */
export async function pushSecondaryPhase1(secondaryCase: SecondaryCase): Promise<PushOutcome> {
  if (hasServerId(secondaryCase)) return { skipped: 'has-server-id' }
  const notSent = await guardCrossTenant(STORE, secondaryCase)
  if (notSent) return notSent
  // Any empty value counts as missing, and the message names just the first one found. The opener
  // is checked through caseOpener, which the payload's sender relies on as well, instead of by one
  // field.
  const missing =
    REQUIRED.find(field => !secondaryCase[field]) ??
    (caseOpener(secondaryCase) ? undefined : 'opened_by_user_id')
  if (missing) return leaveForNextFlush(STORE, secondaryCase, `phase1 missing ${missing}`)
  const stranded = await parkIfStranded(STORE, secondaryCase)
  if (stranded) return stranded
  const parents = await readParents(secondaryCase)
  if (awaitsScreening(parents)) {
    const reason = 'Waiting for its parent screening to be sent first.'
    return leaveForNextFlush(STORE, secondaryCase, reason, 'primary')
  }
  // From here on the marked copy is used, not the argument. Without one the record has changed
  // under this push, and nothing is sent.
  const sent = await markAttempting(STORE, secondaryCase)
  if (!sent) return EDITED_MEANWHILE

  // The look has to come before the post, or a traveller whose case a colleague has opened would
  // get a second one. No answer is not the same as no case, so it ends the attempt.
  const look = await lookByReferral(sent, parents)
  if (look.unanswered) return noteUnanswered(sent, look.unanswered)
  const heldId = serverIdAt(look.serverCase, 'id')
  if (look.serverCase && heldId) return joinServerCase(sent, look.serverCase, heldId)

  const answer = await postJson('/secondary-screenings', buildCaseOpeningPayload(sent))
  // An accepted answer counts only with an id in it; without one it is noted as a refusal, as
  // there would be nothing to send the second phase to.
  const serverId = isAccepted(answer) && serverIdAt(answer.body, 'data', 'id')
  if (!serverId) return noteRefusal(STORE, sent, answer, 'phase1 HTTP', failedAttempt(answer))
  await keepServerId(sent, serverId)
  await sendWholeIfBegun(sent.client_uuid)
  return { ok: true, status: answer.status, body: answer.body, serverId }
}

/** The traveller has one case, whoever opened it: the phone's goes on under that one's server id. */
async function joinServerCase(
  sent: SecondaryCase,
  serverCase: ServerCase,
  serverId: ServerId,
): Promise<PushOutcome> {
  // Content is taken over only while both sides are unfinished. A case filed here keeps its own,
  // and from a server case that is past open only the id is taken.
  const isTakenOver = caseStage(sent) !== 'filed' && caseStage(serverCase) === 'open'
  // Filling comes before the id is stored: if it fails, the case has no id yet and the next push
  // goes through the look again.
  if (isTakenOver && !(await fillFromServer(sent, serverCase))) return EDITED_MEANWHILE
  await keepServerId(sent, serverId)
  await sendWholeIfBegun(sent.client_uuid)
  return { ok: true, serverId }
}

/** The raised version makes the case due for its second phase. */
async function keepServerId({ client_uuid }: SecondaryCase, serverId: ServerId) {
  // Version 4 becomes 5, and a record without a version counts as 1 and becomes 2. The attempt
  // count, time and error of the first phase are cleared, so that the second starts afresh.
  await guardedPatch(STORE, client_uuid, null, stored => ({
    ...stored,
    id: serverId,
    server_id: serverId,
    sync_status: 'UNSYNCED',
    sync_attempt_count: 0,
    last_sync_attempt_at: null,
    last_sync_error: null,
    sync_retryable: true,
    record_version: (stored.record_version ?? 1) + 1,
    updated_at: serverNowIso(),
  }))
  emitSyncEvent('secondary-phase1', { client_uuid, server_id: serverId })
}

/** The case is open whatever comes of this; the second phase notes its own failures. */
async function sendWholeIfBegun(caseUuid: string) {
  try {
    // Read again, because the copy that was sent has neither the new id nor the raised version.
    const opened = await dbGet(STORE, caseUuid)
    if (opened && (await hasCaseChildren(caseUuid))) await pushSecondaryPhase2(opened)
  } catch (error) {
    debugLine('phase 2 after phase 1', errorText(error))
  }
}
