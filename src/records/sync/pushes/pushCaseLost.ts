/*
 * Handles a case whose id the server no longer knows. A count on the stored record chooses the
 * way: the first loss removes the id and makes the case unsent, so that a later push opens it
 * anew, and the second parks it. Nothing is sent from here.
 */
import { STORES } from '../../database/stores'
import { TAXONOMY_CODES } from '../../diagnosticCodes'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { serverNowIso } from '../../time/clock'
import { guardedPatch } from '../attempt/guardedPatch'
import { markFailed, NO_WAIT } from '../attempt/recordMarks'
import type { ServerResult } from '../attempt/serverCalls'
import { emitSyncEvent } from '../syncEvents'
import type { PushOutcome, ServerId } from '../syncFields'

const STORE = STORES.SECONDARY_SCREENINGS
const LOSSES_UNTIL_PARKED = 2

/** A lost case is opened anew, once. When the server loses that one too, a person must look. */
export async function openAgain(
  sent: SecondaryCase,
  serverId: ServerId,
  { status, body, classification }: ServerResult,
): Promise<PushOutcome> {
  const { client_uuid } = sent
  // The first loss gives 0 + 1 = 1 and the case is queued again; the next gives 1 + 1 = 2 and it
  // is parked.
  const losses = (sent._p2_404_count ?? 0) + 1
  if (losses >= LOSSES_UNTIL_PARKED) {
    const code = TAXONOMY_CODES.SYNC_REJECTED_TERMINAL
    const reason = `The server cannot find this case (server id ${serverId}), even after it was sent again.`
    const parked = await markFailed(STORE, sent, reason, { terminal: true, code })
    await guardedPatch(STORE, client_uuid, null, stored => ({ ...stored, _p2_404_count: losses }))
    return { ok: false, status, body, parked, code }
  }

  // The first phase skips a case that has a server id, and the second needs one, so clearing the
  // id leads the case back to the first. The count has to outlast this reset, or a case could be
  // opened anew without end.
  await guardedPatch(STORE, client_uuid, null, stored => ({
    ...stored,
    ...NO_WAIT,
    id: null,
    server_id: null,
    stale_server_id: serverId,
    unsent_answers: undefined,
    _p2_404_count: losses,
    sync_status: 'UNSYNCED',
    sync_retryable: true,
    last_sync_attempt_at: null,
    last_sync_error: 'The server did not have this case; it is being sent again.',
    last_sync_error_code: classification?.code ?? TAXONOMY_CODES.SYNC_REJECTED_4XX,
    updated_at: serverNowIso(),
  }))
  emitSyncEvent('phase2-stale-id-requeued', { client_uuid, dead_server_id: serverId })
  // This is no success yet: the case still has to pass the first phase.
  return { ok: false, status, body, requeued: 'phase1' }
}
