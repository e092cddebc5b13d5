/*
 * Works out which dashboard requests a user's permissions and period call for, sends them together
 * and sorts the answers by dataset key. A failed answer is left out of the result, so one broken
 * section does not hold back the others. The answers are returned as they came; shaping them is
 * left to `readDatasets`.
 */
import { hasPermission } from '@/records/access/permissions'
import type { AuthSession } from '@/records/access/session'
import type { Query } from '@/records/server/requestJson'
import { addDays, daysInclusive, SERVER_UTC_OFFSET_MINUTES } from '@/records/time/calendar'
import { type PeriodRange, periodQuery } from '../../periodRange'
import { type Load, loadFailureOf, reportGet } from '../../reportGet'
import type { DashboardDatasets } from './datasets'

const TREND_CAP_DAYS = 365

/**
 * The key says where the answer goes, the path what to ask. Two keys may share a path, as
 * `periodSum` and `todaySum` do.
 */
type Request = [key: keyof DashboardDatasets, path: string, query?: Query]

/**
 * These two decide which requests are sent, so a user without the permission never asks for those
 * datasets.
 */
export const canSeeAnalytics = (user: AuthSession) => hasPermission('aggregated.reports', user)
export const canSeeOfficers = (user: AuthSession) => hasPermission('admin.users', user)

/** A longer period's trend covers only its last year. */
function capTrendRange({ from, to }: PeriodRange) {
  // Both ends count, hence the 1: for 2000-01-01 to 2026-03-10 the start becomes 364 days before
  // the end, 2025-03-11.
  const capped = daysInclusive(from, to) > TREND_CAP_DAYS
  return { from: capped ? addDays(to, 1 - TREND_CAP_DAYS) : from, to, capped }
}

function requestsOf(user: AuthSession, range: PeriodRange, today: string) {
  const period = periodQuery(range)
  const requests: Request[] = [
    ['sum', 'summary', { utc_offset_minutes: SERVER_UTC_OFFSET_MINUTES }],
    ['periodSum', 'period-summary', period],
    ['todaySum', 'period-summary', periodQuery({ from: today, to: today })],
    ['trend', 'trend', periodQuery(capTrendRange(range))],
    ['fun', 'funnel', period],
    ['alertsData', 'alerts-summary', period],
  ]
  if (canSeeAnalytics(user)) {
    requests.push(
      ['epi', 'epi', period],
      ['hmap', 'heatmap', { group_by: 'hour', ...period }],
      ['weekly', 'weekly-report'],
    )
  }
  if (canSeeOfficers(user)) {
    requests.push(['devices', 'device-health', period], ['officers', 'screener-report', period])
  }
  return requests
}

/**
 * Asks at once for all that the user may see. `answered` has the datasets that came, unread. Only
 * the two summaries are needed, so only they make a `failure`.
 */
export async function askForDatasets(
  user: AuthSession,
  range: PeriodRange,
  today: string,
  load: Load,
) {
  const answers = await Promise.all(
    requestsOf(user, range, today).map(async ([key, path, query]) => {
      const answer = await reportGet(`/dashboard/${path}`, { ...query, user_id: user.id }, load)
      return { key, data: answer.data, failure: loadFailureOf(answer) }
    }),
  )
  const came = answers.filter(({ failure }) => !failure)
  // `Promise.all` keeps the order of the requests, so when both summaries fail, the failure of
  // `sum` is the one given.
  const missed = answers.find(
    ({ key, failure }) => failure && (key === 'sum' || key === 'periodSum'),
  )
  return {
    answered: Object.fromEntries(came.map(({ key, data }) => [key, data])),
    failure: missed?.failure ?? null,
    trendCapped: capTrendRange(range).capped,
  }
}
