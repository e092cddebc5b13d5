import { formatCount, largestOf, percentOf, sumOf } from '@/records/numbers'
import { FEVER_THRESHOLD_C } from '@/records/temperature'
import { addDays } from '@/records/time/calendar'
import { breakdown, breakdownByPoe, MOST_ROWS } from '../breakdown'
import { bucketBars, buildHourChart, describeTrend, hourLabel } from '../chartBars'
import type { PeriodRange } from '../periodRange'
import type { ScreeningRow } from './screeningRows'

export const DAILY_DAYS = 14
export const FEVER_TEXT = `${FEVER_THRESHOLD_C.toFixed(1)} °C`

const FUNNEL = [
  { figure: 'total', label: 'Total screened', colour: 'ink' },
  { figure: 'symptomatic', label: 'Symptomatic', colour: 'viz1' },
  { figure: 'fever', label: 'Febrile (≥ 38.0 °C)', colour: 'viz2' },
  { figure: 'referred', label: 'Referred to secondary', colour: 'bad' },
] as const

/** What the server can count for a whole period, where the phone knows only some of its rows. */
export type Totals = ReturnType<typeof countRows>

export type PrimaryFigures = ReturnType<typeof primaryFigures>

/**
 * All that the report shows. The range ends today; the server's `totals` win over the rows' own.
 * `cutDay` is the last day of which rows may be missing, if there is any; null before the server's first
 * list. Without its list now (`isListed`), what only rows tell may not be known: it is null or has no bar.
 */
export function primaryFigures(
  inScope: readonly ScreeningRow[],
  { from, to }: PeriodRange,
  totals: Totals | null,
  cutDay: string | null = '',
  isListed = true,
) {
  const inPeriod = inScope.filter(({ day }) => day >= from && day <= to)
  const own = countRows(inPeriod)
  const counts = totals ?? own
  const areEnough = cutDay !== null || own.total >= counts.total
  const isKnown = isListed || (areEnough && !denies(own, counts))
  // The totals of a period say nothing of the days before it.
  const firstCut = totals ? addDays(from, -1) : ''
  const unknownUntil = isKnown ? (cutDay ?? firstCut) : to
  const symptomatic = inPeriod.filter(row => row.symptomatic)
  const symptoms = symptomatic.flatMap(row => row.symptoms)
  // The lists of other screens leave the symptoms out.
  const areSymptomsKnown = isListed || symptoms.length > 0 || counts.symptomatic === 0
  return {
    ...counts,
    sympRate: percentOf(counts.symptomatic, counts.total),
    rowsInPeriod: isKnown ? inPeriod.length : null,
    funnel: FUNNEL.map(({ figure, label, colour }) => {
      return { label, colour, count: counts[figure], pct: percentOf(counts[figure], counts.total) }
    }),
    ...(isKnown ? byHour(inPeriod) : UNKNOWN_HOURS),
    ...byDay(inScope, to, unknownUntil),
    symptomRows:
      isKnown && areSymptomsKnown
        ? breakdown(symptoms, symptomatic.length).slice(0, MOST_ROWS)
        : null,
    poeRows: isKnown ? breakdownByPoe(inPeriod, row => row.symptomatic) : [],
  }
}

/** Whether rows know nobody of those whom the server counts. */
const denies = (own: Totals, counts: Totals) =>
  (['total', 'symptomatic', 'fever'] as const).some(figure => counts[figure] > 0 && !own[figure])

function countRows(rows: readonly ScreeningRow[]) {
  const counts = { symptomatic: 0, fever: 0, referred: 0, maleCount: 0, femaleCount: 0 }
  for (const row of rows) {
    const gender = row.gender.toUpperCase()
    if (row.symptomatic) counts.symptomatic += 1
    if (row.febrile) counts.fever += 1
    if (row.referred) counts.referred += 1
    if (gender === 'MALE') counts.maleCount += 1
    if (gender === 'FEMALE') counts.femaleCount += 1
  }
  return { ...counts, total: rows.length, asymptomatic: rows.length - counts.symptomatic }
}

/** One tally for each key, in their order; rows of other keys are left out. */
function tallies<Key>(
  keys: readonly Key[],
  rows: readonly ScreeningRow[],
  keyOf: (row: ScreeningRow) => unknown,
) {
  const all = keys.map(key => ({ key, total: 0, symptomatic: 0, fever: 0 }))
  const byKey = new Map<unknown, (typeof all)[number]>(all.map(tally => [tally.key, tally]))
  for (const row of rows) {
    const tally = byKey.get(keyOf(row))
    if (!tally) continue
    tally.total += 1
    if (row.symptomatic) tally.symptomatic += 1
    if (row.febrile) tally.fever += 1
  }
  return all
}

const UNKNOWN_HOURS = {
  peakHour: '—',
  peakHourCount: null,
  hourChart: { bars: [], caption: '', unknown: 12 },
  hourRows: [[null, null, null]],
  hourNote: '',
}

function byHour(rows: readonly ScreeningRow[]) {
  const hours = tallies([...Array(24).keys()], rows, row => row.hour)
  const busy = hours.filter(({ total }) => total > 0)
  const peakHourCount = largestOf(busy, ({ total }) => total)
  const peak = busy.find(({ total }) => total === peakHourCount)

  const hourChart = buildHourChart(hours.map(({ total }) => total))
  const block = hourChart.bars.findIndex(bar => bar.hi)
  const ill = sumOf(hours.slice(2 * block, 2 * block + 2), hour => hour.symptomatic)
  return {
    peakHour: peak ? hourLabel(peak.key) : '—',
    peakHourCount,
    hourChart,
    hourRows: busy.map(({ key, total, symptomatic }) => [hourLabel(key), total, symptomatic]),
    hourNote: block < 0 ? '' : `${ill ? formatCount(ill) : 'None'} of them had symptoms.`,
  }
}

/** A day of which rows may be missing is not counted: it has no figures and no bar. */
function byDay(rows: readonly ScreeningRow[], today: string, cutDay: string) {
  const keys = Array.from({ length: DAILY_DAYS }, (_, n) => addDays(today, n + 1 - DAILY_DAYS))
  const unknown = keys.filter(key => key <= cutDay)
  const known = tallies(keys.slice(unknown.length), rows, row => row.day)
  return {
    days: [...unknown.map(key => ({ key, total: null, fever: null })), ...known],
    unknownDays: unknown.length,
    dailyBars: bucketBars(known.map(({ key, total }) => ({ label: key, value: total }))),
    trendCaption: known.length ? describeTrend(known.map(day => ({ ...day, date: day.key }))) : '',
    feverSentence: known.length ? describeFevers(known.map(({ fever }) => fever)) : '',
  }
}

function describeFevers(byDay: readonly number[]) {
  const days = byDay.length
  const span =
    days === DAILY_DAYS ? 'the 14 days' : `the last ${days} ${days === 1 ? 'day' : 'days'}`
  const withFever = `with fever (${FEVER_TEXT} or more) in ${span}`
  const fevers = sumOf(byDay, count => count)
  if (fevers === 0) return `No traveller ${withFever}.`
  const lately = formatCount(sumOf(byDay.slice(-7), count => count))
  const ofThem = days > 7 ? `, ${lately} of them in the last 7` : ''
  return `${formatCount(fevers)} travellers ${withFever}${ofThem}.`
}
