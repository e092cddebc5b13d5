import { STORES } from '../../database/stores'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { markSynced } from '../attempt/recordMarks'
import type { ServerId, SyncFields } from '../syncFields'
import { noteReferralInStep } from './pushReferral'

/** Notes that the server holds the case as `sent`, and with it the referral. */
export async function noteCaseSent(
  sent: SecondaryCase,
  serverId: ServerId,
  fields: Partial<SyncFields> = {},
) {
  await markSynced(STORES.SECONDARY_SCREENINGS, sent, {
    id: serverId,
    server_id: serverId,
    _p2_404_count: 0,
    _p2_409_count: 0,
    ...fields,
  })
  await noteReferralInStep(sent.primary_screening_id)
}
