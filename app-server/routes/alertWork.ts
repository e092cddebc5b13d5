/*
 * Registers the routes that add tasks, comments, evidence, an outcome and breach reports to an
 * alert, and that move its tasks on. A handler gets a deed on the alert, validates what was sent
 * and hands both to a function that writes the row. Routes that create a row under a client_uuid
 * look for that uuid first, so a request sent twice is answered with the stored row. Task routes
 * have only a task id in their path and reach the alert through deedOnTask.
 */
import type { Context, Hono } from 'hono'
import type { Feature } from '@/records/access/permissions'
import { isFlagSet, looseText } from '@/records/values'
import { refusal, refuseIncomplete, success } from '../answers'
import {
  addBreachReport,
  addComment,
  addEvidence,
  addTask,
  moveTask,
  recordOutcome,
  type TaskRow,
} from '../rows/alertWork'
import { userOf } from '../scope'
import { type Fields, findById, findByUuid, type ServerState } from '../state'
import { deedOf } from './alertAccess'

/**
 * Resolving a blocker accepts only these. They are spread into TASK_STATUSES, so a status added
 * here is also accepted when a task is created or moved.
 */
const SETTLED: TaskRow['status'][] = ['COMPLETED', 'NOT_APPLICABLE']
const TASK_STATUSES: TaskRow['status'][] = ['PENDING', 'IN_PROGRESS', 'BLOCKED', ...SETTLED]

/**
 * Compares strictly, so 'completed' or a missing status is refused with 422. Returning the listed
 * candidate, not the sent value, is what turns an unknown into a task status.
 */
function statusAmong(c: Context, allowed: TaskRow['status'][], sent: unknown) {
  const status = allowed.find(candidate => candidate === sent)
  if (!status) throw refusal(c, 422, 'The given data was invalid (status).')
  return status
}

/** Tasks, comments, evidence, outcome and breach reports. What was sent before gives its first row. */
export function alertWorkRoutes(app: Hono, state: ServerState) {
  // Searches one table only, so the same uuid may occur in comments and in evidence. Callers
  // return the row it finds unchanged, whatever else the repeat contains.
  const sentBefore = (table: string, body: Fields) => findByUuid(state, table, body.client_uuid)

  function deedOnTask(c: Context, byRole: Feature) {
    // Called for its check alone. It runs before the lookup, so an unknown user is refused as such
    // and not told whether the task exists.
    userOf(c, state)
    const task = findById(state, 'alert_followups', c.req.param('id'))
    if (!task) throw refusal(c, 404, 'Task not found.')
    // The id in the path is the task's, so the alert's id has to be handed over explicitly.
    return { task, deed: deedOf(c, state, { byRole, alertId: task.alert_id }) }
  }

  app.post('/alerts/:id/followups', async c => {
    const body = await c.req.json<Fields>()
    refuseIncomplete(c, body, ['client_uuid', 'created_by_user_id', 'action_code'])
    // The user is the one whom the body names as creator, and the permission is checked for that
    // person.
    const userId = body.created_by_user_id
    const deed = deedOf(c, state, { byRole: 'alerts.followup.complete', userId })
    // The spread comes first so that the cleaned fields after it win over the raw ones. An empty
    // label or due time becomes null, a missing status becomes PENDING, and the flag becomes 1 or
    // 0.
    const task = {
      ...body,
      action_code: looseText(body.action_code),
      action_label: looseText(body.action_label) || null,
      status: statusAmong(c, TASK_STATUSES, body.status ?? 'PENDING'),
      due_at: looseText(body.due_at) || null,
      blocks_closure: isFlagSet(body.blocks_closure) ? 1 : 0,
    } as const
    return success(c, sentBefore('alert_followups', body) ?? addTask(deed, task))
  })

  app.patch('/alert-followups/:id', async c => {
    const body = await c.req.json<Fields>()
    const { deed, task } = deedOnTask(c, 'alerts.followup.complete')
    return success(c, moveTask(deed, task, statusAmong(c, TASK_STATUSES, body.status)))
  })

  app.post('/alert-followups/:id/resolve-blocker', async c => {
    const body = await c.req.json<Fields>()
    const { deed, task } = deedOnTask(c, 'alerts.blocker.resolve')
    refuseIncomplete(c, body, ['reason'])
    const status = statusAmong(c, SETTLED, body.resolution)
    // Set after the status was checked, so a refused resolution leaves the evidence alone. Sending
    // none keeps the earlier reference.
    task.evidence_ref = body.evidence_ref ?? task.evidence_ref
    return success(c, moveTask(deed, task, status, looseText(body.reason)))
  })

  app.post('/alerts/:id/case-outcome', async c => {
    const body = await c.req.json<Fields>()
    const deed = deedOf(c, state, { atLevel: 'alerts.outcome.record' })
    refuseIncomplete(c, body, ['case_classification'])
    return success(c, recordOutcome(deed, body))
  })

  app.post('/alerts/:id/comments', async c => {
    const sent = await c.req.json<Fields>()
    const deed = deedOf(c, state, { byRole: 'alerts.comment' })
    refuseIncomplete(c, sent, ['client_uuid', 'body'])
    // The field named body is the comment's text. It is taken out of the rest because addComment
    // receives it separately.
    const { body, ...rest } = sent
    return success(c, sentBefore('alert_comments', sent) ?? addComment(deed, looseText(body), rest))
  })

  app.post('/alerts/:id/evidence', async c => {
    const body = await c.req.json<Fields>()
    const deed = deedOf(c, state, { byRole: 'alerts.evidence.upload' })
    refuseIncomplete(c, body, ['client_uuid', 'title'])
    return success(c, sentBefore('alert_evidence', body) ?? addEvidence(deed, body))
  })

  app.post('/alerts/:id/breach-report', async c => {
    const body = await c.req.json<Fields>()
    const deed = deedOf(c, state, { atLevel: 'alerts.breach.log' })
    refuseIncomplete(c, body, ['client_uuid', 'phase', 'root_cause_text', 'mitigation_plan'])
    return success(c, sentBefore('alert_breach_reports', body) ?? addBreachReport(deed, body))
  })
}
