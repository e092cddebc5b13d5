import { dbGetAllByIndex } from '../../database/operations'
import { STORES, type StoreName } from '../../database/stores'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { caseStage, isCaseFiled, readServerCase, type ServerCase } from '../../serverCase'
import { serverNowIso } from '../../time/clock'
import { guardedPatch } from '../attempt/guardedPatch'
import { failedAttempt, markAttempting, markFailed } from '../attempt/recordMarks'
import {
  HTTP_TIMEOUT_MS,
  isAccepted,
  isConflict,
  postJson,
  QUICK_ANSWER_MS,
  type ServerResult,
  valueAt,
} from '../attempt/serverCalls'
import { guardCrossTenant } from '../attempt/tenantGuard'
import { caseOpener } from '../payloads/caseOpeningPayload'
import { buildSecondaryCasePayload } from '../payloads/secondaryCasePayload'
import { emitSyncEvent } from '../syncEvents'
import { isUpToDate, needsPhase2, type PushOutcome, type ServerId } from '../syncFields'
import { caseVerdict } from './caseVerdict'
import { fillFromServer } from './fillFromServer'
import { heedLook } from './heedLook'
import { type CaseLook, lookById } from './lookAtCase'
import { noteCaseSent } from './noteCaseSent'
import { EDITED_MEANWHILE, leaveForNextFlush, noteRefusal } from './pushSteps'
import { lookWhetherUndone } from './undoneAnswers'

const STORE = STORES.SECONDARY_SCREENINGS
const FULL_CASE_TIMEOUT_MS = HTTP_TIMEOUT_MS + 4000
/** In one attempt, while two phones that send at the same time undo one another's answers. */
const MOST_SENDS = 3

/**
 * Sends a case whole, with its rows, unless somebody has filed it before. The server must have
 * opened it.
 */
export async function pushSecondaryPhase2(secondaryCase: SecondaryCase): Promise<PushOutcome> {
  const { id: serverId } = secondaryCase
  if (isUpToDate(secondaryCase) && serverId) return { skipped: 'up-to-date' }
  if (!serverId || !needsPhase2(secondaryCase)) return { skipped: 'phase2-not-required' }
  const notSent = await guardCrossTenant(STORE, secondaryCase)
  if (notSent) return notSent
  if (!secondaryCase.opened_by_user_id && !secondaryCase.created_by_user_id) {
    return leaveForNextFlush(STORE, secondaryCase, 'phase2 missing opened_by_user_id')
  }
  const attempted = await markAttempting(STORE, secondaryCase)
  if (!attempted) return EDITED_MEANWHILE
  return sendAfterLook(attempted, serverId, await lookById(attempted, serverId))
}

/** Sends the case together with what others have found by that look. */
async function sendAfterLook(
  unsent: SecondaryCase,
  serverId: ServerId,
  look: CaseLook,
  sendsLeft = MOST_SENDS,
): Promise<PushOutcome> {
  const { settled, serverCase = null } = await heedLook(unsent, serverId, look)
  if (settled) return settled
  const whole = await withOthersAnswers(unsent, serverCase)
  if (!whole) return EDITED_MEANWHILE

  if (mustReopen(whole, serverCase)) await reopen(whole, serverId)
  const sentAt = Date.now()
  const { sent, answer } = await sendNewest(whole, serverId)
  if (isStaleWrite(answer)) return waitBehindNewerCopy(sent, answer)
  if (isAccepted(answer)) {
    const isInDoubt = sendsLeft > 1 && Date.now() - sentAt > QUICK_ANSWER_MS
    const again = isInDoubt && (await lookWhetherUndone(sent, serverId))
    return again
      ? sendAfterLook(sent, serverId, again, sendsLeft - 1)
      : noteAccepted(sent, serverId, answer)
  }
  // The next two are rare enough for the application's start to do without them.
  if (isCaseLost(answer)) {
    const { openAgain } = await import('./pushCaseLost')
    return openAgain(sent, serverId, answer)
  }
  if (isConflict(answer)) {
    const again = await heedLook(sent, serverId, await lookById(sent, serverId))
    if (again.settled) return again.settled
    const { settleConflict } = await import('./pushCaseConflict')
    return settleConflict(sent, serverId, answer)
  }
  const failure = failedAttempt(answer)
  // A server that breaks on a whole case breaks on it again: that wait is a long one, too.
  const is4xx = failure.is4xx || answer.status >= 500
  return noteRefusal(STORE, sent, answer, 'phase2 HTTP', { ...failure, is4xx })
}

