/*
 * Puts the figures of the charts into short English sentences. Each function handles the empty
 * case first and returns a sentence of its own for it, so the later text can rely on at least one
 * case or time. Optional remarks are passed to `sentences` as `false` when they do not apply.
 * Medians, rounding and spikes come from `caseMetrics`, so that text and charts follow the same
 * rules.
 */
import { formatCount, largestOf, percentOf, sumOf } from '@/records/numbers'
import { dayAndMonth } from '../../dayText'
import type { ReportPeriod } from '../../reportPeriod'
import {
  type CaseMetrics,
  DAY_MINUTES,
  type DailyRiskRow,
  decisionTimes,
  highOrCritical,
  isSpike,
  roundDuration,
} from './caseMetrics'
import type { ReportCase } from './reportCase'

// What each chart says, in a sentence or two. Like all sentences made of figures, they are English.

const countText = (n: number, one: string, many = `${one}s`) =>
  `${formatCount(n)} ${n === 1 ? one : many}`

const sentences = (...parts: (string | false)[]) => parts.filter(Boolean).join(' ')

export function narrateMetrics({ total, dispositioned, dispRate, notAssessed }: CaseMetrics) {
  if (total === 0) return 'No cases were opened in this period.'
  // Four cases with three decided give "75% of 4 cases reached a decision; 1 still waiting."
  const waiting = formatCount(total - dispositioned)
  return sentences(
    `${dispRate}% of ${countText(total, 'case')} reached a decision; ${waiting} still waiting.`,
    notAssessed > 0 && `${countText(notAssessed, 'case has', 'cases have')} no risk recorded.`,
  )
}

/** The periods that are shorter than the days of the chart. @english */
const SHORT_PERIODS = new Map<ReportPeriod, string>([
  ['today', 'today'],
  ['7d', 'in the last 7 days'],
])

/** The cases are those of the chosen period, whatever the days. */
export function narrateDailyRisk(days: readonly DailyRiskRow[], period: ReportPeriod) {
  // Undefined for the longer periods, whose sentences then name the number of days charted
  // instead.
  const span = SHORT_PERIODS.get(period)
  const most = largestOf(days, day => day.total)
  // `find` stops at the first match, so with rows in date order the earlier of two equally busy
  // days is named.
  const busiest = days.find(day => day.total === most)
  // `busiest` is missing when there are no rows at all; `most` is 0 when there are rows but no
  // cases.
  if (!busiest || most === 0) {
    return `No cases were opened ${span ?? `in the last ${days.length} days`}.`
  }
  const total = sumOf(days, day => day.total)
  const serious = formatCount(sumOf(days, highOrCritical))
  // The "3 or more" in the sentence below is plain text and must be kept equal to the limit behind
  // `isSpike`.
  const spikes = days.filter(isSpike).length
  return sentences(
    `${countText(total, 'case')} ${span ?? `in ${days.length} days`}, ${serious} high or critical.`,
    `Busiest day ${dayAndMonth(busiest.key)} with ${formatCount(most)}.`,
    spikes > 0 && `${countText(spikes, 'day')} had 3 or more high or critical cases.`,
  )
}

export function narrateDecisionTimes(cases: readonly ReportCase[]) {
  // Times of zero and unreadable times are left out, so the number of decided cases told here can
  // be lower than the number dispositioned.
  const { times, median } = decisionTimes(cases)
  if (median === undefined) return 'No case has a recorded decision time yet.'
  const decided = countText(times.length, 'decided case')
  // Exactly 1440 minutes is not late; it also falls in the 12-24h bucket.
  const late = formatCount(times.filter(minutes => minutes > DAY_MINUTES).length)
  return `Half of ${decided} took ${decisionTimeText(median)} or less; ${late} took more than 24 h.`
}

function decisionTimeText(minutes: number) {
  const { count, unit } = roundDuration(minutes)
  // The unit is chosen after rounding: 59.6 minutes become 60 and read "1 h", and 2880 read "2
  // days".
  return { m: `${count} min`, h: `${count} h`, d: countText(count, 'day') }[unit]
}

export function narrateRiskShare({ total, high, critical, notAssessed }: CaseMetrics) {
  if (total === 0) return 'No cases in this period.'
  const share = `${formatCount(high + critical)} of ${formatCount(total)}`
  return sentences(
    `${percentOf(high + critical, total)}% of cases are high or critical (${share}).`,
    notAssessed > 0 && `${formatCount(notAssessed)} not assessed.`,
  )
}
