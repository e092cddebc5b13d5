import type { AuthSession } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import { ALL_TIME_START, addDays, daysInclusive, serverDateKey } from '@/records/time/calendar'
import { parseTimestamp } from '@/records/time/timestamps'
import { isFlagSet, readCount } from '@/records/values'
import type { ListedRow } from '@/registers/listedRows'
import { type PeriodRange, periodQuery } from '../periodRange'
import { type Load, loadFailureOf, reportGet } from '../reportGet'
import { fetchAllPages } from '../serverRows'
import { DAILY_DAYS, type Totals } from './figures'

const PRIMARY_REPORT_PAGE_SIZE = 200
const PRIMARY_REPORT_MAX_PAGES = 6

export interface Question {
  /** It ends today. */
  range: PeriodRange
  /** A national administrator's filter; empty for everybody else. */
  poe: string
}

export type Answer = Awaited<ReturnType<typeof askServer>>

/**
 * The server's totals of the period, and its newest screenings. Either may fail alone; `tellTotals` gets
 * the first while the list may still be on its way.
 */
export async function askServer(
  user: AuthSession,
  question: Question,
  load: Load,
  tellTotals: (totals: Totals | null) => void,
) {
  const query = { user_id: user.id, ...periodQuery(question.range), poe_code: question.poe }
  const listing = fetchScreenings(user, question, load)
  const summary = await reportGet('/dashboard/period-summary', query, load)
  const totals = readTotals(summary.data)
  tellTotals(totals)
  const pages = await listing
  const { items = [] } = pages
  const isPartial = !pages.failure && pages.total > items.length
  return {
    totals,
    listed: items.map(withFlags),
    partial: isPartial ? { shown: items.length, total: pages.total } : null,
    /** The last day of which some may not have been fetched, or none; null when the list failed. */
    cutDay: pages.failure ? null : isPartial ? oldestDay(items, question.range.to) : '',
    failure: pages.failure ?? loadFailureOf(summary),
  }
}

function oldestDay(rows: readonly ListedRow[], today: string) {
  const days = rows.map(row => serverDateKey(parseTimestamp(row.captured_at, 'device')))
  return days.reduce((oldest, day) => (day && day < oldest ? day : oldest), today)
}

function fetchScreenings(user: AuthSession, { range, poe }: Question, load: Load) {
  // The daily chart needs its days, however short the period.
  const days = Math.max(daysInclusive(range.from, range.to), DAILY_DAYS)
  const query = {
    user_id: user.id,
    per_page: PRIMARY_REPORT_PAGE_SIZE,
    sort_by: 'captured_at',
    sort_dir: 'desc',
    date_to: range.to,
    // The list counts its days in UTC, where the server's day begins the evening before.
    date_from: range.from === ALL_TIME_START ? null : addDays(range.to, -days),
    poe_code: poe,
  }
  return fetchAllPages(
    {
      path: '/primary-records',
      kind: 'screening',
      maxPages: PRIMARY_REPORT_MAX_PAGES,
      queryOf: page => ({ ...query, page }),
      isLast: ({ size }) => size < PRIMARY_REPORT_PAGE_SIZE,
    },
    load,
  )
}

/** The phone keeps a yes or no as 1 or 0, however the server writes it. */
function withFlags(row: ListedRow): ListedRow {
  return {
    ...row,
    symptoms_present: Number(isFlagSet(row.symptoms_present)),
    referral_created: Number(isFlagSet(row.referral_created)),
  }
}

function readTotals(data: unknown): Totals | null {
  const field = (name: string) => readCount(isRecord(data) && data[name])
  const total = field('total')
  if (total === null) return null
  const symptomatic = field('symptomatic') ?? 0
  return {
    total,
    symptomatic,
    asymptomatic: field('asymptomatic') ?? Math.max(0, total - symptomatic),
    fever: field('fever_count') ?? 0,
    referred: field('referrals') ?? 0,
    maleCount: field('male') ?? 0,
    femaleCount: field('female') ?? 0,
  }
}
