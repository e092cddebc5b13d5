/*
 * Turns a screening into the record of its referral and leaves the storing to the caller.
 * `buildReferral` works out the priority once and uses it both as a field and in the text from
 * `reasonText`, so the two agree. The codes of the office come from the session, the details of
 * traveller and device from the screening.
 */
import type { AuthSession } from '@/records/access/session'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import { newClientUuid } from '@/records/recordEnvelope'
import { oneDecimal } from '@/records/temperature'
import { referralPriority } from '../form/referralPriority'

/** Stays in English, as everything that is stored. */
function reasonText(screening: PrimaryScreeningRecord, priority: string, officer: string) {
  // Only null counts as not measured. The value is rounded for the text alone, so 38.45 reads as
  // 38.5°C.
  const { temperature_value: temperature } = screening
  return [
    'Symptoms present.',
    `Direction: ${screening.traveler_direction}.`,
    `Sex: ${screening.gender}.`,
    `Temp: ${temperature === null ? 'Not measured' : `${oneDecimal(temperature)}°C`}.`,
    `Priority: ${priority}.`,
    `Traveler: ${screening.traveler_full_name ?? '—'}.`,
    `POE: ${screening.poe_code}.`,
    `Officer: ${officer}.`,
  ].join(' ')
}

/** Puts the traveller of a screening in the queue of secondary screening. */
export function buildReferral(
  screening: PrimaryScreeningRecord,
  user: AuthSession,
): ReferralNotification {
  // Goes by the unrounded temperature: 38.45 gives HIGH, although the text shows the 38.5°C that
  // would be CRITICAL.
  const priority = referralPriority(true, screening.temperature_value)
  // An empty full name gives way to the username. With neither, `screener_name` is null and the
  // text says "Officer".
  const officer = user.full_name || user.username || null
  // Both fields for the screening hold the same uuid, and the times are those of its capture, not
  // of this call.
  return {
    client_uuid: newClientUuid(),
    reference_data_version: screening.reference_data_version,
    country_code: user.country_code || null,
    province_code: user.province_code || null,
    pheoc_code: user.pheoc_code || null,
    district_code: user.district_code || null,
    poe_code: user.poe_code || null,
    primary_screening_id: screening.client_uuid,
    primary_uuid: screening.client_uuid,
    created_by_user_id: user.id,
    notification_type: 'SECONDARY_REFERRAL',
    status: 'OPEN',
    priority,
    reason_code: 'PRIMARY_SYMPTOMS_DETECTED',
    reason_text: reasonText(screening, priority, officer ?? 'Officer'),
    assigned_role_key: 'POE_SECONDARY',
    assigned_user_id: null,
    opened_at: null,
    closed_at: null,
    device_id: screening.device_id,
    app_version: screening.app_version,
    platform: screening.platform,
    record_version: 1,
    sync_status: 'UNSYNCED',
    synced_at: null,
    sync_attempt_count: 0,
    last_sync_error: null,
    created_at: screening.captured_at,
    updated_at: screening.captured_at,
    gender: screening.gender,
    traveler_full_name: screening.traveler_full_name,
    traveler_direction: screening.traveler_direction,
    temperature_value: screening.temperature_value,
    temperature_unit: screening.temperature_unit,
    captured_at: screening.captured_at,
    screener_name: officer,
  }
}
