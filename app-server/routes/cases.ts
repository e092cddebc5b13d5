/*
 * Opens cases, finds them and saves the changes that phones send. Opening needs a known parent
 * screening. The two patch routes go through caseToChange, which checks the area and that the case
 * is not filed, and they raise the stored version by one themselves. Sync instead compares the
 * phone's version with the stored one and then writes the phone's body. Changes to an existing
 * case all end in saveCase.
 */
import type { Context, Hono } from 'hono'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { refusal, refuse, refuseIncomplete, success } from '../answers'
import {
  type CaseFields,
  type CaseRow,
  caseOf,
  isFiled,
  openCase,
  saveCase,
  screeningUuidOf,
} from '../rows/cases'
import { findScreening } from '../rows/screenings'
import { findInScope, isInScope, userOf } from '../scope'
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
    // A repeated opening returns the stored case as it stands and applies nothing from the repeat.
    return success(c, known ?? openCase(state, screening, body))
  })

  app.get('/secondary-screenings/by-notification/:uuid', c => {
    const user = userOf(c, state)
    // The path holds the uuid of a notification, so this goes from the notification to its
    // screening and from there to the case.
    const held = caseOf(state, screeningUuidOf(state, c.req.param('uuid')))
    // A case outside the user's area gets the same 404 as a referral without a case.
    if (!held || !isInScope(user, held)) return refuse(c, 404, 'This referral has no case.')
    return success(c, held)
  })

  app.patch('/secondary-screenings/:id', async c => {
    const { held, body } = await caseToChange(c, state)
    // Only these two fields are taken from the body, so this route cannot change the status or the
    // version at will.
    const { final_disposition, disposition_details } = body
    const record_version = versionOf(held) + 1
    return success(
      c,
      saveCase(state, held, { final_disposition, disposition_details, record_version }),
    )
  })

  app.patch('/secondary-screenings/:id/status', async c => {
    const { held, body } = await caseToChange(c, state)
    refuseIncomplete(c, body, ['case_status'])
    const { case_status } = body
    // Tied to the status: CLOSED stamps the present time and any other status clears it.
    const closed_at = case_status === 'CLOSED' ? sqlTimestampNow() : null
    const record_version = versionOf(held) + 1
    return success(c, saveCase(state, held, { case_status, closed_at, record_version }))
  })

  app.get('/secondary-screenings/:id', c => {
    const held = findById(state, TABLE, c.req.param('id'))
    return held ? success(c, held) : refuse(c, 404, 'Case not found.')
  })

  app.post('/secondary-screenings/:id/sync', async c => {
    const held = findById(state, TABLE, c.req.param('id'))
    if (!held) return refuse(c, 404, 'Case not found.')
    const body = await c.req.json<Partial<CaseRow>>()
    // Has to stand before the version comparison, which would call 0 stale against any higher
    // stored version. Only the status is taken from such a body.
    if (body.record_version === 0) {
      return success(c, saveCase(state, held, { case_status: body.case_status }))
    }
    const stored_version = versionOf(held)
    // A late write is answered as a success with the stored case: 3 sent against a stored 4
    // returns version 4 and stale_write, and changes nothing. Equal versions go on.
    if (stored_version > versionOf(body)) {
      return success(c, held, { meta: { stale_write: true, stored_version } })
    }
    // Comes after the stale check, so an old write to a filed case receives the stored row and not
    // a 409.
    if (isFiled(held)) {
      const { id: case_id, case_status: current_status } = held
      return refuse(c, 409, 'This case is closed.', { case_id, current_status })
    }
    return success(c, saveCase(state, held, body))
  })
}

/** A case in the area of the body's user. Ends the route with a 409 when it is filed. */
async function caseToChange(c: Context, state: ServerState) {
  // The body is read before the lookup because it names the user whose area decides.
  const body = await c.req.json<Partial<CaseRow>>()
  const held = findInScope(c, state, TABLE, { outside: 403, user: userOf(c, state, body.user_id) })
  if (isFiled(held)) throw refusal(c, 409, 'This case is closed.')
  return { held, body }
}
