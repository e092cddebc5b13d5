/*
 * Builds the complete row that the phone's store expects from whatever part of a referral the
 * server has told. Missing facts get defaults, the post falls back to that of the signed-in user,
 * and `asServerCopy` gets the finished row. The function stores nothing itself; that is left to
 * the caller.
 */
import type { MaybeUser } from '@/records/access/roles'
import { APP_CONFIG } from '@/records/appConfig'
import { asServerCopy } from '@/records/database/operations'
import type { ReferralNotification } from '@/records/kinds/referral'
import { serverNowIso } from '@/records/time/clock'
import { readCount } from '@/records/values'

/** What the server tells of a referral, under the names that the phone stores it by. */
export type ReferralFacts = { client_uuid: string } & {
  /**
   * Only `client_uuid` is required: the intersection keeps it a plain string although the mapped
   * part would allow null.
   */
  [Field in keyof ReferralNotification]?: ReferralNotification[Field] | null
}

/** The row to store for a referral that this phone did not make. It is never sent back. */
export function referralFromServer(facts: ReferralFacts, user: MaybeUser): ReferralNotification {
  // Read once, so that `synced_at`, `updated_at` and a missing `created_at` agree to the letter.
  // `updated_at` is thus the time of copying, not of the server's last change.
  const now = serverNowIso()
  // `||` also replaces an empty text or a 0, so a `record_version` of 0 becomes 1. `??` replaces
  // null and undefined alone, so a `temperature_value` of 0 stays.
  return asServerCopy({
    client_uuid: facts.client_uuid,
    id: facts.id ?? null,
    server_id: readCount(facts.id),
    reference_data_version: APP_CONFIG.REFERENCE_DATA_VER,
    server_received_at: null,
    country_code: facts.country_code || '',
    province_code: facts.province_code || null,
    pheoc_code: facts.pheoc_code || null,
    district_code: facts.district_code || '',
    poe_code: facts.poe_code || user?.poe_code || '',
    primary_screening_id: facts.primary_uuid || facts.primary_screening_id || '',
    created_by_user_id: null,
    notification_type: 'SECONDARY_REFERRAL',
    status: facts.status || 'OPEN',
    priority: facts.priority || 'NORMAL',
    reason_code: facts.reason_code || 'PRIMARY_SYMPTOMS_DETECTED',
    reason_text: facts.reason_text || null,
    assigned_role_key: facts.assigned_role_key || 'POE_SECONDARY',
    assigned_user_id: facts.assigned_user_id ?? null,
    assigned_user_name: facts.assigned_user_name || null,
    public_ref: facts.public_ref || null,
    opened_at: facts.opened_at ?? null,
    closed_at: facts.closed_at ?? null,
    device_id: 'SERVER',
    app_version: null,
    platform: 'WEB',
    record_version: facts.record_version || 1,
    deleted_at: null,
    sync_status: 'SYNCED',
    synced_at: now,
    sync_attempt_count: 0,
    last_sync_error: null,
    created_at: facts.created_at || now,
    updated_at: now,
    gender: facts.gender || null,
    traveler_direction: facts.traveler_direction || null,
    temperature_value: facts.temperature_value ?? null,
    temperature_unit: facts.temperature_unit || null,
    traveler_full_name: facts.traveler_full_name || null,
    captured_at: facts.captured_at || null,
    screener_name: facts.screener_name || null,
    primary_uuid: facts.primary_uuid || null,
    is_voided_primary: Boolean(facts.is_voided_primary),
  })
}
