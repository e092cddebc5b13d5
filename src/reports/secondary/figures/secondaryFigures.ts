/*
 * Turns a list of cases, and the suspected diseases stored beside them, into one object with the
 * numbers, table rows and sentences of a report. `secondaryFigures` hands the same metrics and
 * daily rows to the narratives that it returns for display, so text and tables rest on one count.
 * The moment of counting comes in as `now`.
 */
import type { SecondarySuspectedDisease } from '@/records/kinds/secondaryCase'
import { percentOf } from '@/records/numbers'
import { looseText, readCount } from '@/records/values'
import { dispositionLabel } from '@/screening/secondary/labels'
import { type BreakdownRow, breakdown, breakdownByPoe, MOST_ROWS } from '../../breakdown'
import type { ReportPeriod } from '../../reportPeriod'
import { caseFunnel, caseMetrics, dailyRiskHistogram, decisionBuckets } from './caseMetrics'
import {
  narrateDailyRisk,
  narrateDecisionTimes,
  narrateMetrics,
  narrateRiskShare,
} from './narratives'
import {
  isHighOrCritical,
  REPORT_RISK_KEYS,
  REPORT_RISK_LABELS,
  type ReportCase,
} from './reportCase'

const NO_OUTCOME = { code: 'NO_OUTCOME', label: 'Closed, no outcome recorded' }

export type SuspectedDisease = ReturnType<typeof toSuspectedDisease>

/**
 * A row from which no rank can be read counts as rank 1, and so as a top disease; a row of rank 2
 * does not.
 */
export function toSuspectedDisease(row: SecondarySuspectedDisease) {
  return {
    caseKey: looseText(row.secondary_screening_id),
    code: looseText(row.disease_code),
    isTop: (readCount(row.rank_order) ?? 1) <= 1,
  }
}

/**
 * All that the report shows of these cases, which are those of the period. Labels are English;
 * diseases go by their codes.
 */
export function secondaryFigures(
  cases: readonly ReportCase[],
  suspected: readonly SuspectedDisease[],
  period: ReportPeriod,
  now: number,
) {
  const metrics = caseMetrics(cases)
  const dailyRows = dailyRiskHistogram(cases, 14, now)
  // A case without a syndrome gets a code of its own, so that there is one entry for each case and
  // the entries add up to `cases.length`.
  const syndromes = cases.map(({ syndrome }) => syndrome || 'NO_SYNDROME')
  const diseases = topDiseases(cases, suspected)
  // Empty origins drop out, so the total given for `originRows` is the number of cases with a
  // known origin, not of all cases.
  const origins = cases.flatMap(({ origin }) => origin || [])
  return {
    metrics,
    notAssessedShare: percentOf(metrics.notAssessed, metrics.total),
    funnel: caseFunnel(cases),
    dailyRows,
    buckets: decisionBuckets(cases),
    riskRows: REPORT_RISK_KEYS.map(code => {
      // Each risk key gives a row, in the order of the keys, even when its count is 0.
      const count = cases.filter(({ risk }) => risk === code).length
      return { code, label: REPORT_RISK_LABELS[code], count, pct: percentOf(count, cases.length) }
    }),
    dispositionRows: dispositionRows(cases),
    syndromeRows: breakdown(syndromes, cases.length),
    diseaseRows: breakdown(diseases, diseases.length).slice(0, MOST_ROWS),
    originRows: breakdown(origins, origins.length).slice(0, MOST_ROWS),
    poeRows: breakdownByPoe(cases, isHighOrCritical),
    narratives: {
      funnel: narrateMetrics(metrics),
      daily: narrateDailyRisk(dailyRows, period),
      decisionTimes: narrateDecisionTimes(cases),
      risk: narrateRiskShare(metrics),
    },
  }
}

/**
 * Of 10 cases, 6 with a disposition, 3 decided without one and 1 undecided, the last row gets 3
 * and the undecided case appears nowhere. That row is added after the breakdown, so it stays at
 * the end however large its count.
 */
function dispositionRows(cases: readonly ReportCase[]): BreakdownRow[] {
  const groups = cases.flatMap(({ disposition }) => disposition || [])
  const rows = breakdown(groups, cases.length, dispositionLabel)
  const count = cases.filter(({ decided, disposition }) => decided && !disposition).length
  return count ? [...rows, { ...NO_OUTCOME, count, pct: percentOf(count, cases.length) }] : rows
}

/** The server's word counts only for a case of which the phone holds no suspected disease at all. */
function topDiseases(cases: readonly ReportCase[], suspected: readonly SuspectedDisease[]) {
  // `suspected` is not filtered with the cases, so rows of cases that were filtered out must be
  // dropped by key.
  const keys = new Set(cases.map(({ client_uuid }) => client_uuid))
  // Built from rows of any rank: a case with only lower-ranked rows adds no disease, and its
  // `top_disease` is not used either.
  const withRows = new Set(suspected.map(({ caseKey }) => caseKey))
  return [
    ...suspected.filter(({ caseKey, isTop }) => isTop && keys.has(caseKey)).map(({ code }) => code),
    ...cases.filter(one => !withRows.has(one.client_uuid)).map(one => one.top_disease),
  ].filter(Boolean)
}
