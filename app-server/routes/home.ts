import type { Context, Hono } from 'hono'
import { isNationalAdmin } from '@/records/roles'
import { parseSqlTimestamp, parseTimestamp, SERVER_UTC_OFFSET_MS } from '@/records/timestamps'
import type { PoeRow } from '@/reference/poeBundle'
import { success } from '../answers'
import { findByUuid, type Row, rowsOf, type ServerState } from '../state'
import { type DayCounts, OPEN_AT_START, ordinaryDay } from './homeHistory'
import { serverTime } from './records'
import { poeBundleOf } from './reference'

const MINUTE_MS = 60_000
const DAY_MS = 24 * 60 * MINUTE_MS

type OpenTable = keyof typeof OPEN_AT_START

/** What the server holds of the posts that somebody answers for. */
interface Holdings {
  posts: PoeRow[]
  screenings: Row[]
  referrals: Row[]
  cases: Row[]
  alerts: Row[]
}

/** The figures of the home page: what phones have sent, on top of a history to practise with. */
export function homeRoutes(app: Hono, state: ServerState) {
  const startedAt = Date.now()

  function holdingsFor(c: Context): Holdings {
    const posts = postsInScope(c, state)
    const places = new Set(posts.map(post => post.poe_code))
    const here = (rows: Row[]) =>
      rows
        .map(row => ({ ...row, poe_code: placeOf(state, row) }))
        .filter(row => places.has(row.poe_code))
    const open = (table: OpenTable) =>
      here([...rowsOf(state, table), ...openAtStart(table, startedAt)]).filter(isOpen)
    return {
      posts,
      screenings: here(rowsOf(state, 'primary_screenings')),
      referrals: open('notifications').map(row => withPriority(state, row)),
      cases: open('secondary_screenings'),
      alerts: open('alerts'),
    }
  }

  app.get('/home/summary', c => success(c, summarize(holdingsFor(c))))

  app.get('/home/live', c => {
    const { screening_today, referral_queue, secondary_cases, alerts } = summarize(holdingsFor(c))
    return success(c, {
      screened_today: screening_today.total,
      symptomatic_today: screening_today.symptomatic,
      open_referrals: referral_queue.open,
      critical_referrals: referral_queue.open_critical,
      active_cases: secondary_cases.active,
      open_alerts: alerts.open,
      critical_alerts: alerts.open_critical,
      has_critical_alert: alerts.open_critical > 0,
      queue_critical: referral_queue.open_critical > 0,
    })
  })

  app.get('/dashboard/trend', c => {
    const holdings = holdingsFor(c)
    const days = Math.min(Number(c.req.query('days')) || 7, 90)
    const today = serverDay()
    const earlier = Array.from({ length: days - 1 }, (_, index) => today - days + 1 + index)
    const series = [
      ...earlier.map(day => countDay(holdings, day)),
      countDay(holdings, today, shareOfToday()),
    ]
    return success(c, { series })
  })

  app.get('/home/activity', c => {
    const limit = Number(c.req.query('limit')) || 15
    return success(c, { events: describeEvents(holdingsFor(c)).slice(0, limit) })
  })
}

/** A national administrator sees every post and may ask for a part of them. */
function postsInScope(c: Context, state: ServerState): PoeRow[] {
  const user = state.accounts.find(account => String(account.id) === c.req.query('user_id'))
  if (!user) return []
  const [province, district, poe] = isNationalAdmin(user)
    ? [c.req.query('scope_pheoc'), c.req.query('scope_district'), c.req.query('scope_poe')]
    : [user.pheoc_code, user.district_code, user.poe_code]
  return poeBundleOf(state).poes.filter(
    post =>
      (!province || post.province === province) &&
      (!district || post.district === district) &&
      (!poe || post.poe_code === poe),
  )
}

/** Cases and alerts arrive without a place: theirs is that of the officer who sent them. */
function placeOf(state: ServerState, row: Row) {
  const author = row.created_by_user_id ?? row.opened_by_user_id ?? row.captured_by_user_id
  const account = state.accounts.find(({ id }) => String(id) === String(author))
  return String(row.poe_code ?? account?.poe_code ?? '')
}

function openAtStart(table: OpenTable, startedAt: number): Row[] {
  return OPEN_AT_START[table].map(({ age, ...fields }, index) => ({
    ...fields,
    id: -1 - index,
    client_uuid: `${table}-${index}`,
    created_at: serverTime(startedAt - age * MINUTE_MS),
  }))
}

function isOpen({ status, case_status }: Row) {
  return ![status, case_status].some(code => code === 'CLOSED' || code === 'DISPOSITIONED')
}

/** A referral that was made here takes its priority from the temperature of its screening. */
function withPriority(state: ServerState, referral: Row): Row {
  const screening = findByUuid(state, 'primary_screenings', String(referral.primary_screening_id))
  if (!screening) return referral
  const priority =
    celsius(screening) >= 38.5 ? 'CRITICAL' : isFeverish(screening) ? 'HIGH' : 'NORMAL'
  return { priority, temperature_value: celsius(screening) || null, ...referral }
}

