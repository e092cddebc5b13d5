import type { Hono } from 'hono'
import { refuse, refuseIncomplete, success } from '../answers'
import { type CaseFields, type CaseRow, isFiled, openCase, saveCase } from '../rows/cases'
import { findScreening } from '../rows/screenings'
import { type Fields, findById, findByUuid, type ServerState, versionOf } from '../state'

const TABLE = 'secondary_screenings'
const REQUIRED = ['client_uuid', 'notification_id', 'primary_screening_id', 'opened_by_user_id']

/** A phone first opens its case, and then sends it whole as often as it changes. */
export function caseRoutes(app: Hono, state: ServerState) {
  app.post('/secondary-screenings', async c => {
    const body = await c.req.json<CaseFields & Fields>()
    refuseIncomplete(c, body, REQUIRED)
    const screening = findScreening(state, body.primary_screening_id)
    if (!screening) return refuse(c, 422, 'The parent screening of this case was not found.')
    const known = findByUuid(state, TABLE, body.client_uuid)
    return success(c, known ?? openCase(state, screening, body))
  })

  app.get('/secondary-screenings/:id', c => {
    const held = findById(state, TABLE, c.req.param('id'))
    return held ? success(c, held) : refuse(c, 404, 'Case not found.')
  })

  app.post('/secondary-screenings/:id/sync', async c => {
    const held = findById(state, TABLE, c.req.param('id'))
    if (!held) return refuse(c, 404, 'Case not found.')
    const body = await c.req.json<Partial<CaseRow>>()
    if (body.record_version === 0) {
      return success(c, saveCase(state, held, { case_status: body.case_status }))
    }
    const stored_version = versionOf(held)
    if (stored_version > versionOf(body)) {
      return success(c, held, { meta: { stale_write: true, stored_version } })
    }
    if (isFiled(held)) {
      const { id: case_id, case_status: current_status } = held
      return refuse(c, 409, 'This case is closed.', { case_id, current_status })
    }
    return success(c, saveCase(state, held, body))
  })
}
