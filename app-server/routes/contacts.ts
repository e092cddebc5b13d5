import type { Hono } from 'hono'
import { refuseIncomplete, success } from '../answers'
import { type Fields, insertRow, type ServerState } from '../state'

export function contactRoutes(app: Hono, state: ServerState) {
  app.post('/poe-contacts', async c => {
    const body = await c.req.json<Fields>()
    refuseIncomplete(c, body, ['user_id', 'poe_code', 'level', 'full_name'])
    return success(c, insertRow(state, 'poe_notification_contacts', body))
  })
}
