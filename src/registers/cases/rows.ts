/*
 * Flattens loosely typed case records, whether stored on the phone or told by the server, into
 * register rows, then orders and counts those rows. The conversion works out the day, the search
 * text and the stage once, so sorting, searching and counting need not go back to the raw record.
 * Ordering and counting take finished rows and rely on the defaults set during conversion. The
 * detail sheet starts from the same row and adds the rest of the case to it.
 */
import { isRecord } from '@/records/guards'
import type { SecondaryCase } from '@/records/kinds/secondaryCase'
import { textOrNull } from '@/records/rowReader'
import { caseStage } from '@/records/serverCase'
import { parseTimestamp } from '@/records/time/timestamps'
import { localDateKey } from '@/records/time/timeText'
import { looseText, readCount } from '@/records/values'
import { dedupeSecondaryCases } from '@/screening/secondary/dedupeSecondaryCases'
import { isUnsent, serverIdOf, syncFieldsOf } from '../rowSync'

/**
 * Its case fields are optional and of unknown type, so a value has to pass through a reader such
 * as `textOrNull` or `readCount` before the row can rely on it.
 */
interface Case extends Partial<Record<keyof SecondaryCase | 'alert', unknown>> {
  /** The search by which the server has found it, perhaps in a field that its lists leave out. */
  found_by?: string
}

/**
 * Derived from what `toRegisterRow` returns: a field added or retyped there changes this type at
 * once.
 */
export type SecondaryRegisterRow = ReturnType<typeof toRegisterRow>

/**
 * The lowest rank is listed first. The keys are typed as unknown so that a null risk level can be
 * looked up too.
 */
const RISK_RANKS = new Map<unknown, number>([
  ['CRITICAL', 0],
  ['HIGH', 1],
  ['MEDIUM', 2],
  ['LOW', 3],
])
/**
 * Above the ranks in the map, so a missing or unfamiliar risk level comes last within its day.
 */
const NO_RISK_RANK = 9

const SEARCHED_FIELDS = [
  'traveler_full_name',
  'travel_document_number',
  'opener_name',
  'syndrome_classification',
  'final_disposition',
  'risk_level',
  'poe_code',
  'case_status',
  'client_uuid',
  'traveler_nationality_country_code',
  'found_by',
] as const

/**
 * Gives null for anything but a record; the search text then gets an empty entry in its place.
 */
function readTopDisease(top: unknown) {
  if (!isRecord(top)) return null
  return { disease_code: looseText(top.disease_code), confidence: readCount(top.confidence) }
}

/** What the list needs of a case. */
export function toRegisterRow(record: Case, _fromCache = true) {
  // A case without an opening time takes its creation time, and `time`, `day` and the row's
  // `opened_at` then agree on it.
  const opened_at = textOrNull(record.opened_at) ?? textOrNull(record.created_at)
  const time = parseTimestamp(opened_at)
  const top_disease = readTopDisease(record.top_disease)
  // The line breaks in `searchText` keep a term from matching across two neighbouring fields, and
  // its lower case means that a term must be lowered as well. A version that is missing or 0
  // becomes 1. The sync fields are spread after the named ones, so they win where a name occurs
  // twice.
  return {
    id: serverIdOf(record),
    client_uuid: looseText(record.client_uuid),
    /** Of `opened_at`, its day on the phone's calendar, and what a search looks in: worked out once. */
    time,
    day: localDateKey(time),
    searchText: [...SEARCHED_FIELDS.map(field => record[field]), top_disease?.disease_code]
      .join('\n')
      .toLowerCase(),
    case_status: textOrNull(record.case_status) ?? 'OPEN',
    stage: caseStage(record),
    /** A case without a status is listed as open, and counted under none. */
    hasStatus: Boolean(record.case_status),
    risk_level: textOrNull(record.risk_level),
    syndrome_classification: textOrNull(record.syndrome_classification),
    final_disposition: textOrNull(record.final_disposition),
    disposition_details: textOrNull(record.disposition_details),
    triage_category: textOrNull(record.triage_category),
    followup_required: Boolean(record.followup_required),
    emergency_signs_present: Boolean(record.emergency_signs_present),
    traveler_full_name: textOrNull(record.traveler_full_name),
    traveler_gender: textOrNull(record.traveler_gender),
    traveler_nationality_country_code: textOrNull(record.traveler_nationality_country_code),
    traveler_age_years: readCount(record.traveler_age_years),
    temperature_value: readCount(record.temperature_value),
    temperature_unit: textOrNull(record.temperature_unit),
    poe_code: textOrNull(record.poe_code),
    district_code: textOrNull(record.district_code),
    opened_at,
    dispositioned_at: textOrNull(record.dispositioned_at),
    closed_at: textOrNull(record.closed_at),
    opener_name: textOrNull(record.opener_name),
    notification_status: textOrNull(record.notification_status),
    notification_id: textOrNull(record.notification_id),
    primary_screening_id: textOrNull(record.primary_screening_id),
    top_disease,
    alert: isRecord(record.alert) ? record.alert : null,
    record_version: readCount(record.record_version) || 1,
    server_received_at: textOrNull(record.server_received_at),
    updated_at: textOrNull(record.updated_at),
    ...syncFieldsOf(record),
    _fromCache,
  }
}

/** The latest day first; within a day the highest risk, and then the newest. */
function compareCaseRows(a: SecondaryRegisterRow, b: SecondaryRegisterRow) {
  const rank = (row: SecondaryRegisterRow) => RISK_RANKS.get(row.risk_level) ?? NO_RISK_RANK
  // Day keys are compared with `<`, so they must sort in calendar order.
  if (a.day !== b.day) return a.day < b.day ? 1 : -1
  // Equal ranks give 0, which lets the time decide: a HIGH case of 08:00 stands above a MEDIUM one
  // of 17:00, but below a HIGH one of 09:00.
  return rank(a) - rank(b) || b.time - a.time
}

export const inRegisterOrder = (rows: readonly SecondaryRegisterRow[]) =>
  dedupeSecondaryCases(rows).sort(compareCaseRows)

/**
 * Counts the rows as given, without removing duplicates. The statuses may add up to less than the
 * total: an OPEN case, a CLOSED one and one without a status give a total of 3, but 1 open and 1
 * closed.
 */
export function countCases(rows: readonly SecondaryRegisterRow[]) {
  const byStatus = new Map<string, number>()
  for (const { case_status, hasStatus } of rows) {
    if (hasStatus) byStatus.set(case_status, (byStatus.get(case_status) ?? 0) + 1)
  }
  return {
    total: rows.length,
    critical: rows.filter(row => row.risk_level === 'CRITICAL').length,
    high: rows.filter(row => row.risk_level === 'HIGH').length,
    unsent: rows.filter(isUnsent).length,
    byStatus,
  }
}
