import type { Hono } from 'hono'
import { refuseIncomplete, success } from '../answers'
import { type Fields, keepNewest, type ServerState } from '../state'

export function aggregatedRoutes(app: Hono, state: ServerState) {
  app.post('/aggregated', async c => {
    const body = await c.req.json<Fields>()
    refuseIncomplete(c, body, ['client_uuid', 'submitted_by_user_id', 'period_start', 'period_end'])
    return success(c, keepNewest(state, 'aggregated_submissions', body))
  })
}
