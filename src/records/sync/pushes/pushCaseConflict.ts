/*
 * Settles a push of a case that the server has refused as a conflict. The status that the server
 * holds is read from the refusal itself, and the server is asked only when the refusal names none.
 * That status is then compared with the case as sent, and one of two endings follows: the case is
 * noted as sent, or a strike is added to the count on the stored record. Both endings emit an
 * event and build the outcome that the caller gets.
 */
import { STORES } from '../../database/stores'
import { TAXONOMY_CODES } from '../../diagnosticCodes'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { isCaseFiled } from '../../serverCase'
import { guardedPatch } from '../attempt/guardedPatch'
import { type FailureOptions, failedAttempt, markFailed } from '../attempt/recordMarks'
import { getJson, isAccepted, type ServerResult, valueAt } from '../attempt/serverCalls'
import { caseOpener } from '../payloads/caseOpeningPayload'
import { emitSyncEvent } from '../syncEvents'
import type { PushOutcome, ServerId } from '../syncFields'
import { noteCaseSent } from './noteCaseSent'

const STORE = STORES.SECONDARY_SCREENINGS
const STRIKES_UNTIL_PARKED = 3
/** A case only moves forward. */
const STATUS_ORDER = ['OPEN', 'IN_PROGRESS', 'DISPOSITIONED', 'CLOSED']
/**
 * Rank 1 in the order above. A local status that the list lacks is measured by it.
 */
const RANK_IN_PROGRESS = STATUS_ORDER.indexOf('IN_PROGRESS')

/** What the server holds of the case, and how it was learnt. */
interface ProvenStatus {
  /**
   * In upper case from either source, so that it can be looked up in STATUS_ORDER.
   */
  serverStatus: string
  proof: 'answer' | 'asked'
}

/**
 * A conflict is a success when the case is open here and provably open, and as far on, on the server.
 * Any other is a strike, and the third one parks the case: an ending counts only when the server took
 * it, and findings do not get lost behind another officer's.
 */
export async function settleConflict(
  sent: SecondaryCase,
  serverId: ServerId,
  answer: ServerResult,
): Promise<PushOutcome> {
  // The second request is made only when the refusal proves nothing; null from both means that
  // there is no proof at all.
  const proven = statusInAnswer(serverId, answer) ?? (await askStatus(sent, serverId))
  // Neither side may be filed. A local ending is therefore a strike even when the server holds the
  // case as CLOSED, since that may be somebody else's ending with other findings.
  const isOpen = !isCaseFiled(sent) && !isCaseFiled({ case_status: proven?.serverStatus })
  return proven && isOpen && isAsFarOn(proven.serverStatus, sent)
    ? noteServerAhead(sent, serverId, answer, proven)
    : noteStrike(sent, serverId, answer, proven)
}

function statusInAnswer(serverId: ServerId, { body }: ServerResult): ProvenStatus | null {
  // Both ids are compared as text, so that 12 and "12" are the same case.
  const isThisCase = String(valueAt(body, 'error', 'case_id')) === String(serverId)
  if (isThisCase && /closed/i.test(String(body.message))) {
    return { serverStatus: 'CLOSED', proof: 'answer' }
  }
  // An unknown status passes here, but it ranks as -1 in isAsFarOn and so ends as a strike.
  const named = valueAt(body, 'error', 'current_status')
  return typeof named === 'string' && named
    ? { serverStatus: named.toUpperCase(), proof: 'answer' }
    : null
}

async function askStatus(sent: SecondaryCase, serverId: ServerId): Promise<ProvenStatus | null> {
  const answer = await getJson(`/secondary-screenings/${serverId}`, { user_id: caseOpener(sent) })
  const held = (field: string) => valueAt(answer.body, 'data', field)
  // The id must match. The client_uuid may be absent from the answer, and then the id is enough,
  // but a different one means another case and proves nothing.
  const isThisCase =
    isAccepted(answer) &&
    String(held('id')) === String(serverId) &&
    (held('client_uuid') ?? sent.client_uuid) === sent.client_uuid
  const status = held('case_status')
  return isThisCase && status
    ? { serverStatus: String(status).toUpperCase(), proof: 'asked' }
    : null
}

function isAsFarOn(serverStatus: string, { case_status }: SecondaryCase) {
  // A case that is IN_PROGRESS here (1) and OPEN there (0) fails, as 0 >= 1 is false; OPEN here
  // and IN_PROGRESS there passes. A missing status becomes "UNDEFINED", is not found, and counts
  // as rank 1.
  const localRank = STATUS_ORDER.indexOf(String(case_status).toUpperCase())
  const rank = localRank === -1 ? RANK_IN_PROGRESS : localRank
  return STATUS_ORDER.indexOf(serverStatus) >= rank
}

async function noteServerAhead(
  sent: SecondaryCase,
  serverId: ServerId,
  { status, body }: ServerResult,
  { serverStatus, proof }: ProvenStatus,
): Promise<PushOutcome> {
  // The server's own status goes along, because it may be further on than the one that was sent.
  await noteCaseSent(sent, serverId, { server_case_status: serverStatus })
  emitSyncEvent('phase2-409-server-ahead', {
    client_uuid: sent.client_uuid,
    server_id: serverId,
    server_status: serverStatus,
    proof,
    msg: body.message,
  })
  return { ok: true, status, body, serverId, idempotent: true, reason: 'server-ahead', proof }
}

async function noteStrike(
  sent: SecondaryCase,
  serverId: ServerId,
  answer: ServerResult,
  proven: ProvenStatus | null,
): Promise<PushOutcome> {
  const { client_uuid } = sent
  // Without a count this is the first strike. Counts of 0 and 1 give strikes 1 and 2, which leave
  // the case to be sent again; a count of 2 gives 3, which is terminal.
  const strikes = (sent._p2_409_count ?? 0) + 1
  const terminal = strikes >= STRIKES_UNTIL_PARKED
  const code = TAXONOMY_CODES.SYNC_CONFLICT_409
  // The order matters: the last three values replace what failedAttempt has made of the same
  // answer.
  const failure: FailureOptions = { ...failedAttempt(answer), is4xx: false, terminal, code }
  const reason = conflictReason(sent, proven)
  const text = terminal ? reason : `${reason} It will be sent again.`

  const parked = await markFailed(STORE, sent, text, failure)
  // The count must be on the stored record, since the next conflict reads it from there; without
  // this write each strike would be the first.
  await guardedPatch(STORE, client_uuid, null, stored => ({ ...stored, _p2_409_count: strikes }))
  emitSyncEvent('phase2-409-not-proven', {
    client_uuid,
    server_id: serverId,
    server_status: proven?.serverStatus ?? null,
    proof: proven?.proof ?? null,
    strikes,
  })
  const { status, body } = answer
  return { ok: false, status, body, parked, code, conflict: true }
}

function conflictReason({ case_status }: SecondaryCase, proven: ProvenStatus | null) {
  if (!proven) return 'The server refused this case and did not confirm that it holds it.'
  const change = case_status ? case_status.toUpperCase() : 'its new state'
  return `The server holds this case as ${proven.serverStatus} and did not accept the change to ${change}.`
}
