/*
 * Decides what becomes of a case after the phone has looked at the server's copy. An unanswered
 * look is noted as a failed attempt, and caseVerdict weighs an answered one. On 'send' the
 * server's copy goes back to the caller and nothing is written here. Other verdicts are settled on
 * the spot: the case is parked, or the server's copy is stored in its place, or it is noted as
 * sent just as it stands.
 */
import { STORES } from '../../database/stores'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { type ServerCase, storeServerCase } from '../../serverCase'
import { failedAttempt, markFailed } from '../attempt/recordMarks'
import type { ServerResult } from '../attempt/serverCalls'
import { emitSyncEvent } from '../syncEvents'
import type { PushOutcome, ServerId } from '../syncFields'
import { type CaseVerdict, caseVerdict } from './caseVerdict'
import type { CaseLook } from './lookAtCase'
import { noteCaseSent } from './noteCaseSent'
import { parkCase } from './parkedCase'
import { EDITED_MEANWHILE } from './pushSteps'

const STORE = STORES.SECONDARY_SCREENINGS

/** The attempt is settled by what the server holds of the case when nothing may be sent. */
export async function heedLook(
  unsent: SecondaryCase,
  serverId: ServerId,
  { unanswered, serverCase }: CaseLook,
): Promise<{ settled?: PushOutcome; serverCase?: ServerCase | null }> {
  if (unanswered) return { settled: await noteUnanswered(unsent, unanswered) }
  const verdict = caseVerdict(unsent, serverCase)
  // A look that found no case gives null, which is handed on whatever the verdict, so settle can
  // count on having a copy.
  if (!serverCase || verdict === 'send') return { serverCase }
  return { settled: await settle(unsent, serverId, serverCase, verdict) }
}

async function settle(
  unsent: SecondaryCase,
  serverId: ServerId,
  serverCase: ServerCase,
  verdict: Exclude<CaseVerdict, 'send'>,
): Promise<PushOutcome> {
  const { client_uuid } = unsent
  const { case_status } = serverCase
  emitSyncEvent('secondary-settled', { client_uuid, server_id: serverId, verdict, case_status })
  if (verdict === 'park') return parkCase(unsent, serverCase)

  // After 'take' the sent mark goes to the record that storage returned, since `unsent` has been
  // replaced by then.
  const kept = verdict === 'take' ? await takeServerCase(unsent, serverCase) : unsent
  if (!kept) return EDITED_MEANWHILE
  await noteCaseSent(kept, serverId)
  return { ok: true, serverId, idempotent: true }
}

/** Null when the officer has gone on with the case meanwhile: it is then looked at once more. */
async function takeServerCase(unsent: SecondaryCase, serverCase: ServerCase) {
  const { outcome, record } = await storeServerCase(serverCase, {
    caseUuid: unsent.client_uuid,
    givenUpVersion: unsent.record_version,
  })
  return outcome === 'stored' ? record : null
}

/** Nothing was sent, since the server did not say what it holds. */
export async function noteUnanswered(
  unsent: SecondaryCase,
  answer: ServerResult,
): Promise<PushOutcome> {
  const { status, body } = answer
  // The spread comes first so that false wins: a 408 also leaves a look unanswered, and it must
  // not count as a refusal of the case.
  const failure = { ...failedAttempt(answer), is4xx: false }
  const parked = await markFailed(
    STORE,
    unsent,
    body.message || `case look HTTP ${status}`,
    failure,
  )
  return { ok: false, status, body, parked, code: failure.code }
}
