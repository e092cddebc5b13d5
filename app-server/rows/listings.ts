/*
 * Builds the answers that the server gives about screenings and cases, joining each row to its
 * referral, case, alerts and officer. One call to `listings` indexes the tables by the screening's
 * uuid and returns four functions that share those indexes. Two of them give summaries for lists;
 * the other two give the whole row, with the summary laid over it and the related rows nested
 * inside. The indexes are built at the call, so rows inserted later are not in them, and a fresh
 * call is needed after a change.
 */
import { celsiusOf } from '@/records/temperature'
import { findAccount } from '../accounts'
import { placeCodes } from '../place'
import { type Row, rowsOf, type ServerState } from '../state'
import type { CaseRow } from './cases'
import { isVoided, type ScreeningRow } from './screenings'

/**
 * Shared by both summaries; a field added here appears in lists of screenings and of cases alike.
 */
const STAMPS = [
  'id',
  'client_uuid',
  'record_version',
  'reference_data_version',
  'device_id',
  'platform',
  'app_version',
  'server_received_at',
  'created_at',
  'updated_at',
] as const

const SCREENING_SUMMARY = [
  ...STAMPS,
  'captured_by_user_id',
  'captured_at',
  'captured_timezone',
  'gender',
  'traveler_full_name',
  'traveler_direction',
  'traveler_origin_country_code',
  'email',
  'phone_number',
  'destination_address_text',
  'temperature_value',
  'temperature_unit',
  'symptoms_present',
  'quick_symptoms_json',
  'void_reason',
] as const

const CASE_SUMMARY = [
  ...STAMPS,
  'primary_screening_id',
  'notification_id',
  'opened_by_user_id',
  'opened_at',
  'opened_timezone',
  'case_status',
  'traveler_full_name',
  'traveler_gender',
  'traveler_age_years',
  'traveler_nationality_country_code',
  'journey_start_country_code',
  'temperature_value',
  'temperature_unit',
  'triage_category',
  'emergency_signs_present',
  'risk_level',
  'syndrome_classification',
  'final_disposition',
  'disposition_details',
  'officer_notes',
  'followup_required',
  'followup_assigned_level',
  'dispositioned_at',
  'closed_at',
] as const

/**
 * The signature that callers see, which ties the field names to the row's type. The one below does
 * the work on plain strings.
 */
function pick<R extends Row, Field extends keyof R>(
  row: R,
  fields: readonly Field[],
): Pick<R, Field>
/**
 * A missing field comes out as null, so that its key survives in JSON, where undefined would be
 * dropped.
 */
function pick(row: Row, fields: readonly string[]) {
  return Object.fromEntries(fields.map(field => [field, row[field] ?? null]))
}

/** What lists tell of screenings and cases: a summary of each, with that of the rows around it. */
export function listings(state: ServerState) {
  // If two rows name the same screening, the later one in the table wins.
  const byScreening = <R extends Row>(rows: R[]) =>
    new Map(rows.map(row => [row.primary_screening_id, row]))
  const referrals = byScreening(rowsOf(state, 'notifications'))
  const cases = byScreening(rowsOf(state, 'secondary_screenings'))
  const screenings = new Map<unknown, ScreeningRow>(
    rowsOf(state, 'primary_screenings').map(row => [row.client_uuid, row]),
  )

  // Alerts point to a case by its server id, unlike referrals and cases, which point to a
  // screening by its uuid. Without a case there are no alerts.
  const alertsOf = (held?: CaseRow) =>
    held ? rowsOf(state, 'alerts').filter(alert => alert.secondary_screening_id === held.id) : []

  function ofScreening(row: ScreeningRow) {
    const officer = findAccount(state.accounts, row.captured_by_user_id)
    const referral = referrals.get(row.client_uuid)
    const held = cases.get(row.client_uuid)
    // The computed fields follow the picked ones and so replace them: a screening without a
    // `record_status` is listed as "COMPLETED".
    return {
      ...pick(row, SCREENING_SUMMARY),
      ...placeCodes(row),
      sync_status: 'SYNCED',
      temperature_c: celsiusOf(row),
      record_status: row.record_status ?? 'COMPLETED',
      referral_created: referral ? 1 : 0,
      can_void: !isVoided(row),
      screener_name: officer?.full_name ?? null,
      screener_role: officer?.role_key ?? null,
      screener_username: officer?.username ?? null,
      screener_phone: officer?.phone ?? null,
      notification_id: referral?.id ?? null,
      notification_uuid: referral?.client_uuid ?? null,
      notification_status: referral?.status ?? null,
      notification_priority: referral?.priority ?? null,
      secondary_case_id: held?.id ?? null,
      secondary_case_status: held?.case_status ?? null,
      secondary_risk_level: held?.risk_level ?? null,
      secondary_syndrome: held?.syndrome_classification ?? null,
      secondary_disposition: held?.final_disposition ?? null,
    }
  }

  function ofCase(row: CaseRow) {
    const officer = findAccount(state.accounts, row.opened_by_user_id)
    const referral = referrals.get(row.primary_screening_id)
    // The lowest `rank_order` is the top suspicion: with ranks 2, 1, 3 it is the second entry.
    // `toSorted` works on a copy, so the row keeps its own order. An empty list leaves `top`
    // undefined.
    const [top] = (row.suspected_diseases ?? []).toSorted((a, b) => a.rank_order - b.rank_order)
    return {
      ...pick(row, CASE_SUMMARY),
      ...placeCodes(row),
      sync_status: 'SYNCED',
      opener_name: officer?.full_name ?? null,
      opener_role: officer?.role_key ?? null,
      opener_username: officer?.username ?? null,
      notification_status: referral?.status ?? null,
      notification_priority: referral?.priority ?? null,
      primary_temp_value: screenings.get(row.primary_screening_id)?.temperature_value ?? null,
      top_disease: top ? { disease_code: top.disease_code, confidence: top.confidence } : null,
      actions_done_count: row.actions?.filter(action => action.is_done).length ?? 0,
    }
  }

  function wholeScreening(row: ScreeningRow) {
    const held = cases.get(row.client_uuid)
    const alerts = alertsOf(held)
    // The raw row comes first, so that the summary's nulls and computed values replace what it
    // holds.
    return {
      ...row,
      ...ofScreening(row),
      notification: referrals.get(row.client_uuid) ?? null,
      secondary_case: held ? ofCase(held) : null,
      alert: alerts.at(-1) ?? null,
      alerts,
    }
  }

  function wholeCase(row: CaseRow) {
    const screening = screenings.get(row.primary_screening_id)
    const alerts = alertsOf(row)
    // A phone sends its rows without keys; they are numbered within their case.
    const numbered = (rows: object[] = []) =>
      rows.map((child, index) => ({ id: row.id * 1000 + index, ...child }))
    // The screening is nested as a summary, just as `wholeScreening` nests its case. Nesting the
    // whole of each in the other would never end.
    return {
      ...row,
      ...ofCase(row),
      symptoms: numbered(row.symptoms),
      exposures: numbered(row.exposures),
      actions: numbered(row.actions),
      samples: numbered(row.samples),
      travel_countries: numbered(row.travel_countries),
      suspected_diseases: numbered(row.suspected_diseases),
      notification: referrals.get(row.primary_screening_id) ?? null,
      primary_screening: screening ? ofScreening(screening) : null,
      alert: alerts.at(-1) ?? null,
      alerts,
    }
  }

  return { ofScreening, ofCase, wholeScreening, wholeCase }
}
