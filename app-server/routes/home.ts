/*
 * Counts the figures of the home page and lists its latest events. The summary and the live
 * figures both come from summarize, so they agree with each other. It and describeEvents start
 * from openWork, which reads the rows in the asker's scope that are not closed or filed; the
 * numbers of travellers come from a day counter instead. Nothing is stored: each request counts
 * afresh.
 */
import type { Context, Hono } from 'hono'
import { celsiusOf } from '@/records/temperature'
import { parseTimestamp } from '@/records/time/timestamps'
import { success } from '../answers'
import { type DayCounter, dayCounter } from '../counts'
import { isFiled } from '../rows/cases'
import { findScreening, isVoided } from '../rows/screenings'
import { rowsInScope } from '../scope'
import type { Row, ServerState } from '../state'
import { daysSinceMonday, MINUTE_MS, serverDay, startOfDay } from '../time'

/** The figures of the home page, counted from the rows of the user's area. */
export function homeRoutes(app: Hono, state: ServerState) {
  app.get('/home/summary', c => success(c, summarize(c, state)))

  app.get('/home/live', c => {
    const { screening_today, referral_queue, secondary_cases, alerts } = summarize(c, state)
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

  app.get('/home/activity', c => {
    // A missing, zero or unreadable limit becomes 15.
    const limit = Number(c.req.query('limit')) || 15
    // The cut comes after the sorting in describeEvents, so the newest events are the ones kept.
    return success(c, { events: describeEvents(c, state).slice(0, limit) })
  })
}

/** What is not closed yet in the user's area. */
function openWork(c: Context, state: ServerState) {
  return {
    referrals: rowsInScope(c, state, 'notifications').filter(row => row.status !== 'CLOSED'),
    cases: rowsInScope(c, state, 'secondary_screenings').filter(row => !isFiled(row)),
    alerts: rowsInScope(c, state, 'alerts').filter(row => row.status !== 'CLOSED'),
  }
}

/** The travellers of the week of a day, from Monday until a time of that day. */
function countWeek(countDay: DayCounter, day: number, untilMs?: number) {
  // Only the last day is cut off at untilMs; the days before it are counted whole. If
  // daysSinceMonday gives 2, the loop adds day - 2 and day - 1 to the part of the day itself.
  let total = countDay(day, untilMs).total
  for (let whole = day - daysSinceMonday(day); whole < day; whole += 1)
    total += countDay(whole).total
  return total
}

function summarize(c: Context, state: ServerState) {
  const { referrals, cases, alerts } = openWork(c, state)
  const countDay = dayCounter(c, state)
  const today = serverDay()
  // Earlier days are counted up to this same time of day, or a morning would look poor beside a
  // whole yesterday. At 09:30 it is 34,200,000 ms.
  const timeOfDayMs = Date.now() - startOfDay(today)
  const screenedToday = countDay(today)
  const thisWeek = countWeek(countDay, today)
  // The referrals still hold those being worked on, so the ones not OPEN are the in_progress
  // figure: 9 referrals with 8 waiting give 1.
  const waiting = referrals.filter(row => row.status === 'OPEN')
  // An alert that is neither OPEN nor CLOSED counts in the total of sync_health, but not in these
  // figures or in the operational status.
  const openAlerts = alerts.filter(row => row.status === 'OPEN')
  // Cases and alerts carry a risk_level, referrals a priority, so one test serves all three.
  const isCritical = (row: Row) => row.risk_level === 'CRITICAL' || row.priority === 'CRITICAL'
  const critical = (rows: Row[]) => rows.filter(isCritical).length

  // Seven days back is the same weekday, so vs_last_week compares two weeks that have run equally
  // far. A single critical open alert turns operational_status to WARNING; critical cases or
  // referrals do not. The pending figures are fixed at 0 and not counted.
  return {
    screening_today: {
      ...screenedToday,
      vs_yesterday: screenedToday.total - countDay(today - 1, timeOfDayMs).total,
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
      open: openAlerts.length,
      open_critical: critical(openAlerts),
      open_national: openAlerts.filter(row => row.routed_to_level === 'NATIONAL').length,
    },
    operational_status: critical(openAlerts) ? 'WARNING' : 'NORMAL',
    week_snapshot: {
      this_week: thisWeek,
      vs_last_week: thisWeek - countWeek(countDay, today - 7, timeOfDayMs),
    },
    sync_health: {
      primary_screenings: { total: screenedToday.total, pending: 0 },
      secondary_screenings: { total: cases.length, pending: 0 },
      notifications: { total: referrals.length },
      alerts: { total: alerts.length, pending: 0 },
      grand_total_unsynced: 0,
    },
  }
}

function syndromeWords(code: unknown) {
  // A code such as "FEVER_RASH" reads "fever rash". A case without a classification yet is shown
  // as being screened.
  return typeof code === 'string' ? code.replaceAll('_', ' ').toLowerCase() : 'being screened'
}

/** What happened lately, the latest first. */
function describeEvents(c: Context, state: ServerState) {
  const { referrals, cases, alerts } = openWork(c, state)
  // Rows without a risk_level fall back on their priority, and then on LOW. The age is in whole
  // minutes, rounded down.
  const event = (type: string, title: string, row: Row) => ({
    type,
    entity_uuid: row.client_uuid,
    risk_level: row.risk_level ?? row.priority ?? 'LOW',
    title,
    subtitle: row.poe_code,
    age_minutes: Math.floor((Date.now() - parseTimestamp(row.created_at, 'server')) / MINUTE_MS),
  })
  // Voided screenings are left out. One with symptoms gets no event of its own; it shows through
  // its referral while that is open.
  const cleared = rowsInScope(c, state, 'primary_screenings').filter(
    row => !row.symptoms_present && !isVoided(row),
  )
  const temperature = (screeningUuid: string) => {
    // The referral event takes its temperature from the screening; without a reading the title
    // simply ends after "Referral".
    const celsius = celsiusOf(findScreening(state, screeningUuid))
    return celsius ? `, ${celsius} °C` : ''
  }
  // Events of the same minute tie, and the sort keeps ties in the order of this list: screenings,
  // referrals, cases, alerts.
  return [
    ...cleared.map(row => event('SCREENING', 'No symptoms', row)),
    ...referrals.map(row =>
      event('REFERRAL', `Referral${temperature(row.primary_screening_id)}`, row),
    ),
    ...cases.map(row => event('CASE', `Case: ${syndromeWords(row.syndrome_classification)}`, row)),
    ...alerts.map(row => event('ALERT', row.alert_title, row)),
  ].sort((a, b) => a.age_minutes - b.age_minutes)
}
