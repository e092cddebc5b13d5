/*
 * Sends one aggregated report, unless it has no key, is a draft, or reasonNotToSend gives an
 * outcome of its own. The checks run before the session is read, and the event goes out only after
 * a send that succeeded.
 */
import { readSession } from '../../access/session'
import { STORES } from '../../database/stores'
import { type AggregatedSubmission, isReportDraft } from '../../kinds/others'
import { valueAt } from '../attempt/serverCalls'
import { buildAggregatedPayload } from '../payloads/aggregatedPayload'
import { emitSyncEvent } from '../syncEvents'
import type { PushOutcome } from '../syncFields'
import { reasonNotToSend, sendRecord } from './pushSteps'

const STORE = STORES.AGGREGATED_SUBMISSIONS

export async function pushAggregatedSubmission(
  submission: AggregatedSubmission,
): Promise<PushOutcome> {
  const { client_uuid } = submission
  if (!client_uuid) return { skipped: 'no-key' }
  if (isReportDraft(submission)) return { skipped: 'draft' }
  const notSent = await reasonNotToSend(STORE, submission)
  if (notSent) return notSent

  // Without a session the query carries an empty user_id; encoding undefined itself would send the
  // word "undefined".
  const userId = readSession()?.id
  const outcome = await sendRecord(STORE, submission, {
    path: `/aggregated?user_id=${encodeURIComponent(userId ?? '')}`,
    payload: sent => buildAggregatedPayload(sent, userId),
    label: 'aggregated HTTP',
    // An answer without this time gives null.
    fieldsOf: body => ({ server_received_at: valueAt(body, 'data', 'server_received_at') ?? null }),
  })
  if (outcome.ok) emitSyncEvent('aggregated-synced', { client_uuid, server_id: outcome.serverId })
  return outcome
}
