/*
 * Offers the choices of the report's filters and narrows the screenings to them, with all
 * conditions applying at once. The empty value that heads each list is also the default, and
 * `rowsInScope` takes it as no condition.
 */
import type { ReportPeriod } from '../reportPeriod'
import type { ScreeningRow } from './screeningRows'

export const DIRECTION_OPTIONS = [
  { value: '', label: 'All' },
  { value: 'ENTRY', label: 'Arrival' },
  { value: 'EXIT', label: 'Departure' },
  { value: 'TRANSIT', label: 'Transit' },
]

/**
 * The values have to be text: `'0'` is truthy, so the condition runs, and `'0' === '1'` gives
 * false, which keeps the rows without symptoms. A number 0 would let all pass.
 */
export const SYMPTOM_OPTIONS = [
  { value: '', label: 'All' },
  { value: '1', label: 'Symptomatic' },
  { value: '0', label: 'Asymptomatic' },
]

export const GENDER_OPTIONS = [
  { value: '', label: 'All' },
  { value: 'MALE', label: 'Male' },
  { value: 'FEMALE', label: 'Female' },
]

/** An empty filter lets all pass. */
export interface PrimaryReportFilters {
  period: ReportPeriod
  poe: string
  direction: string
  symptoms: string
  gender: string
}

export const PRIMARY_REPORT_DEFAULTS: Readonly<PrimaryReportFilters> = {
  period: '30d',
  poe: '',
  direction: '',
  symptoms: '',
  gender: '',
}

/** Every filter but the period, which the last 14 days do not follow. */
export function rowsInScope(
  rows: readonly ScreeningRow[],
  { poe, direction, symptoms, gender }: PrimaryReportFilters,
) {
  return rows.filter(
    row =>
      row.counted &&
      (!poe || row.poe === poe) &&
      (!direction || row.direction === direction) &&
      (!symptoms || row.symptomatic === (symptoms === '1')) &&
      (!gender || row.gender === gender),
  )
}
