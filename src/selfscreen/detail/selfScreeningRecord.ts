/*
 * Reads the server's loose data into a typed record, field by field, and converts between that
 * record and the short summary kept for the list. `partialRecord` makes a record out of a summary
 * until the full one comes, and `summaryOf` goes the other way once it has. The two must rename
 * the same fields, such as `name` and `full_name`.
 */
import { flag, list, number, optional, row, text, texts, words } from '@/records/rowReader'
import { upperCode } from '@/records/values'
import { readSummary, type SelfScreeningSummary } from '../selfScreeningSummary'
import { flagReasonPhrases } from './flagReasons'

const readCompanion = row({
  ...texts('full_name', 'relationship', 'seat_number'),
  age_years: number,
})
const readDisease = row({ name: text, confidence: number })
/**
 * Anything but an array counts as an empty list, and null entries are dropped before the row
 * readers see them.
 */
const withoutEmpty = (value: unknown) => (Array.isArray(value) ? value.filter(Boolean) : [])

export const readRecord = row({
  ...texts('full_name', 'sex', 'date_of_birth', 'nationality', 'document'),
  ...texts('phone', 'email', 'home_address', 'in_country_address'),
  ...texts('emergency_contact', 'emergency_phone'),
  ...texts('poe_name', 'poe_code', 'district_name', 'province_name'),
  ...texts('arrival', 'from_country', 'conveyance', 'seat_number'),
  ...texts('temperature', 'onset', 'risk_band', 'suspected', 'pass_status'),
  ...texts('created_at', 'used_at', 'used_by_name', 'linked_primary_screening_id'),
  ...texts('consent_accepted_at', 'consent_notice_version'),
  ...texts('engine_version', 'app_version', 'locale'),
  age_years: number,
  suspected_confidence: number,
  is_flagged: flag,
  travelling_alone: flag,
  feels_unwell: flag,
  flag_reasons: flagReasonPhrases,
  reason_labels: words,
  visited: words,
  symptoms: words,
  exposures: words,
  companions: value => list(readCompanion)(withoutEmpty(value)),
  suspected_diseases: value => list(readDisease)(withoutEmpty(value)),
  alert: optional(
    row({ status: upperCode, ...texts('acknowledged_at', 'closed_at', 'close_note') }),
  ),
})

/** `partial` when it was made from the list's summary. */
export type SelfScreeningRecord = ReturnType<typeof readRecord> & { partial?: boolean }

export function partialRecord(summary: SelfScreeningSummary): SelfScreeningRecord {
  // The renamed fields follow the spread so that they win over it. An alert known only to exist is
  // given OPEN, without times or note.
  const record = readRecord({
    ...summary,
    full_name: summary.name,
    suspected: summary.suspected_name,
    arrival: summary.expected_arrival_date,
    alert: summary.has_alert ? { status: 'OPEN' } : null,
  })
  return { ...record, partial: true }
}

/**
 * An acknowledged alert still counts as open; only CLOSED ends it, and `summaryOf` then reports no
 * alert.
 */
export const hasOpenAlert = ({ alert }: SelfScreeningRecord) =>
  alert !== null && alert.status !== 'CLOSED'

export function summaryOf(public_ref: string, record: SelfScreeningRecord) {
  return readSummary({
    ...record,
    public_ref,
    name: record.full_name,
    expected_arrival_date: record.arrival,
    suspected_name: record.suspected,
    has_alert: hasOpenAlert(record),
  })
}
