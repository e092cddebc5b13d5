/*
 * Takes a contact past two stops, the general reasons not to send and the check for what the
 * server needs, and hands the rest to sendRecord. An event follows a success only; the outcome is
 * returned unchanged either way.
 */
import { readSession } from '../../access/session'
import { STORES } from '../../database/stores'
import type { PoeContact } from '../../kinds/others'
import { buildContactPayload } from '../payloads/contactPayload'
import { emitSyncEvent } from '../syncEvents'
import type { PushOutcome } from '../syncFields'
import { parkIncomplete, reasonNotToSend, sendRecord } from './pushSteps'

const STORE = STORES.POE_NOTIFICATION_CONTACTS

/** Sends a contact of the roster. Only a person asks for this, never a flush. */
export async function pushPoeContact(contact: PoeContact): Promise<PushOutcome> {
  const notSent = await reasonNotToSend(STORE, contact)
  if (notSent) return notSent
  const { client_uuid, full_name, level } = contact
  if (!client_uuid || !full_name || !level) {
    const reason = 'This contact has no name or no level, so the server cannot accept it.'
    return parkIncomplete(STORE, contact, reason)
  }

  const outcome = await sendRecord(STORE, contact, {
    path: '/poe-contacts',
    // Built from the record that sendRecord passes in, not from the argument above. The id of the
    // session is read at that moment and is undefined when nobody is signed in.
    payload: sent => buildContactPayload(sent, readSession()?.id),
    label: 'contact HTTP',
  })
  if (outcome.ok) emitSyncEvent('contact-synced', { client_uuid, server_id: outcome.serverId })
  return outcome
}
