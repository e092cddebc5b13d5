import type { Hono } from 'hono'
import { refuse, refuseIncomplete, success } from '../answers'
import { raiseAlert, type SentAlert } from '../rows/alerts'
import { findById, findByUuid, type ServerState, updateRow, versionOf } from '../state'

const REQUIRED = ['client_uuid', 'created_by_user_id', 'secondary_screening_id', 'alert_code']

/** The alerts that phones raise. */
export function alertRoutes(app: Hono, state: ServerState) {
  app.post('/alerts', async c => {
    const body = await c.req.json<SentAlert>()
    refuseIncomplete(c, body, REQUIRED)
    const parent = findById(state, 'secondary_screenings', body.secondary_screening_id)
    if (!parent) return refuse(c, 422, 'The parent case of this alert was not found.')
    const known = findByUuid(state, 'alerts', body.client_uuid)
    if (!known) return success(c, raiseAlert(state, parent, body))
    return success(c, versionOf(body) < versionOf(known) ? known : updateRow(known, body))
  })
}
