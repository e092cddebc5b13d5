/*
 * Holds the filter choices of the case report, applies them to the cases, and builds the route
 * from a tile to the case register. An empty string means "no filter" in the options, in the
 * defaults and in both functions.
 */
import { type ReportPeriod, reportPeriodStartMs } from '../reportPeriod'
import { REPORT_RISK_KEYS, REPORT_RISK_LABELS, type ReportCase } from './figures/reportCase'

export const STATUS_OPTIONS = [
  { value: '', label: 'All' },
  { value: 'OPEN', label: 'Open' },
  { value: 'IN_PROGRESS', label: 'In progress' },
  { value: 'DISPOSITIONED', label: 'Dispositioned' },
  { value: 'CLOSED', label: 'Closed' },
]

/**
 * Built from the keys that the report's risk rows use, so a choice and a row carry the same code
 * and label.
 */
export const RISK_OPTIONS = [
  { value: '', label: 'All' },
  ...REPORT_RISK_KEYS.map(value => ({ value, label: REPORT_RISK_LABELS[value] })),
]

/** An empty filter lets all pass. */
export interface SecondaryReportFilters {
  period: ReportPeriod
  poe: string
  case_status: string
  risk_level: string
}

/**
 * The state to which a reset returns and against which changed filters are counted. It is shared,
 * so users must copy it before changing a field.
 */
export const SECONDARY_REPORT_DEFAULTS: Readonly<SecondaryReportFilters> = {
  period: '30d',
  poe: '',
  case_status: '',
  risk_level: '',
}

export function filterCases(
  cases: readonly ReportCase[],
  { period, poe, case_status, risk_level }: SecondaryReportFilters,
  now: number,
) {
  // A start of 0 means that the period has no lower bound. There is no upper one in any case: a
  // case opened after `now` passes too.
  const start = reportPeriodStartMs(period, now)
  return cases.filter(
    one =>
      (start === 0 || one.openedAt >= start) &&
      (!poe || one.poe === poe) &&
      (!case_status || one.status === case_status) &&
      (!risk_level || one.risk === risk_level),
  )
}

/** The register files decided cases with the closed ones. */
const DRILL_PRESETS = {
  all: {},
  dispositioned: { status: 'CLOSED' },
  closed: { status: 'CLOSED' },
  high: { risk: 'HIGH' },
  critical: { risk: 'CRITICAL' },
}

export type DrillTile = keyof typeof DRILL_PRESETS

/** Where the case register shows the cases behind a tile. It cannot filter for "not assessed". */
export function caseRegisterAddress(tile: DrillTile, filters: SecondaryReportFilters) {
  const { period, case_status: status, risk_level: risk } = filters
  // Empty filters are left out of the query. The preset comes last and so wins: with the status
  // filter at OPEN, the tile `closed` still leads to CLOSED, while `all` keeps OPEN.
  const query = {
    from: 'report',
    period,
    ...(status && { status }),
    ...(risk && risk !== 'NONE' && { risk }),
    ...DRILL_PRESETS[tile],
  }
  return { path: '/primary-screening/records', query }
}
