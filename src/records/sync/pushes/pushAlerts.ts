/*
 * Sends alerts and their follow-up tasks, each only once its parent has a server id: the case for
 * an alert, the alert for a task. Both pushes first go through the checks that can end the
 * attempt, then find the parent's id, then send. A sent alert writes its id into its waiting tasks
 * and clears their wait, so that they need not look it up.
 */
import { readSession } from '../../access/session'
import { dbGet, dbGetAllByIndex } from '../../database/operations'
import { STORES } from '../../database/stores'
import type { Alert, AlertFollowup } from '../../kinds/alert'
import { errorText } from '../../logger/errorText'
import { serverNowIso } from '../../time/clock'
import { guardedPatch } from '../attempt/guardedPatch'
import { NO_WAIT } from '../attempt/recordMarks'
import { buildAlertPayload } from '../payloads/alertPayload'
import { buildFollowupPayload } from '../payloads/followupPayload'
import { debugLine, emitSyncEvent } from '../syncEvents'
import { hasServerId, type PushOutcome, type ServerId } from '../syncFields'
import { leaveForNextFlush, parkIncomplete, reasonNotToSend, sendRecord } from './pushSteps'
import { parkIfStranded } from './stranded'

/** Sends an alert once its case has its server id. */
export async function pushAlert(alert: Alert): Promise<PushOutcome> {
  const store = STORES.ALERTS
  const notSent = await reasonNotToSend(store, alert)
  if (notSent) return notSent
  const { client_uuid, alert_code, created_by_user_id } = alert
  if (!client_uuid || !alert_code) {
    return leaveForNextFlush(store, alert, 'alert missing client_uuid/alert_code')
  }
  // This comes before the wait for the case, so an alert that parkIfStranded has settled is not
  // left waiting as well.
  const stranded = await parkIfStranded(store, alert)
  if (stranded) return stranded
  const caseServerId = await caseServerIdOf(alert)
  if (!caseServerId) {
    const reason = 'alert deferred — secondary phase 1 not done'
    return leaveForNextFlush(store, alert, reason, 'secondary')
  }
  // Number turns null, an empty text and 0 into 0, and other text into NaN, so each of these
  // counts as a missing user.
  if (!Number(created_by_user_id)) {
    return leaveForNextFlush(store, alert, 'alert missing created_by_user_id')
  }

  const outcome = await sendRecord(store, alert, {
    path: '/alerts',
    payload: sent => buildAlertPayload(sent, caseServerId),
    label: 'alert HTTP',
  })
  if (!outcome.ok) return outcome
  const { serverId } = outcome
  // The tasks get the id before the event goes out, so a listener that reads them finds them
  // freed.
  if (serverId) await giveFollowupsTheirAlert(client_uuid, serverId)
  emitSyncEvent('alert-synced', { client_uuid, server_id: serverId })
  return outcome
}

/** Sends a task once its alert has its server id. */
export async function pushAlertFollowup(followup: AlertFollowup): Promise<PushOutcome> {
  const store = STORES.ALERT_FOLLOWUPS
  const notSent = await reasonNotToSend(store, followup)
  if (notSent) return notSent
  const { client_uuid, action_code } = followup
  if (!client_uuid || !action_code) {
    const reason = 'This follow-up has no action recorded, so the server cannot accept it.'
    // Unlike an incomplete alert, which is left for the next flush, a task without an action is
    // parked.
    return parkIncomplete(store, followup, reason)
  }
  const stranded = await parkIfStranded(store, followup)
  if (stranded) return stranded
  // The task's own alert_id comes first; the alert's record is read only when the task has none.
  const alert_id = followup.alert_id || (await alertServerIdOf(followup))
  if (!alert_id) {
    return leaveForNextFlush(store, followup, 'Waiting for its alert to be sent first.', 'alert')
  }

  const outcome = await sendRecord(store, followup, {
    path: `/alerts/${alert_id}/followups`,
    payload: sent => buildFollowupPayload(sent, readSession()?.id),
    label: 'follow-up HTTP',
    // The id may have come from the alert's record, so it is handed over to be kept with the task.
    fieldsOf: () => ({ alert_id }),
  })
  if (outcome.ok) {
    emitSyncEvent('followup-synced', { client_uuid, server_id: outcome.serverId, alert_id })
  }
  return outcome
}

/** An alert made from a copy of a case that is not on this phone names the case's server id. */
async function caseServerIdOf(alert: Alert): Promise<ServerId | null> {
  const { secondary_screening_client_uuid, secondary_screening_id } = alert
  const key = secondary_screening_client_uuid || secondary_screening_id
  if (!key) return null
  const onPhone = await dbGet(STORES.SECONDARY_SCREENINGS, key).catch(() => null)
  // A case on this phone decides alone: without a server id the alert waits, even if
  // secondary_screening_id is made of digits.
  if (onPhone) return (hasServerId(onPhone) && onPhone.id) || null
  // Only digits pass: '1234' gives 1234, while '12a4' or a phone key gives null and the alert
  // waits.
  return /^\d+$/.test(String(secondary_screening_id)) ? Number(secondary_screening_id) : null
}

async function alertServerIdOf({ alert_client_uuid }: AlertFollowup): Promise<ServerId | null> {
  if (!alert_client_uuid) return null
  const alert = await dbGet(STORES.ALERTS, alert_client_uuid).catch(() => null)
  const serverId = alert?.id || alert?.server_id
  // An id equal to the alert's client_uuid is the phone's own key, and a path built with it would
  // name no alert on the server.
  return serverId && serverId !== alert.client_uuid ? serverId : null
}

/** Frees the tasks that waited for this alert: the same flush sends them. */
async function giveFollowupsTheirAlert(alertUuid: string, alert_id: ServerId) {
  const store = STORES.ALERT_FOLLOWUPS
  // The alert has already been sent, so a failure here is only logged and pushAlert still reports
  // success. A task that was missed finds the id through alertServerIdOf.
  try {
    const followups = await dbGetAllByIndex(store, 'alert_client_uuid', alertUuid)
    for (const followup of followups.filter(task => !task.alert_id)) {
      // The patch builds on the record as stored at that moment, not on the list read before. Only
      // FAILED turns into UNSYNCED; a task that is SYNCED stays so.
      await guardedPatch<AlertFollowup>(store, followup.client_uuid, null, stored => ({
        ...stored,
        ...NO_WAIT,
        alert_id,
        sync_status: stored.sync_status === 'FAILED' ? 'UNSYNCED' : stored.sync_status,
        last_sync_attempt_at: null,
        last_sync_error: null,
        last_sync_error_code: null,
        updated_at: serverNowIso(),
      }))
    }
  } catch (error) {
    debugLine('alert→follow-up id propagation failed', errorText(error))
  }
}
