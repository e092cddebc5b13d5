/*
 * Writes a referral from a route answer into the notifications store under its notification uuid.
 * An unknown uuid gets a full row, built from the answer and the signed-in user and put as a
 * server copy; a known one has only its self_screen merged. A final read confirms that the row
 * exists before the caller goes on.
 */
import type { MaybeUser } from '@/records/access/roles'
import { dbGet } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { transact } from '@/records/database/transact'
import { serverToUtcSql } from '@/records/time/timestamps'
import { upperCode } from '@/records/values'
import { referralFromServer } from '@/screening/secondary/serverReferral'
import { dotted } from '@/shell/wording'
import { declarationToStore, statedFields } from './declaration'
import type { RouteData } from './routeCalls'

const STORE = STORES.NOTIFICATIONS

/**
 * Puts the server's referral on the phone, where the case form looks for it, with what the traveller
 * declared. Of a referral that is there already, only the declaration changes.
 */
export async function stageReferral(data: RouteData, user: MaybeUser) {
  const uuid = data.referral.notification_uuid
  // Reading and writing share one transaction, so the merge starts from the row as it is stored,
  // including work done on the case.
  await transact(STORE, async tx => {
    const stored = await tx.get(STORE, uuid)
    if (!stored) return tx.putServerCopy(STORE, newReferral(data, user))
    // Later keys win: a phone in the new answer replaces the stored one, and fields it does not
    // state survive. A row without self_screen spreads as nothing.
    const self_screen = { ...stored.self_screen, ...statedFields(data.sent) }
    return tx.put(STORE, { ...stored, self_screen })
  })
  if (!(await dbGet(STORE, uuid))) throw new Error('the referral is not in the store')
}

/**
 * Fields set after the spread override what referralFromServer returns. An empty status in the
 * answer falls back to the one it gives.
 */
function newReferral(data: RouteData, user: MaybeUser) {
  const recordedAt = serverToUtcSql(data.recorded_at)
  const referral = referralFromServer(
    {
      client_uuid: data.referral.notification_uuid,
      id: data.referral.notification_id,
      country_code: user?.country_code,
      province_code: user?.province_code,
      pheoc_code: user?.pheoc_code,
      district_code: user?.district_code,
      poe_code: data.recorded_poe_code,
      primary_screening_id: data.primary_screening_id,
      priority: upperCode(data.risk_band) === 'HIGH' ? 'HIGH' : 'NORMAL',
      reason_text: dotted(...data.reason_labels),
      created_at: recordedAt,
      captured_at: recordedAt,
      traveler_direction: 'ENTRY',
      temperature_value: data.temperature?.value,
      traveler_full_name: data.traveller_full_name,
      screener_name: user?.name,
      public_ref: data.public_ref,
    },
    user,
  )
  return {
    ...referral,
    status: data.referral.status || referral.status,
    gender: data.sex,
    temperature_unit: data.temperature?.unit ?? null,
    created_by_user_id: user?.id ?? null,
    sync_note: null,
    self_screening_id: null,
    self_screen: declarationToStore(data.sent),
  }
}