/** The body of the second phase, with the rows of the case as this phone holds them. */
export async function buildPhase2Payload(secondaryCase: SecondaryCase) {
  const rowsOf = <S extends StoreName>(store: S) =>
    dbGetAllByIndex(store, 'secondary_screening_id', secondaryCase.client_uuid).catch(() => [])
  const [symptoms, exposures, actions, travelCountries, suspectedDiseases] = await Promise.all([
    rowsOf(STORES.SECONDARY_SYMPTOMS),
    rowsOf(STORES.SECONDARY_EXPOSURES),
    rowsOf(STORES.SECONDARY_ACTIONS),
    rowsOf(STORES.SECONDARY_TRAVEL_COUNTRIES),
    rowsOf(STORES.SECONDARY_SUSPECTED_DISEASES),
  ])
  const children = { symptoms, exposures, actions, travelCountries, suspectedDiseases }
  return buildSecondaryCasePayload(secondaryCase, children)
}

function syncPath(serverId: ServerId) {
  return `/secondary-screenings/${serverId}/sync`
}

async function sendWhole(secondaryCase: SecondaryCase, serverId: ServerId) {
  const payload = await buildPhase2Payload(secondaryCase)
  return postJson(syncPath(serverId), payload, FULL_CASE_TIMEOUT_MS)
}

/** Neither a close nor a save undoes what others have saved since. */
function withOthersAnswers(secondaryCase: SecondaryCase, serverCase: ServerCase | null) {
  const isClose = caseStage(secondaryCase) === 'closedUnscreened'
  return serverCase && (isClose || secondaryCase.unsent_answers)
    ? fillFromServer(secondaryCase, serverCase)
    : secondaryCase
}

/** The server takes no change to an ended case, and so refuses the second of two endings by itself. */
function mustReopen(secondaryCase: SecondaryCase, serverCase: ServerCase | null) {
  return isCaseFiled(secondaryCase) && !(serverCase && caseStage(serverCase) === 'open')
}

/** The server gave this case an id and does not know it any more. */
function isCaseLost({ status, body }: ServerResult) {
  return status === 404 && /case not found/i.test(String(body.message))
}

/** Whether this worked shows in the next answer. */
async function reopen(secondaryCase: SecondaryCase, serverId: ServerId) {
  const reopening = {
    user_id: caseOpener(secondaryCase),
    case_status: 'IN_PROGRESS',
    record_version: 0,
  }
  await postJson(syncPath(serverId), reopening)
}

/** Sends the case, and once more above the server's version when that holds a newer copy. */
async function sendNewest(sent: SecondaryCase, serverId: ServerId) {
  const answer = await sendWhole(sent, serverId)
  if (!isStaleWrite(answer)) return { sent, answer }
  const newer = readServerCase(answer.body.data)
  // What has come after a colleague's ending stays as it is: the server refuses it once more.
  const joined = caseVerdict(sent, newer) === 'send' ? await withOthersAnswers(sent, newer) : sent
  const raised = joined && (await raiseAboveServer(joined, serverId, answer))
  return raised ? { sent: raised, answer: await sendWhole(raised, serverId) } : { sent, answer }
}

/** The server holds a newer copy and took nothing. */
function isStaleWrite(answer: ServerResult) {
  return isAccepted(answer) && valueAt(answer.body, 'meta', 'stale_write') === true
}

async function raiseAboveServer(
  { client_uuid, record_version }: SecondaryCase,
  server_id: ServerId,
  { body }: ServerResult,
): Promise<SecondaryCase | null> {
  const inMeta = valueAt(body, 'meta', 'stored_version')
  const stored_version = Number(inMeta ?? valueAt(body, 'data', 'record_version')) || 0
  const patch = await guardedPatch<SecondaryCase>(STORE, client_uuid, record_version, stored => ({
    ...stored,
    record_version: Math.max(stored.record_version ?? 1, stored_version + 1),
    updated_at: serverNowIso(),
  }))
  emitSyncEvent('phase2-stale-write', { client_uuid, server_id, stored_version })
  return patch.ok ? patch.record : null
}

async function waitBehindNewerCopy(
  sent: SecondaryCase,
  { status, body }: ServerResult,
): Promise<PushOutcome> {
  const reason = 'The server holds a newer copy of this case; it will be sent again.'
  await markFailed(STORE, sent, reason, { attempted: true })
  return { ok: false, status, body, stale: true }
}

async function noteAccepted(
  sent: SecondaryCase,
  serverId: ServerId,
  { status, body }: ServerResult,
): Promise<PushOutcome> {
  await noteCaseSent(sent, serverId)
  emitSyncEvent('secondary-phase2', { client_uuid: sent.client_uuid, server_id: serverId })
  return { ok: true, status, body, serverId }
}
