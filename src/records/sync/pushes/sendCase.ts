import { dbGet } from '../../database/operations'
import { STORES } from '../../database/stores'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { isWaitingForRetry } from '../attempt/waits'
import { isServerPaused } from '../engineState'
import { hasServerId, type PushOutcome } from '../syncFields'
import { pushSecondaryPhase1 } from './pushCasePhase1'
import { pushSecondaryPhase2 } from './pushCasePhase2'

/** Opens the case on the server where needed and sends it whole, in one go. */
export async function pushSecondaryCase(secondaryCase: SecondaryCase): Promise<PushOutcome> {
  if (hasServerId(secondaryCase)) return sendWhole(secondaryCase, {})

  const opened = await pushSecondaryPhase1(secondaryCase)
  const stored = await dbGet(STORES.SECONDARY_SCREENINGS, secondaryCase.client_uuid)
  if (!stored || !hasServerId(stored)) return opened
  // Opening a case with symptoms and the like already sends it whole, which may have been refused.
  const mustRest =
    stored.needs_attention || isServerPaused() || isWaitingForRetry(stored, { force: true })
  return mustRest ? opened : sendWhole(stored, opened)
}

async function sendWhole(
  secondaryCase: SecondaryCase,
  { status = null, body }: PushOutcome,
): Promise<PushOutcome> {
  const outcome = await pushSecondaryPhase2(secondaryCase)
  return outcome.skipped === 'up-to-date' ? { ok: true, status, body } : outcome
}
