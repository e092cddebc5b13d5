/*
 * Sends one queued pass to the server and writes the outcome back on its record. A record passes
 * the common checks and its own check for required fields, is marked as being attempted, and goes
 * out in a single request. An accepted answer marks it synced and announces it; a refusal marks it
 * failed, for good where the answer concerns the pass itself.
 */
import { STORES } from '../../database/stores'
import { TAXONOMY_CODES } from '../../diagnosticCodes'
import type { ScanRouteRecord } from '../../kinds/others'
import { failedAttempt, markAttempting, markFailed, markSynced } from '../attempt/recordMarks'
import { isAccepted, postJson, valueAt } from '../attempt/serverCalls'
import { buildScanRoutePayload } from '../payloads/scanRoutePayload'
import { emitSyncEvent } from '../syncEvents'
import type { PushOutcome } from '../syncFields'
import { EDITED_MEANWHILE, reasonNotToSend, serverIdAt } from './pushSteps'

const STORE = STORES.SELF_SCREEN_ROUTES
/** Answers about the pass itself: not allowed here, unknown, used already. */
const FINAL_STATUSES = [403, 404, 409]

/** Lets the server record a pass that was scanned without a connection. */
export async function pushScanRoute(route: ScanRouteRecord): Promise<PushOutcome> {
  const notSent = await reasonNotToSend(STORE, route)
  if (notSent) return notSent
  const { client_uuid, public_ref, user_id } = route
  // A retry could not fill in a missing field, so the failure is terminal and no request is made.
  if (!client_uuid || !public_ref || !user_id) {
    const code = TAXONOMY_CODES.SYNC_REJECTED_TERMINAL
    const reason = 'scan route missing client_uuid/public_ref/user_id'
    await markFailed(STORE, route, reason, { terminal: true, code })
    return { ok: false }
  }
  const sent = await markAttempting(STORE, route)
  if (!sent) return EDITED_MEANWHILE

  const path = `/self-screenings/${encodeURIComponent(public_ref)}/route`
  // The payload is built from the copy that markAttempting returned, not from the route passed in.
  const answer = await postJson(
    `${path}?user_id=${encodeURIComponent(user_id)}`,
    buildScanRoutePayload(sent),
  )
  const { status, body } = answer
  if (!isAccepted(answer)) {
    const failure = failedAttempt(answer)
    // A 404 or 409 ends the attempts whatever failedAttempt decided; for other statuses its
    // verdict stands.
    const terminal = failure.terminal || FINAL_STATUSES.includes(status)
    const reason = body.message || `scan route HTTP ${status}`
    // terminal comes after the spread, or the value in failure would override it.
    await markFailed(STORE, sent, reason, { ...failure, terminal })
    return { ok: false, status, body }
  }

  // The id belongs to the screening that the server made of the pass, and the route record takes
  // it as its own.
  const serverId = serverIdAt(body, 'data', 'primary_screening_id')
  await markSynced(STORE, sent, {
    id: serverId,
    server_id: serverId,
    result: body.data ?? null,
    token: null,
  })
  const next_action = valueAt(body, 'data', 'next_action') ?? null
  emitSyncEvent('scan-route-synced', { client_uuid, public_ref, next_action, server_id: serverId })
  return { ok: true }
}
