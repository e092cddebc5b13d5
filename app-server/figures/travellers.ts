/*
 * Brings single screenings and the bare daily counts of earlier history into one shape, Screened,
 * so that figures can add them up without asking which is which. screenedInScope builds the list,
 * inPeriod cuts it to the dates of the request, and tally, average and firstAndLast reduce it to
 * numbers. Days are counted by the offset that the request names, so the cut and any grouping by
 * day must both go through askedOffsetMs.
 */
import type { Context } from 'hono'
import { percentOf, sumOf } from '@/records/numbers'
import { celsiusOf, FEVER_THRESHOLD_C } from '@/records/temperature'
import { DAY_MS, SERVER_UTC_OFFSET_MINUTES } from '@/records/time/calendar'
import { sqlTimestamp } from '@/records/time/timestamps'
import { readCount } from '@/records/values'
import { withinDates } from '../answers'
import { historyDays } from '../practice/history'
import { capturedAt, isVoided, type ScreeningRow } from '../rows/screenings'
import { postsInScope, rowsInScope } from '../scope'
import { rowsOf, type ServerState } from '../state'
import { HOUR_MS, MINUTE_MS, startOfDay } from '../time'

/** One screening, or all travellers of a post's day from the time before there were rows. */
export interface Screened {
  at: number
  poe?: string | null
  /**
   * How many travellers the entry stands for: 1 for a screening, the whole count for a day of
   * history. Add this up instead of counting entries.
   */
  total: number
  symptomatic: number
  referrals: number
  male: number
  female: number
  /** The measured temperature of a screening. */
  celsius: number | null
  /** Of a day without rows: those with fever, by whichever threshold. */
  fevers: number
  row?: ScreeningRow
}

const HIGH_FEVER_C = 39.5
const SHARE_OF_WOMEN = 0.46

/** Everybody screened in the asking user's area, the voided left out. */
export function screenedInScope(c: Context, state: ServerState): Screened[] {
  // Notifications point to a screening by its client_uuid, not its id. As a set, two notifications
  // for one screening still count as one referral.
  const referred = new Set(rowsOf(state, 'notifications').map(row => row.primary_screening_id))
  const rows = rowsInScope(c, state, 'primary_screenings').filter(row => !isVoided(row))
  const screenings = rows.map(row => ({
    at: capturedAt(row),
    poe: row.poe_code,
    total: 1,
    symptomatic: row.symptoms_present ? 1 : 0,
    referrals: referred.has(row.client_uuid) ? 1 : 0,
    male: row.gender === 'MALE' ? 1 : 0,
    female: row.gender === 'FEMALE' ? 1 : 0,
    celsius: celsiusOf(row),
    fevers: 0,
    row,
  }))
  const history = postsInScope(c, state).flatMap(({ poe_code: poe }) =>
    historyDays(state, poe).map(({ day, fever: fevers, ...counts }) => {
      // History does not tell men from women, so women get a fixed share and men the remainder,
      // which keeps the sum exact: of 30 travellers, 13.8 rounds to 14 women and leaves 16 men.
      const female = Math.round(counts.total * SHARE_OF_WOMEN)
      // The whole day sits at its noon, so a calendar less than twelve hours away from that of
      // startOfDay still counts it on the same date.
      const at = startOfDay(day) + 12 * HOUR_MS
      return { ...counts, at, poe, male: counts.total - female, female, celsius: null, fevers }
    }),
  )
  return [...history, ...screenings]
}

/** The calendar by which the caller counts its days. */
export function askedOffsetMs(c: Context) {
  // An offset of 0 is UTC and a valid answer, hence ?? and not ||.
  return (readCount(c.req.query('utc_offset_minutes')) ?? SERVER_UTC_OFFSET_MINUTES) * MINUTE_MS
}

/** Days since 1970 on the caller's calendar. */
export const askedDayOf = (c: Context, time: number) =>
  Math.floor((time + askedOffsetMs(c)) / DAY_MS)

export function inPeriod<T>(c: Context, rows: T[], timeOf: (row: T) => number) {
  return withinDates(c, rows, timeOf, askedOffsetMs(c))
}

export function screenedInPeriod(c: Context, state: ServerState) {
  return inPeriod(c, screenedInScope(c, state), ({ at }) => at)
}

/** Null of nothing. */
export function average(values: readonly number[], decimals = 0) {
  const mean = sumOf(values, value => value) / values.length
  // The mean of an empty list is NaN, so the length decides before it is used. With one decimal,
  // 36.6, 37.1 and 38.0 give 37.2.
  return values.length ? Number(mean.toFixed(decimals)) : null
}

export const temperaturesOf = (screened: Screened[]) => screened.flatMap(one => one.celsius ?? [])

/**
 * The thresholds apply to measured temperatures only; the fevers of history days are added as they
 * are, and never to the high ones. With a fever of 38, screenings at 37.2, 38.0 and 39.6 and a day
 * with 4 fevers give a fever_count of 6, a high_fever_count of 1 and an average of 38.3.
 */
export function tally(screened: Screened[], fever = FEVER_THRESHOLD_C, highFever = HIGH_FEVER_C) {
  const total = sumOf(screened, one => one.total)
  const symptomatic = sumOf(screened, one => one.symptomatic)
  const temperatures = temperaturesOf(screened)
  const from = (least: number) => temperatures.filter(celsius => celsius >= least).length
  return {
    total,
    symptomatic,
    asymptomatic: total - symptomatic,
    symptomatic_rate: percentOf(symptomatic, total),
    referrals: sumOf(screened, one => one.referrals),
    fever_count: from(fever) + sumOf(screened, one => one.fevers),
    high_fever_count: from(highFever),
    avg_temp_c: average(temperatures, 1),
    male: sumOf(screened, one => one.male),
    female: sumOf(screened, one => one.female),
  }
}

/** The times of the first and the last of them, in UTC unless written otherwise. */
export function firstAndLast(screened: Screened[], write: (time: number) => string = sqlTimestamp) {
  const times = screened.map(one => one.at).sort((a, b) => a - b)
  // An empty list gives two nulls, and a single entry gives its time twice.
  return [times[0], times.at(-1)].map(time => (time ? write(time) : null))
}
