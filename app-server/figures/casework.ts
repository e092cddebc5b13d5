/*
 * Turns referrals, secondary cases and alerts into counts and average durations. Rows come from
 * the asking user's area; the queue and the open alerts describe the present state, whatever
 * period is asked for, while the funnel and the alerts summary keep to that period. Cases are
 * placed in time by their opening, referrals and alerts by their creation. `tallyCases` takes a
 * list already chosen, so other reports can use it for periods of their own.
 */
import type { Context } from 'hono'
import { CASE_FIELD_NORMALIZERS } from '@/records/caseFields'
import { percentOf } from '@/records/numbers'
import { parseSqlTimestamp, parseTimestamp } from '@/records/time/timestamps'
import { type CaseRow, isFiled } from '../rows/cases'
import { rowsInScope } from '../scope'
import { findById, type Row, type ServerState } from '../state'
import { MINUTE_MS } from '../time'
import { average, inPeriod, screenedInPeriod, tally } from './travellers'

// Referrals, cases and alerts in figures.

const LONGEST_WAIT_MINUTES = 30
const RECENT_ALERTS = 10

const onServerClock = (time: unknown) => parseTimestamp(time, 'server')
export const createdAt = (row: Row) => onServerClock(row.created_at)
/**
 * `||` and not `??`: a time that cannot be read comes back as a falsy number, and then the row's
 * creation counts.
 */
export const openedAt = (row: CaseRow) => parseSqlTimestamp(row.opened_at) || createdAt(row)

const countWith = (rows: Row[], field: string, value: string) =>
  rows.filter(row => row[field] === value).length

/** Over the spans that have ended. */
function averageMinutes(spans: [start: number, end: number][]) {
  // A missing start is falsy and a missing end lies before its start, so both drop out, as does a
  // span that runs backwards. From 10:00 to 10:45 counts 45 minutes, and an end equal to its start
  // counts as 0.
  const ended = spans.filter(([start, end]) => start && end >= start)
  return average(ended.map(([start, end]) => (end - start) / MINUTE_MS))
}

export function referralQueue(c: Context, state: ServerState) {
  const referrals = rowsInScope(c, state, 'notifications')
  const waiting = referrals.filter(row => row.status === 'OPEN')
  // With the present in the list, an empty queue gives a wait of 0 instead of infinity, and a
  // creation time ahead of the clock cannot give a negative one.
  const oldest = Math.min(Date.now(), ...waiting.map(createdAt))
  const oldest_open_minutes = Math.floor((Date.now() - oldest) / MINUTE_MS)
  // One critical referral marks the queue as critical at any age. Otherwise the wait decides, in
  // whole minutes: 30 minutes and 59 seconds is still 30 and does not pass the limit, 31 does.
  const critical_open = countWith(waiting, 'priority', 'CRITICAL')
  return {
    open: waiting.length,
    in_progress: countWith(referrals, 'status', 'IN_PROGRESS'),
    closed_total: countWith(referrals, 'status', 'CLOSED'),
    critical_open,
    high_open: countWith(waiting, 'priority', 'HIGH'),
    oldest_open_minutes,
    queue_critical: critical_open > 0 || oldest_open_minutes > LONGEST_WAIT_MINUTES,
  }
}

/** As in the list of alerts, one that was acknowledged is open no more. */
export function openAlerts(c: Context, state: ServerState) {
  const open = rowsInScope(c, state, 'alerts').filter(row => row.status === 'OPEN')
  return {
    open: open.length,
    critical_open: countWith(open, 'risk_level', 'CRITICAL'),
    high_open: countWith(open, 'risk_level', 'HIGH'),
  }
}

export function casesInPeriod(c: Context, state: ServerState) {
  return inPeriod(c, rowsInScope(c, state, 'secondary_screenings'), openedAt)
}

