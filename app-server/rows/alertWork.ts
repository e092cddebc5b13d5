/*
 * Carries out the work on an alert and keeps its timeline in step. Each operation takes a `Deed`,
 * changes the alert or adds a row that points to it, and writes an event through `logEvent` with
 * the same actor and time. Work on the alert itself revises its row in place, while tasks,
 * comments, evidence, breach reports and outcomes are rows of their own, found again with
 * `rowsOfAlert`. Whether a step is allowed is not decided here: callers settle that first, for
 * instance with `blockersOf` before closing.
 */
import type { AlertCloseCategory, FollowupTask } from '@/records/kinds/alert'
import type { RoutingLevel } from '@/records/kinds/codes'
import type { Account } from '../accounts'
import { type Fields, insertRow, type Row, reviseRow, rowsOf, type ServerState } from '../state'
import { serverTime } from '../time'
import type { AlertRow } from './alerts'

export interface TimelineEventFields {
  alert_id: number
  event_code: string
  event_category: 'WORKFLOW' | 'CLINICAL'
  severity: 'INFO' | 'WARN' | 'CRITICAL'
  summary: string
  actor_name: string | null
  actor_role: string | null
}

export interface TaskFields {
  alert_id: number
  action_code: string
  action_label: string | null
  status: FollowupTask['status']
  due_at: string | null
  /**
   * With 1, the task counts in `blockersOf` until it is completed or marked not applicable.
   */
  blocks_closure: 0 | 1
}

export type TaskRow = Row<'alert_followups'>

/** Somebody's work on an alert at one moment. Without an actor it is the server's own. */
export interface Deed {
  state: ServerState
  alert: AlertRow
  actor?: Account
  /**
   * Handed on to both the row and its event, so that the two tell of the same moment.
   */
  at?: number
}

export function rowsOfAlert<Table extends string>(
  state: ServerState,
  table: Table,
  alert: AlertRow,
) {
  return rowsOf(state, table).filter(row => row.alert_id === alert.id)
}

/**
 * The tasks that still stand in the way of closing; an empty list means none do.
 */
export function blockersOf(state: ServerState, alert: AlertRow) {
  return rowsOfAlert(state, 'alert_followups', alert).filter(
    task => task.blocks_closure && !isSettled(task.status),
  )
}

const isSettled = (status: TaskRow['status']) =>
  status === 'COMPLETED' || status === 'NOT_APPLICABLE'

/** Writes a line of the alert's timeline. */
export function logEvent(
  { state, alert, actor, at }: Deed,
  event_code: string,
  summary: string,
  more: Partial<TimelineEventFields> = {},
) {
  const by = { actor_name: actor?.full_name ?? null, actor_role: actor?.role_key ?? null }
  // `more` is spread last, so a caller can override the category, the severity and even the
  // actor's name and role.
  const event = { event_category: 'WORKFLOW', severity: 'INFO', ...by, ...more } as const
  insertRow(state, 'alert_timeline', { alert_id: alert.id, event_code, summary, ...event }, at)
}

export function acknowledgeAlert(deed: Deed) {
  const { alert, actor, at } = deed
  const id = actor?.id ?? null
  // Whoever acknowledges the alert also becomes its owner; without an actor both are null.
  const taken = { acknowledged_by_user_id: id, current_owner_user_id: id }
  reviseRow(alert, { status: 'ACKNOWLEDGED', acknowledged_at: serverTime(at), ...taken }, at)
  logEvent(deed, 'ACKNOWLEDGED', 'Alert acknowledged')
}

export function closeAlert(deed: Deed, category: AlertCloseCategory, note: string | null) {
  const { alert, actor, at } = deed
  // The category is kept on the alert only; the timeline's summary carries just the note, if there
  // is one.
  const why = { closed_by_user_id: actor?.id ?? null, close_category: category, close_note: note }
  reviseRow(alert, { status: 'CLOSED', closed_at: serverTime(at), ...why }, at)
  logEvent(deed, 'CLOSED', note ? `Alert closed: ${note}` : 'Alert closed')
}

export function escalateAlert(deed: Deed, level: RoutingLevel, reason: string) {
  // Routing and owning level move together. The status and the owning user stay, so an
  // acknowledged alert remains acknowledged after it is escalated.
  reviseRow(deed.alert, { routed_to_level: level, current_owner_level: level }, deed.at)
  logEvent(deed, 'ESCALATED', `Escalated to ${level}: ${reason}`, { severity: 'WARN' })
}

export function addTask(deed: Deed, task: Omit<TaskFields, 'alert_id'> & Fields) {
  // `alert_id` comes after the spread, so a value among the sent fields cannot attach the task to
  // another alert.
  const fields = { ...task, alert_id: deed.alert.id }
  logEvent(deed, 'TASK_ADDED', task.action_label ?? task.action_code)
  return insertRow(deed.state, 'alert_followups', fields, deed.at)
}

export function moveTask(deed: Deed, task: TaskRow, status: TaskRow['status'], reason?: string) {
  // Repeating a status writes nothing, which keeps the first time stamp and avoids a second event.
  if (task.status === status) return task
  const time = serverTime(deed.at)
  // A settled status stamps the end and any other the start, so moving a completed task back sets
  // `started_at` anew and leaves `completed_at` as it was.
  const stamp = isSettled(status) ? { completed_at: time } : { started_at: time }
  const summary = [task.action_label ?? task.action_code, reason].filter(Boolean).join(': ')
  logEvent(deed, `TASK_${status}`, summary)
  return reviseRow(task, { status, ...stamp }, deed.at)
}

export function addComment(deed: Deed, body_text: string, sent: Fields = {}) {
  const { state, alert, actor, at } = deed
  // Spread after `sent` below, so the author is the actor even if the request names another.
  const author = { author_user_id: actor?.id, author_name: actor?.full_name }
  logEvent(deed, 'COMMENT_ADDED', body_text)
  return insertRow(
    state,
    'alert_comments',
    { ...sent, ...author, body_text, alert_id: alert.id },
    at,
  )
}

export function addEvidence(deed: Deed, item: Fields) {
  // Here the item comes after the uploader's name and may replace it, unlike the author of a
  // comment; `alert_id` still cannot be replaced.
  const fields = { uploader_name: deed.actor?.full_name, ...item, alert_id: deed.alert.id }
  logEvent(deed, 'EVIDENCE_ADDED', String(item.title))
  return insertRow(deed.state, 'alert_evidence', fields, deed.at)
}

export function addBreachReport(deed: Deed, report: Fields) {
  // OPEN is only a default: a report that brings its own status keeps it.
  const fields = { status: 'OPEN', ...report, alert_id: deed.alert.id }
  logEvent(deed, 'BREACH_LOGGED', String(report.root_cause_text), { severity: 'WARN' })
  return insertRow(deed.state, 'alert_breach_reports', fields, deed.at)
}

/** The last one recorded is the alert's outcome. */
export function recordOutcome(deed: Deed, outcome: Fields) {
  // Outcomes are added and never revised, so earlier classifications stay on record.
  const summary = `Case classified as ${outcome.case_classification}`
  logEvent(deed, 'CASE_OUTCOME_RECORDED', summary, { event_category: 'CLINICAL' })
  return insertRow(deed.state, 'alert_outcomes', { ...outcome, alert_id: deed.alert.id }, deed.at)
}
