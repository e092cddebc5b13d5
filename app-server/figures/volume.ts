/*
 * Counts screenings over time: in fixed spans up to now, over one chosen period, or day by day.
 * The rows come from screenedInScope or screenedInPeriod, and tally turns each selection into
 * numbers. Days are whole numbers on the caller's calendar, so they can be subtracted freely, but
 * the offset must be taken off again before a day is compared with a time.
 */
import type { Context } from 'hono'
import { isNationalAdmin } from '@/records/access/roles'
import { groupBy } from '@/records/lists'
import { DAY_MS } from '@/records/time/calendar'
import { isVoided } from '../rows/screenings'
import { rowsInScope, userOf } from '../scope'
import type { ServerState } from '../state'
import { daysSinceMonday, serverTime } from '../time'
import { openAlerts, referralQueue } from './casework'
import {
  askedDayOf,
  askedOffsetMs,
  firstAndLast,
  inPeriod,
  screenedInPeriod,
  screenedInScope,
  tally,
} from './travellers'

const LONGEST_TREND_DAYS = 366

export const dateOfDay = (day: number) => new Date(day * DAY_MS).toISOString().slice(0, 10)

export function summary(c: Context, state: ServerState) {
  const { poe_code, district_code, country_code } = userOf(c, state)
  const screened = screenedInScope(c, state)
  const now = Date.now()
  const today = askedDayOf(c, now)
  const offsetMs = askedOffsetMs(c)
  // Undoes askedDayOf: at an offset of 120 minutes a day begins at 22:00 UTC of the date before.
  const since = (day: number, until = Number.POSITIVE_INFINITY) =>
    screened.filter(({ at }) => at >= day * DAY_MS - offsetMs && at <= until)

  const ofToday = since(today)
  const [first_capture_at, last_capture_at] = firstAndLast(ofToday, serverTime)
  const allTime = tally(screened)
  // Weeks begin on Monday and months on the 1st: on 11 March, today - 11 + 1 is the day number of
  // 1 March. The voided are counted from the rows themselves, because the screened list no longer
  // has them.
  return {
    scope: { poe_code, district_code, country_code },
    today: {
      ...tally(ofToday),
      // Against yesterday until the same hour, as on the home page.
      vs_yesterday: tally(ofToday).total - tally(since(today - 1, now - DAY_MS)).total,
      first_capture_at,
      last_capture_at,
    },
    all_time: {
      ...allTime,
      completed: allTime.total,
      voided: rowsInScope(c, state, 'primary_screenings').filter(isVoided).length,
      last_capture_at: firstAndLast(screened, serverTime)[1],
    },
    this_week: tally(since(today - daysSinceMonday(today))),
    this_month: tally(since(today - new Date(today * DAY_MS).getUTCDate() + 1)),
    referral_queue: referralQueue(c, state),
    alerts: openAlerts(c, state),
  }
}

export function periodSummary(c: Context, state: ServerState) {
  // Only a national admin can narrow the summary to one post; for others the parameter has no
  // effect, and their scope alone decides.
  const post = isNationalAdmin(userOf(c, state)) && c.req.query('poe_code')
  const screened = screenedInPeriod(c, state).filter(({ poe }) => !post || poe === post)
  const [first_at, last_at] = firstAndLast(screened)
  return { ...tally(screened), first_at, last_at }
}

/** One entry for each day until today: those of the period, or else the last `days`. */
export function trend(c: Context, state: ServerState) {
  const today = askedDayOf(c, Date.now())
  const byDay = groupBy(screenedInPeriod(c, state), ({ at }) => askedDayOf(c, at))
  const from = c.req.query('date_from')
  // Both ends count: from 5 March to 11 March is 6 + 1 = 7 days. Without date_from, a missing,
  // zero or unreadable `days` means 7, and more than 90 is cut to 90. A date_from in the future
  // makes the length negative, which Array.from takes as empty.
  const length = from
    ? today - Date.parse(from) / DAY_MS + 1
    : Math.min(Number(c.req.query('days')) || 7, 90)
  const untilToday = Array.from({ length }, (_, index) => today - length + 1 + index)
  // Each day is judged by the moment it begins for the caller, so the period trims this list by
  // the same calendar as the screenings.
  const days = inPeriod(c, untilToday, day => day * DAY_MS - askedOffsetMs(c))
  // Cut from the front, so a longer period keeps its latest days.
  const series = days.slice(-LONGEST_TREND_DAYS).map(day => {
    // A day without screenings stays in the series with zeros, so the dates have no gaps.
    const { total, symptomatic, referrals } = tally(byDay.get(day) ?? [])
    return { date: dateOfDay(day), total, symptomatic, referrals }
  })
  return { series }
}
