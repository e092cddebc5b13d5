import type { ServerAlertRow } from '@/records/kinds/alert'
import { guessClockMode, parseTimestamp } from '@/records/time/timestamps'
import { localDateKey } from '@/records/time/timeText'
import { tKnown } from '@/shell/language/translate'
import { type DayGroup, dayLabel } from '@/shell/lists/dayGroups'
import { hasEveryWord } from '@/shell/lists/matchesSearch'
import { RISK_RANK, riskRank } from '../alertRow'
import { HOUR_MS, slaChip } from '../escalation/timeliness'

/** An alert with what the list asks of it at every keystroke, worked out once. */
export interface ListedAlert extends Pick<ServerAlertRow, 'id' | 'client_uuid'> {
  alert: ServerAlertRow
  /** When it was created, in epoch milliseconds; 0 when that cannot be read. */
  createdMs: number
  /** The phone's date of it; then empty. */
  day: string
  isOpen: boolean
  isClosed: boolean
  isUnsent: boolean
  rank: number
  /** When the target of its present stage runs out; never for a closed alert. */
  overdueFrom: number
  /** In small letters, one for each field: no search matches across two. */
  searchTexts: string[]
}

export interface AlertFilters {
  status: ServerAlertRow['status'] | null
  risk: ServerAlertRow['risk_level']
  overdue: boolean
}

export const NO_FILTERS: AlertFilters = { status: null, risk: null, overdue: false }

const isUnsentAlert = (alert: ServerAlertRow) => !alert.id && alert.sync_status !== 'SYNCED'

export function listAlert(alert: ServerAlertRow): ListedAlert {
  const { id, client_uuid, alert_code, alert_title, poe_code, syndrome, top_disease_name } = alert
  const traveller = alert.traveler_full_name || alert.traveler_name
  const disease = top_disease_name ?? ''
  const searched = [
    traveller,
    disease,
    tKnown(disease),
    alert_code,
    alert_title,
    poe_code,
    syndrome,
  ]
  const now = Date.now()
  const createdMs = parseTimestamp(alert.created_at, guessClockMode(alert))
  return {
    id,
    client_uuid,
    alert,
    createdMs,
    day: localDateKey(createdMs),
    isOpen: alert.status === 'OPEN',
    isClosed: alert.status === 'CLOSED',
    isUnsent: isUnsentAlert(alert),
    rank: riskRank(alert),
    overdueFrom: now + (slaChip(alert, now).remaining_hrs ?? Infinity) * HOUR_MS,
    searchTexts: searched.filter(Boolean).map(text => String(text).toLowerCase()),
  }
}

export function compareAlertsForList(a: ListedAlert, b: ListedAlert) {
  return Number(a.isClosed) - Number(b.isClosed) || b.rank - a.rank
}

/** The words may stand in any order: a passport has the surname first. */
export function searchAlerts(rows: readonly ListedAlert[], search: string) {
  const sought = search.trim()
  const isFound = hasEveryWord(sought)
  return sought ? rows.filter(row => row.searchTexts.some(isFound)) : rows
}

/** The rows that pass, and how many would with each counter's filter on top; all in one pass. */
export function filterAlerts(
  rows: readonly ListedAlert[],
  { status, risk, overdue }: AlertFilters,
  now: number,
) {
  const passed: ListedAlert[] = []
  const counters = { total: rows.length, critical: 0, high: 0, overdue: 0, closed: 0 }
  for (const row of rows) {
    const isOverdue = row.overdueFrom <= now
    const byStatus = !status || row.alert.status === status
    const byRisk = !risk || row.alert.risk_level === risk
    const byTime = !overdue || isOverdue
    if (byStatus && byTime && row.rank === RISK_RANK.CRITICAL) counters.critical += 1
    if (byStatus && byTime && row.rank === RISK_RANK.HIGH) counters.high += 1
    if (byStatus && byRisk && isOverdue) counters.overdue += 1
    if (byRisk && byTime && row.isClosed) counters.closed += 1
    if (byStatus && byRisk && byTime) passed.push(row)
  }
  return { passed, counters }
}

/** The rows of each day, the newest day first. A row without a day is in none. */
export function rowsByDay(rows: readonly ListedAlert[]) {
  const days = new Map<string, ListedAlert[]>()
  for (const row of rows) {
    const sameDay = days.get(row.day)
    if (sameDay) sameDay.push(row)
    else if (row.day) days.set(row.day, [row])
  }
  return [...days].sort(([a], [b]) => (a < b ? 1 : -1))
}

function dayGroupLabel(day: string) {
  return dayLabel(new Date(parseTimestamp(day, 'wall')), { weekday: true, year: true })
}

/** The groups that hold the first `count` rows. */
export function firstGroups(days: ReturnType<typeof rowsByDay>, count: number) {
  const groups: DayGroup<ListedAlert>[] = []
  let room = count
  for (const [key, rows] of days) {
    if (room <= 0) break
    groups.push({ key, label: dayGroupLabel(key), items: rows.slice(0, room), total: rows.length })
    room -= rows.length
  }
  return groups
}
