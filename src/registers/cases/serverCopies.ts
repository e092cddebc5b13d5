import type { AuthSession } from '@/records/access/session'
import { APP_CONFIG } from '@/records/appConfig'
import { isSent, storeServerRows } from '@/records/database/serverCopies'
import { STORES } from '@/records/database/stores'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { asListCopy, fullCopyVersion, isFurtherOn, withOfficersCodes } from '@/records/serverCase'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { fieldsOrNull, filledFields, type ListedRow, versionOf } from '../listedRows'

/** What a newer listed case replaces in the stored one, also by nothing. */
const DECISION_FIELDS = [
  'risk_level',
  'syndrome_classification',
  'final_disposition',
  'followup_assigned_level',
]

/** What it replaces where it has a value. */
const LISTED_FIELDS = [
  'case_status',
  'server_received_at',
  'triage_category',
  'officer_notes',
  'disposition_details',
  'opened_at',
  'opened_timezone',
  'dispositioned_at',
  'closed_at',
  'opener_name',
  'opener_role',
  'opener_username',
  'opener_phone',
  'opener_email',
  'reference_data_version',
  'app_version',
  'notification_status',
  'notification_priority',
  'notification_reason_code',
  'notification_reason_text',
  'notification_opened_at',
  'notification_closed_at',
  'notification_assigned_role',
  'top_disease',
  'actions_done_count',
  'primary_temp_value',
  'primary_symptoms_present',
  'primary_referral_created',
  'primary_captured_timezone',
  'primary_poe_code',
  'primary_sync_status',
]

/** What a list only tells of a new case. */
const FIRST_FIELDS = [
  'client_uuid',
  'province_code',
  'pheoc_code',
  'district_code',
  'poe_code',
  'primary_screening_id',
  'notification_id',
  'opened_by_user_id',
  'traveler_full_name',
  'traveler_gender',
  'traveler_nationality_country_code',
  'traveler_age_years',
  'temperature_value',
  'temperature_unit',
]

function decided(row: ListedRow) {
  return {
    ...fieldsOrNull(row, DECISION_FIELDS),
    id: row.id,
    server_id: row.id,
    followup_required: row.followup_required ? 1 : 0,
    record_version: versionOf(row),
    updated_at: row.updated_at || sqlTimestampNow(),
  }
}

function inserted(row: ListedRow, user: AuthSession) {
  const now = sqlTimestampNow()
  return asListCopy({
    ...fieldsOrNull(row, [...FIRST_FIELDS, ...LISTED_FIELDS]),
    ...decided(row),
    reference_data_version: row.reference_data_version || APP_CONFIG.REFERENCE_DATA_VER,
    country_code: row.country_code || user.country_code || null,
    case_status: row.case_status || 'OPEN',
    emergency_signs_present: row.emergency_signs_present ? 1 : 0,
    actions_done_count: row.actions_done_count || 0,
    synced_at: now,
    sync_attempt_count: row.sync_attempt_count || 0,
    last_sync_error: null,
    device_id: row.device_id || 'SERVER',
    platform: row.platform || 'WEB',
    created_at: row.created_at || now,
  })
}

function updated(stored: SecondaryCase, row: ListedRow) {
  const isNews = isFurtherOn(row, stored) || versionOf(row) > (stored.record_version ?? 0)
  if (!isSent(stored) || !isNews) return null
  return {
    ...stored,
    ...filledFields(row, LISTED_FIELDS),
    ...decided(withOfficersCodes(stored, row)),
    // The other fields and the child rows are still those of the earlier version.
    full_copy_version: fullCopyVersion(stored),
  }
}

/**
 * Keeps the rows of a list: new ones as partial copies, known ones where the server's is further on
 * or newer. An unsent case stays as it is.
 */
export function writeServerItemsToIdb(items: ListedRow[], user: AuthSession) {
  return storeServerRows(STORES.SECONDARY_SCREENINGS, items, (stored, row) =>
    stored ? updated(stored, row) : inserted(row, user),
  )
}