export function tallyCases(cases: CaseRow[]) {
  // Outcomes are normalized before they are compared, unlike the status and the risk level, which
  // are compared as stored. An outcome other than the four below shows up in `total` alone.
  const outcomes = cases.map(row => CASE_FIELD_NORMALIZERS.final_disposition(row.final_disposition))
  const endedAs = (outcome: string) => outcomes.filter(other => other === outcome).length
  return {
    total: cases.length,
    open: countWith(cases, 'case_status', 'OPEN'),
    in_progress: countWith(cases, 'case_status', 'IN_PROGRESS'),
    dispositioned: countWith(cases, 'case_status', 'DISPOSITIONED'),
    closed: countWith(cases, 'case_status', 'CLOSED'),
    referred: endedAs('REFERRED'),
    released: endedAs('RELEASED'),
    quarantined: endedAs('QUARANTINED'),
    isolated: endedAs('ISOLATED'),
    risk_high: countWith(cases, 'risk_level', 'HIGH'),
    risk_critical: countWith(cases, 'risk_level', 'CRITICAL'),
    avg_case_duration_minutes: averageMinutes(
      cases.map(row => [openedAt(row), parseSqlTimestamp(row.dispositioned_at)]),
    ),
  }
}

export function funnel(c: Context, state: ServerState) {
  const { total, symptomatic, referrals: referred } = tally(screenedInPeriod(c, state))
  const referrals = inPeriod(c, rowsInScope(c, state, 'notifications'), createdAt)
  const cases = casesInPeriod(c, state)
  // The first three counts come from the screenings of the period, the last two from cases opened
  // in it. A case may belong to a traveller screened earlier, so a later stage is not bound to be
  // smaller. Each rate is a share of all screened, not of the stage before: 10 cases among 200
  // travellers are 10 of 200, however many were referred.
  const stages: [stage: string, description: string, count: number][] = [
    ['screened', 'Travellers screened', total],
    ['symptomatic', 'With symptoms', symptomatic],
    ['referred', 'Referred', referred],
    ['examined', 'Cases opened', cases.length],
    ['decided', 'Cases decided', cases.filter(isFiled).length],
  ]
  return {
    funnel: stages.map(([stage, description, count]) => ({
      stage,
      description,
      count,
      rate: percentOf(count, total),
    })),
    notifications: {
      avg_pickup_minutes: averageMinutes(
        referrals.map(row => [createdAt(row), parseSqlTimestamp(row.opened_at)]),
      ),
      open: countWith(referrals, 'status', 'OPEN'),
      priority_critical: countWith(referrals, 'priority', 'CRITICAL'),
      priority_high: countWith(referrals, 'priority', 'HIGH'),
      priority_normal: countWith(referrals, 'priority', 'NORMAL'),
    },
    secondary_cases: tallyCases(cases),
  }
}

export function alertsSummary(c: Context, state: ServerState) {
  const alerts = inPeriod(c, rowsInScope(c, state, 'alerts'), createdAt)
  // Whatever is not marked RULE_BASED counts as raised by an officer: 5 of 12 leave 7.
  const rule_based = countWith(alerts, 'generated_from', 'RULE_BASED')
  // Keeps acknowledged alerts as well, unlike the `open` total, which counts the status OPEN
  // alone. Sorting newest first has to come before the cut to `RECENT_ALERTS`; it works on the
  // filtered copy, so `alerts` keeps its order.
  const latestOpen = alerts
    .filter(row => row.status !== 'CLOSED')
    .sort((a, b) => createdAt(b) - createdAt(a))
  return {
    totals: {
      total: alerts.length,
      open: countWith(alerts, 'status', 'OPEN'),
      acknowledged: countWith(alerts, 'status', 'ACKNOWLEDGED'),
      closed: countWith(alerts, 'status', 'CLOSED'),
      critical: countWith(alerts, 'risk_level', 'CRITICAL'),
      high: countWith(alerts, 'risk_level', 'HIGH'),
      rule_based,
      officer_raised: alerts.length - rule_based,
      avg_ack_minutes: averageMinutes(
        alerts.map(row => [createdAt(row), onServerClock(row.acknowledged_at)]),
      ),
    },
    recent_open: latestOpen.slice(0, RECENT_ALERTS).map(row => {
      const { risk_level, alert_title, alert_code, poe_code } = row
      // The syndrome stands on the case, not on the alert. Without a case or a classification it
      // becomes null, because JSON would drop an undefined field.
      const held = findById(state, 'secondary_screenings', row.secondary_screening_id)
      const syndrome_classification = held?.syndrome_classification ?? null
      return { risk_level, alert_title, alert_code, syndrome_classification, poe_code }
    }),
  }
}
