/*
 * Decides which alerts each tab of the screen shows, in what order, and which actions a user has
 * on them. `sortIntoTabs` gets the alerts, the user and the time as arguments, so equal input
 * gives equal tabs. The tab list is the source of the `CaseTab` type, which keys both the empty
 * texts and the sorted result.
 */
import { canActOnAlert } from '@/records/access/permissions'
import type { SessionUser } from '@/records/access/session'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { riskRank } from '../alertRow'
import { slaChip } from '../escalation/timeliness'
import { isAtRisk } from './caseTimes'

export const CASE_TABS = [
  { id: 'action', label: 'Needs me', tone: 'warning' },
  { id: 'open', label: 'Open', tone: 'warning' },
  { id: 'mine', label: 'Mine', tone: undefined },
  { id: 'sla', label: 'SLA risk', tone: 'danger' },
] as const

/**
 * Taken from the list, so a new tab does not compile until it has an empty text and a sorted list.
 */
export type CaseTab = (typeof CASE_TABS)[number]['id']

export const EMPTY_TABS: Record<CaseTab, { title: string; sub: string }> = {
  action: {
    title: 'Nothing needs you right now',
    sub: 'Alerts you can acknowledge, or already hold, appear here first.',
  },
  open: { title: 'All clear', sub: 'No open alerts in your scope. Pull down to refresh.' },
  mine: {
    title: 'Nothing assigned',
    sub: 'Alerts you acknowledge or are assigned to appear here.',
  },
  sla: { title: 'Within SLA', sub: 'All active alerts are within the 7-1-7 response windows.' },
}

/**
 * Larger than any real number of hours left, which puts alerts without a deadline last.
 */
const NO_DEADLINE_HOURS = 1_000_000_000

export const mayAcknowledge = (user: SessionUser, alert: ServerAlertRow) =>
  alert.status === 'OPEN' && canActOnAlert('alerts.acknowledge', user, alert)

export const mayClose = (user: SessionUser, alert: ServerAlertRow) =>
  alert.status !== 'CLOSED' && canActOnAlert('alerts.close', user, alert)

/**
 * Works out the hours once for each alert, not at every comparison.
 */
function mostOverdueFirst(alerts: ServerAlertRow[], now: number) {
  return alerts
    .map(alert => ({ alert, hours: slaChip(alert, now).remaining_hrs ?? NO_DEADLINE_HOURS }))
    .sort((a, b) => a.hours - b.hours)
    .map(({ alert }) => alert)
}

/** The alerts of each tab in their order; those that tie stay as they came. */
export function sortIntoTabs(
  alerts: readonly ServerAlertRow[],
  user: SessionUser,
  now: number,
): Record<CaseTab, ServerAlertRow[]> {
  // Both sides become numbers, so an id of "6" matches 6.
  const isMine = (alert: ServerAlertRow) =>
    [alert.acknowledged_by_user_id, alert.current_owner_user_id]
      .map(Number)
      .includes(Number(user.id))
  // A holder sees the alert until it is closed, even without the right to acknowledge.
  const needsMe = (alert: ServerAlertRow) =>
    mayAcknowledge(user, alert) || (alert.status !== 'CLOSED' && isMine(alert))
  // Sorts a copy, as the given list is read-only. Filtering keeps the order, so one sort serves
  // three tabs.
  const byRisk = [...alerts].sort((a, b) => riskRank(b) - riskRank(a))
  return {
    action: mostOverdueFirst(alerts.filter(needsMe), now),
    open: byRisk.filter(alert => alert.status === 'OPEN'),
    mine: byRisk.filter(isMine),
    sla: byRisk.filter(alert => isAtRisk(alert, now)),
  }
}