/** 0 when no temperature was taken. */
function celsius({ temperature_value, temperature_unit }: Row) {
  const degrees = Number(temperature_value) || 0
  return degrees && temperature_unit === 'F' ? ((degrees - 32) * 5) / 9 : degrees
}

function isFeverish(screening: Row) {
  return celsius(screening) >= 37.5
}

/** Days since 1970 on the server's calendar. */
function serverDay(time = Date.now()) {
  return Math.floor((time + SERVER_UTC_OFFSET_MS) / DAY_MS)
}

/** Today's history grows with the hour; a part of it is there from the start. */
function shareOfToday() {
  return 0.1 + 0.9 * (((Date.now() + SERVER_UTC_OFFSET_MS) % DAY_MS) / DAY_MS)
}

/** A day's travellers; by a share below 1 only those who came until that part of the day. */
function countDay({ posts, screenings }: Holdings, day: number, share = 1): DayCounts {
  const past = posts.map(post => ordinaryDay(post, day))
  const now = screenings.filter(row => serverDay(parseSqlTimestamp(row.captured_at)) === day)
  const count = (kind: keyof DayCounts, isOne: (row: Row) => unknown) =>
    Math.round(sum(past.map(counts => counts[kind])) * share) + now.filter(isOne).length
  return {
    total: count('total', () => true),
    symptomatic: count('symptomatic', row => row.symptoms_present),
    fever: count('fever', isFeverish),
    referrals: count('referrals', row => row.symptoms_present),
  }
}

/** The travellers of the week of a day, from Monday until this time of that day. */
function countWeekUntil(holdings: Holdings, day: number) {
  const monday = day - ((day + 3) % 7)
  const wholeDays = Array.from({ length: day - monday }, (_, index) => monday + index)
  return (
    sum(wholeDays.map(whole => countDay(holdings, whole).total)) +
    countDay(holdings, day, shareOfToday()).total
  )
}

function sum(values: number[]) {
  return values.reduce((total, value) => total + value, 0)
}

function summarize(holdings: Holdings) {
  const { posts, referrals, cases, alerts } = holdings
  const today = serverDay()
  const screenedToday = countDay(holdings, today, shareOfToday())
  const yesterday = countDay(holdings, today - 1, shareOfToday())
  const thisWeek = countWeekUntil(holdings, today)
  const waiting = referrals.filter(row => row.status === 'OPEN')
  const isCritical = (row: Row) => row.risk_level === 'CRITICAL' || row.priority === 'CRITICAL'
  const critical = (rows: Row[]) => rows.filter(isCritical).length
  /** Remote posts send late. */
  const unsent = 4 * posts.filter(post => !post.is_major_entry).length

  return {
    screening_today: {
      ...screenedToday,
      vs_yesterday: screenedToday.total - yesterday.total,
    },
    referral_queue: {
      open: waiting.length,
      open_critical: critical(waiting),
      in_progress: referrals.length - waiting.length,
    },
    secondary_cases: {
      active: cases.length,
      active_critical: critical(cases),
      emergency_active: cases.filter(row => row.triage_category === 'EMERGENCY').length,
    },
    alerts: {
      open: alerts.length,
      open_critical: critical(alerts),
      open_national: alerts.filter(row => row.routed_to_level === 'NATIONAL').length,
    },
    operational_status: critical(alerts) ? 'WARNING' : 'NORMAL',
    week_snapshot: {
      this_week: thisWeek,
      vs_last_week: thisWeek - countWeekUntil(holdings, today - 7),
    },
    sync_health: {
      primary_screenings: { total: screenedToday.total, pending: unsent },
      secondary_screenings: { total: cases.length, pending: 0 },
      notifications: { total: referrals.length },
      alerts: { total: alerts.length, pending: 0 },
      grand_total_unsynced: unsent,
    },
  }
}

/** What happened lately, the latest first. */
function describeEvents({ screenings, referrals, cases, alerts }: Holdings) {
  const event = (type: string, title: string, row: Row, at: unknown = row.created_at) => ({
    type,
    entity_uuid: row.client_uuid,
    risk_level: row.risk_level ?? row.priority ?? 'LOW',
    title,
    subtitle: row.poe_code,
    age_minutes: Math.floor((Date.now() - parseTimestamp(at, 'server')) / MINUTE_MS),
  })
  const cleared = screenings.filter(row => !row.symptoms_present)
  const temperature = (row: Row) => (row.temperature_value ? `, ${row.temperature_value} °C` : '')
  return [
    ...cleared.map(row => event('SCREENING', 'No symptoms', row, row.server_received_at)),
    ...referrals.map(row => event('REFERRAL', `Referral${temperature(row)}`, row)),
    ...cases.map(row => event('CASE', `Case: ${row.syndrome ?? 'being screened'}`, row)),
    ...alerts.map(row => event('ALERT', String(row.alert_title), row)),
  ].sort((a, b) => a.age_minutes - b.age_minutes)
}
