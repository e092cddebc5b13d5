/*
 * Builds the rows of the detail sheets that open from the dashboard, each from the loaded datasets
 * and, for the summary, the counts held on the phone. A table ties each sheet's key to its title
 * and row builder. The builders go through a few small helpers that format numbers, choose tones
 * and put "--" for what is unknown. A sheet whose data did not load gets an empty list.
 */
import { formatCount, withSign } from '@/records/numbers'
import { oneDecimal } from '@/records/temperature'
import { t } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { isRateHigh } from '../figures/chartValues'
import type { LoadedDatasets, PhoneCounts } from '../figures/datasets'
import { changeTone, whileAny } from './tones'

/**
 * The builders are declared further down and can be named here because function declarations are
 * hoisted. As const arrow functions they would throw when this table is set up.
 */
export const DETAIL_SHEETS = {
  summary: { title: 'Full summary', rows: fullSummaryRows },
  referrals: { title: 'Referral queue', rows: referralQueueRows },
  temperature: { title: 'Temperature', rows: temperatureRows },
  secondary: { title: 'Secondary cases', rows: secondaryCaseRows },
}

/**
 * Derived from the table, so a new sheet's key becomes part of the type by itself.
 */
export type DetailSheet = keyof typeof DETAIL_SHEETS

const UNKNOWN = '--'
/**
 * The PDF's referral section declares the same limit for itself, so a change here does not reach
 * it.
 */
const LONGEST_WAIT_MINUTES = 30
const HIGH_FEVER_C = 38.5

/**
 * The default makes an undefined value 0, but null is not covered by it. Numbers go through
 * formatCount; text such as "12%" is shown as given.
 */
function row(label: string, value: string | number = 0, tone?: Tone): DetailRow {
  return { label, value: typeof value === 'number' ? formatCount(value) : value, tone }
}

/**
 * An undefined count prints as 0, through the default in row. Where it means "not loaded", use
 * watchedIfKnown.
 */
const watched = (label: string, count: number | undefined, tone: Tone) =>
  row(label, count, whileAny(count, tone))

/** A dataset that did not load has no count at all. */
const watchedIfKnown = (label: string, count: number | undefined, tone: Tone) =>
  count === undefined ? row(label, UNKNOWN) : watched(label, count, tone)

/**
 * Only null is unknown here: 0 gives "0 min". Callers for whom 0 means no value turn it into null
 * first.
 */
const withUnit = (value: number | string | null, unit: string) =>
  value === null ? UNKNOWN : `${value}${unit}`

function fullSummaryRows({ sum, todaySum }: LoadedDatasets, phone: PhoneCounts) {
  const { all_time: ever, today } = sum
  const average = todaySum?.avg_temp_c
  // Today's figures prefer todaySum and fall back to the summary's own. Because of ??, a 0 in
  // todaySum wins over a 10 in the summary. The fever counts have no such fallback and show "--"
  // instead. An average of 0 or a missing one also shows "--". The last two rows come from the
  // phone, not from the server's datasets.
  return [
    row(t('Total Screened (All Time)'), ever.total ?? 0),
    row(t('Completed'), ever.completed),
    row(t('Voided'), ever.voided, 'neutral'),
    row(t('Symptomatic'), ever.symptomatic, 'danger'),
    row(t('Asymptomatic'), ever.asymptomatic, 'success'),
    row(
      t('Symptomatic rate'),
      `${ever.symptomatic_rate}%`,
      isRateHigh(ever.symptomatic_rate) ? 'danger' : undefined,
    ),
    row(t('Referrals created'), ever.referrals),
    row(t('Male'), ever.male),
    row(t('Female'), ever.female),
    row(t('Today total'), todaySum?.total ?? today.total),
    row(t('Today symptomatic'), todaySum?.symptomatic ?? today.symptomatic, 'danger'),
    row(t('Today rate'), `${todaySum?.symptomatic_rate ?? today.symptomatic_rate}%`),
    row(t('Today referrals'), todaySum?.referrals ?? today.referrals),
    watchedIfKnown(t('Fever Today (≥38.0°C)'), todaySum?.fever_count, 'warning'),
    watchedIfKnown(t('High Fever Today (≥39.5°C)'), todaySum?.high_fever_count, 'danger'),
    row(t('Avg temp today'), withUnit(average ? oneDecimal(average) : null, '°C')),
    row(t('vs Yesterday'), withSign(today.vs_yesterday), changeTone(today.vs_yesterday)),
    row(t('This week'), sum.this_week.total),
    row(t('This month'), sum.this_month.total),
    watched(t('Not Uploaded (on this phone)'), phone.unsent, 'warning'),
    watched(t('Refused by the server (on this phone)'), phone.failed, 'danger'),
  ]
}

