/*
 * Takes in aggregated reports and lists those within the caller's scope, page by page.
 */
import type { Hono } from 'hono'
import { findAccount } from '../accounts'
import { paged, refuseIncomplete, success } from '../answers'
import type { ReportFields } from '../rows/aggregated'
import { rowsInScope } from '../scope'
import { type Fields, keepNewest, type ServerState } from '../state'

export function aggregatedRoutes(app: Hono, state: ServerState) {
  app.post('/aggregated', async c => {
    const body = await c.req.json<ReportFields & Fields>()
    refuseIncomplete(c, body, ['client_uuid', 'submitted_by_user_id', 'period_start', 'period_end'])
    // Looked up from the submitting account and spread after the body, so it replaces any name
    // that was sent along.
    const submitted_by_name = findAccount(state.accounts, body.submitted_by_user_id)?.full_name
    return success(c, keepNewest(state, 'aggregated_submissions', { ...body, submitted_by_name }))
  })

  app.get('/aggregated', c => {
    const reports = rowsInScope(c, state, 'aggregated_submissions')
    // The latest period comes first; within the same period, the higher id does.
    reports.sort((a, b) => b.period_start.localeCompare(a.period_start) || b.id - a.id)
    return success(c, paged(c, reports))
  })
}
