/*
 * Works out the figures on travellers: by sex, weekday, temperature and syndrome, by hour of the
 * day, and for the current week. Each exported report starts from the screenings that the request
 * may see, groups them and hands the groups to the shared tallies. Some screenings have no row
 * behind them, so what needs a row is counted over fewer travellers than the totals. The weekly
 * report sets its own dates on the server's calendar, while the others follow the period that was
 * asked for.
 */
import type { Context } from 'hono'
import { groupBy } from '@/records/lists'
import { DAY_MS } from '@/records/time/calendar'
import { formatShortDay } from '@/reports/dayText'
import { rowsInScope } from '../scope'
import type { ServerState } from '../state'
import { daysSinceMonday, HOUR_MS, serverDay, startOfDay } from '../time'
import { casesInPeriod, createdAt, openedAt, tallyCases } from './casework'
import {
  askedDayOf,
  askedOffsetMs,
  average,
  type Screened,
  screenedInPeriod,
  screenedInScope,
  tally,
  temperaturesOf,
} from './travellers'
import { dateOfDay } from './volume'

// The temperature bands and the weekly report count fever from lower down than the register.
const RAISED_C = 37.5
/**
 * Each limit belongs to the band above it: exactly 38.5 is a high fever, and exactly 36 is normal.
 */
const HIGH_C = 38.5
const LOW_C = 36
const WEEK_MS = 7 * DAY_MS
const SEXES = ['MALE', 'FEMALE', 'OTHER', 'UNKNOWN']
const WEEKDAYS = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']

/**
 * The default stands in for a weekday without screenings, so that it is tallied as an empty list.
 */
function withSymptoms(screened: Screened[] = []) {
  const { total, symptomatic, symptomatic_rate } = tally(screened)
  return { total, symptomatic, symp_rate: symptomatic_rate }
}

/** Sex, hour, officer and phone are known only of the screenings that have rows. */
export const withRows = (screened: Screened[]) => screened.filter(({ row }) => row)

export function epidemiology(c: Context, state: ServerState) {
  const screened = screenedInPeriod(c, state)
  // Rows without a sex count as UNKNOWN. Below, a sex that nobody has is left out, whereas all
  // seven weekdays are listed.
  const bySex = groupBy(withRows(screened), ({ row }): string => row?.gender ?? 'UNKNOWN')
  // The key is 0 for Monday, which has to match the index in `WEEKDAYS`.
  const byWeekday = groupBy(screened, ({ at }) => daysSinceMonday(askedDayOf(c, at)))
  const classified = casesInPeriod(c, state).filter(row => row.syndrome_classification)
  const bySyndrome = groupBy(classified, row => row.syndrome_classification)
  return {
    by_gender: SEXES.filter(gender => bySex.has(gender)).map(gender => ({
      gender,
      ...withSymptoms(bySex.get(gender)),
    })),
    temperature: describeTemperatures(temperaturesOf(screened).sort((a, b) => a - b)),
    syndromes: [...bySyndrome]
      .map(([syndrome, cases]) => {
        const { total, risk_high, risk_critical } = tallyCases(cases)
        return { syndrome, count: total, high_risk: risk_high + risk_critical }
      })
      .sort((a, b) => b.count - a.count),
    symp_by_weekday: WEEKDAYS.map((label, day) => ({ label, ...withSymptoms(byWeekday.get(day)) })),
  }
}

/**
 * Expects the list sorted from low to high, as the lowest and highest are taken from its ends.
 * They pass through `average` as lists of one, to come out in the same form as the mean.
 */
function describeTemperatures(ascending: number[]) {
  if (ascending.length === 0) return null
  // Each band is the difference of two such counts. For 35.5, 36.8, 37.9 and 39.0 they are 1 below
  // 36, 2 below 37.5 and 3 below 38.5, so each band gets one.
  const below = (limit: number) => ascending.filter(celsius => celsius < limit).length
  return {
    count_with_temp: ascending.length,
    avg_c: average(ascending, 1),
    min_c: average(ascending.slice(0, 1), 1),
    max_c: average(ascending.slice(-1), 1),
    bands: {
      high_fever: ascending.length - below(HIGH_C),
      low_grade_fever: below(HIGH_C) - below(RAISED_C),
      normal: below(RAISED_C) - below(LOW_C),
      hypothermia: below(LOW_C),
    },
  }
}

export function heatmap(c: Context, state: ServerState) {
  const offsetMs = askedOffsetMs(c)
  // The offset moves the time to the asked clock before the hour is cut out: 10:30 UTC at two
  // hours ahead falls in bucket 12. Hours without screenings get no bucket.
  const byHour = groupBy(
    withRows(screenedInPeriod(c, state)),
    ({ at }) => Math.floor((at + offsetMs) / HOUR_MS) % 24,
  )
  const buckets = [...byHour].map(([bucket, screened]) => ({ bucket, total: screened.length }))
  return { buckets: buckets.sort((a, b) => a.bucket - b.bucket) }
}

/** From Monday until now, against the same stretch of the week before. */
export function weeklyReport(c: Context, state: ServerState) {
  const today = serverDay()
  const monday = today - daysSinceMonday(today)
  const isThisWeek = (time: number) => time >= startOfDay(monday) && time <= Date.now()
  const all = screenedInScope(c, state)
  const screened = all.filter(({ at }) => isThisWeek(at))
  const week = tally(screened, RAISED_C, HIGH_C)
  // Moving a time one week ahead lets the same test pick last week's stretch: on a Wednesday at
  // noon it ends at last Wednesday's noon. Only the total is read, so the fever limits do not
  // matter here.
  const before = tally(all.filter(({ at }) => isThisWeek(at + WEEK_MS)))
  const cases = tallyCases(
    rowsInScope(c, state, 'secondary_screenings').filter(row => isThisWeek(openedAt(row))),
  )
  const other = screened.filter(({ row }) => row?.gender === 'OTHER').length
  // The busiest day comes first after sorting; without screenings there is none, and the report
  // says null.
  const [peak] = [...groupBy(screened, ({ at }) => serverDay(at))]
    .map(([day, ofDay]) => ({ date: dateOfDay(day), count: tally(ofDay).total }))
    .sort((a, b) => b.count - a.count)
  // The average divides by the days begun so far, today included: 95 travellers by Wednesday are
  // 95 / 3, rounded to 32. `unknown` is what the other three leave over, so the four sexes add up
  // to the total.
  return {
    week_label: `${formatShortDay(dateOfDay(monday))} – ${formatShortDay(dateOfDay(monday + 6))}`,
    report: {
      total_screened: week.total,
      total_symptomatic: week.symptomatic,
      symptomatic_rate: week.symptomatic_rate,
      total_referrals: week.referrals,
      fever_count: week.fever_count,
      high_fever_count: week.high_fever_count,
      avg_daily: Math.round(week.total / (today - monday + 1)),
      peak_day: peak ?? null,
      vs_previous_week: week.total - before.total,
      previous_week_total: before.total,
      male: week.male,
      female: week.female,
      other,
      unknown: week.total - week.male - week.female - other,
      secondary_cases: cases.total,
      cases_high_risk: cases.risk_high + cases.risk_critical,
      cases_released: cases.released,
      cases_quarantined: cases.quarantined,
      cases_isolated: cases.isolated,
      alerts_raised: rowsInScope(c, state, 'alerts').filter(row => isThisWeek(createdAt(row)))
        .length,
      screener_count: groupBy(withRows(screened), ({ row }) => row?.captured_by_user_id).size,
      device_count: groupBy(withRows(screened), ({ row }) => row?.device_id).size,
    },
  }
}
