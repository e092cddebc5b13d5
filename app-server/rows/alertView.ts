/*
 * Joins an alert with its case, its post, the account that acknowledged it and the disease
 * catalogue into one flat record for display. `describeAlert` does the joining; `caseOfAlert` and
 * `suspectedDiseasesOf` accept or return a missing case, so an alert without one still gets its
 * fields, as null. Nothing here changes a stored row.
 */
import { createDiseaseCatalogue } from '@/engine/diseaseCatalogue'
import { parseTimestamp } from '@/records/time/timestamps'
import { findAccount } from '../accounts'
import { findById, type ServerState } from '../state'
import { HOUR_MS } from '../time'
import type { AlertRow } from './alerts'
import type { CaseRow } from './cases'

/**
 * Built once when the module loads and shared by all lookups.
 */
const catalogue = createDiseaseCatalogue()

/** The diseases that a case suspects, the most likely first and with their names. */
export function suspectedDiseasesOf(of: CaseRow | undefined) {
  // The list is copied because `sort` works in place and would otherwise reorder the stored case's
  // own diseases.
  const ranked = [...(of?.suspected_diseases ?? [])].sort((a, b) => a.rank_order - b.rank_order)
  return ranked.map(row => ({
    ...row,
    disease_name: catalogue.getDiseaseById(row.disease_code)?.name ?? null,
  }))
}

/**
 * The link is null for an alert raised from a follow-up, so callers must expect no case.
 */
export function caseOfAlert(state: ServerState, alert: AlertRow) {
  return findById(state, 'secondary_screenings', alert.secondary_screening_id)
}

/** An alert as lists and its case file show it: with its place, its traveller and its age. */
export function describeAlert(state: ServerState, alert: AlertRow, now = Date.now()) {
  const of = caseOfAlert(state, alert)
  const [top] = suspectedDiseasesOf(of)
  // `created_at` is read as server time, to be comparable with `now`. The age is shown to a tenth
  // of an hour and never below 0, so 90 minutes give 1.5. `overdue_24h` uses the unrounded age: an
  // open alert of 24.04 hours shows 24 and is already overdue.
  const hours = (now - parseTimestamp(alert.created_at, 'server')) / HOUR_MS
  const post = state.poeBundle.poes.find(({ poe_code }) => poe_code === alert.poe_code)
  // The order of the spreads matters: derived fields come after the alert's own, and those of
  // `describeReport` come last so that they replace the case's name and temperature.
  return {
    ...alert,
    poe_name: post?.poe_name ?? null,
    district_name: alert.district_code ?? null,
    province_name: alert.province_code ?? null,
    hours_since_creation: Math.max(Math.round(hours * 10) / 10, 0),
    overdue_24h: alert.status === 'OPEN' && hours > 24,
    acknowledged_by_name:
      findAccount(state.accounts, alert.acknowledged_by_user_id)?.full_name ?? null,
    secondary_case_client_uuid: of?.client_uuid ?? null,
    secondary_case: of ? summariseCase(of) : null,
    syndrome: of?.syndrome_classification ?? null,
    top_disease_code: top?.disease_code ?? null,
    top_disease_name: top?.disease_name ?? null,
    top_disease_confidence: top?.confidence ?? null,
    traveler_full_name: of?.traveler_full_name ?? null,
    traveler_label: of?.traveler_full_name ?? null,
    traveler_gender: of?.traveler_gender ?? null,
    traveler_age_years: of?.traveler_age_years ?? null,
    traveler_nationality_country_code: of?.traveler_nationality_country_code ?? null,
    temperature_value: of?.temperature_value ?? null,
    temperature_unit: of?.temperature_unit ?? null,
    ...(alert.reported && describeReport(alert.reported)),
  }
}

/**
 * Picks a few fields by name, so that the rest of the case, such as its child rows, stays out of
 * lists.
 */
function summariseCase(of: CaseRow) {
  const { client_uuid, case_status, final_disposition, disposition_details, risk_level } = of
  return { client_uuid, case_status, final_disposition, disposition_details, risk_level }
}

/** What a traveller told the follow-up is newer than their case, if they have one. */
function describeReport({ name, celsius }: NonNullable<AlertRow['reported']>) {
  // Value and unit are replaced together, even when `celsius` is null, so a reported value never
  // stands beside the case's unit.
  const temperature = { temperature_value: celsius, temperature_unit: 'C' } as const
  return { traveler_full_name: name, traveler_label: name, ...temperature }
}