function referralQueueRows({ sum: { referral_queue: queue } }: LoadedDatasets) {
  const oldest = queue.oldest_open_minutes
  // An oldest wait of 0 means there is none to report and shows "--". 30 minutes is still plain,
  // while 95 shows "95 min" in the danger tone. Open referrals turn from success to warning at the
  // first one.
  return [
    row(t('Open'), queue.open, queue.open ? 'warning' : 'success'),
    row(t('In progress'), queue.in_progress),
    row(t('Closed'), queue.closed_total, 'success'),
    watched(t('Critical open'), queue.critical_open, 'danger'),
    watched(t('High open'), queue.high_open, 'warning'),
    row(
      t('Oldest open'),
      withUnit(oldest || null, ' min'),
      oldest > LONGEST_WAIT_MINUTES ? 'danger' : undefined,
    ),
    queue.queue_critical
      ? row(t('Queue Critical?'), t('YES — EXCEEDS SLA'), 'danger')
      : row(t('Queue Critical?'), t('No'), 'success'),
  ]
}

function secondaryCaseRows({ fun }: LoadedDatasets) {
  const cases = fun?.secondary_cases
  // Covers both a fun dataset that did not load and one that came without cases.
  if (!cases) return []
  return [
    row(t('Total'), cases.total),
    watched(t('Open'), cases.open, 'warning'),
    row(t('In progress'), cases.in_progress),
    row(t('Dispositioned'), cases.dispositioned),
    row(t('Closed'), cases.closed, 'success'),
    watched(t('Critical risk'), cases.risk_critical, 'danger'),
    watched(t('High risk'), cases.risk_high, 'warning'),
    row(t('Released'), cases.released),
    watched(t('Quarantined'), cases.quarantined, 'warning'),
    watched(t('Isolated'), cases.isolated, 'danger'),
    row(t('Referred to Facility'), cases.referred),
    row(t('Avg duration'), withUnit(cases.avg_case_duration_minutes, ' min')),
  ]
}

function temperatureRows({ epi }: LoadedDatasets) {
  if (!epi?.temperature) return []
  const { count_with_temp, avg_c, min_c, max_c, bands } = epi.temperature
  // The average is rounded to one decimal, while the lowest and highest are shown as delivered. A
  // highest reading of exactly 38.5 already takes the danger tone; a null one is compared as 0 and
  // stays plain.
  return [
    row(t('Recordings'), count_with_temp),
    row(t('Average'), withUnit(avg_c === null ? null : oneDecimal(avg_c), '°C')),
    row(t('Min'), withUnit(min_c, '°C')),
    row(t('Max'), withUnit(max_c, '°C'), (max_c ?? 0) >= HIGH_FEVER_C ? 'danger' : undefined),
    watched(t('38.5°C or more'), bands?.high_fever, 'danger'),
    watched('37.5–38.4°C', bands?.low_grade_fever, 'warning'),
    row('36.0–37.4°C', bands?.normal, 'success'),
    row(t('Under 36.0°C'), bands?.hypothermia),
  ]
}
