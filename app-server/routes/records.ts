/*
 * Takes records over HTTP and keeps them in the tables of the shared server state. A handler that
 * creates a record checks the required fields before it stores anything; a case must then find its
 * screening, and an alert its case, so parents have to arrive first. The `client_uuid` tells
 * whether a record was sent before, and `record_version` decides which copy wins. Screenings can
 * also create a referral, which is found again by the uuid of its screening.
 */
import { randomUUID } from 'node:crypto'
import type { Context, Hono } from 'hono'
import { SERVER_UTC_OFFSET_MS } from '@/records/timestamps'
import { refuse, success } from '../answers'
import { findByUuid, insertRow, type Row, rowsOf, type ServerState } from '../state'

/**
 * The type given to `c.req.json` is not checked at run time, so values stay `unknown` until a
 * handler tests them.
 */
type Fields = Record<string, unknown>

/** The server writes its own wall-clock time, without a zone. */
export function serverTime(now = Date.now()) {
  // The instant is shifted first and then printed as UTC, so the printed digits are local time.
  // With an offset of two hours, 10:00:00.000Z comes out as 12:00:00; the slice cuts off the
  // milliseconds and the Z.
  return new Date(now + SERVER_UTC_OFFSET_MS).toISOString().slice(0, 19).replace('T', ' ')
}

/**
 * Both ids are compared as text because a path parameter is a string, so a stored 7 matches '7'.
 */
export function findById(state: ServerState, table: string, id: unknown) {
  return rowsOf(state, table).find(row => String(row.id) === String(id))
}

/** Takes the records that phones send. The tables bear the names of the phone's stores. */
export function recordRoutes(app: Hono, state: ServerState) {
  screeningRoutes(app, state)
  caseRoutes(app, state)
  alertRoutes(app, state)

  app.post('/poe-contacts', async c => {
    const body = await c.req.json<Fields>()
    // The check gives a finished response or undefined, which is why `??` can go on to store the
    // record.
    const incomplete = refuseIncomplete(c, body, ['user_id', 'poe_code', 'level', 'full_name'])
    return incomplete ?? success(c, insertRow(state, 'poe_notification_contacts', body))
  })

  app.post('/aggregated', async c => {
    const body = await c.req.json<Fields>()
    const required = ['client_uuid', 'submitted_by_user_id', 'period_start', 'period_end']
    const incomplete = refuseIncomplete(c, body, required)
    return incomplete ?? success(c, keepNewest(state, 'aggregated_submissions', body))
  })
}

function screeningRoutes(app: Hono, state: ServerState) {
  app.post('/primary-screenings', async c => {
    const body = await c.req.json<Fields>()
    const required = ['client_uuid', 'captured_by_user_id', 'gender', 'captured_at', 'poe_code']
    const incomplete = refuseIncomplete(c, body, required)
    if (incomplete) return incomplete
    const known = findByUuid(state, 'primary_screenings', body.client_uuid)
    // Only a higher version goes further: with version 2 stored, a sent 1 or 2 gets 409 together
    // with the stored id. A body without a version counts as 1.
    if (known && versionOf(known) >= versionOf(body)) {
      return refuse(c, 409, 'This screening was received before.', { id: known.id })
    }
    const screening = keepNewest(state, 'primary_screenings', body)
    // The screening must be stored first, since the referral copies its uuid and place. The
    // notification is added to the answer alone, not to the stored row.
    const notification = body.symptoms_present ? referralOf(state, screening) : undefined
    return success(c, { ...screening, notification })
  })

  // A pass that is scanned again keeps its first screening.
  app.post('/self-screenings/:ref/route', async c => {
    const body = await c.req.json<Fields>()
    const captured_by_user_id = c.req.query('user_id')
    const public_ref = c.req.param('ref')
    // The user from the query is spread last, so it replaces a `captured_by_user_id` in the body.
    const incomplete = refuseIncomplete(c, { ...body, captured_by_user_id }, [
      'client_uuid',
      'captured_by_user_id',
    ])
    if (incomplete) return incomplete
    const earlier = rowsOf(state, 'self_screen_routes').find(row => row.public_ref === public_ref)
    // The flag goes onto a copy, so the stored route never carries it.
    if (earlier) return success(c, { ...earlier, already_routed: true })

    // The sent `client_uuid` names the route, so the screening needs a uuid of its own.
    const screening = insertRow(state, 'primary_screenings', {
      client_uuid: randomUUID(),
      captured_by_user_id,
      captured_at: serverTime(),
      symptoms_present: body.force_refer ? 1 : 0,
    })
    // The referral comes before the route because the route stores its ids and derives
    // `next_action` from it.
    const referral = body.force_refer ? referralOf(state, screening) : undefined
    const route = insertRow(state, 'self_screen_routes', {
      client_uuid: body.client_uuid,
      public_ref,
      primary_screening_id: screening.id,
      next_action: referral ? 'REFER' : 'CLEARED',
      referral: referral && {
        notification_uuid: referral.client_uuid,
        notification_id: referral.id,
      },
    })
    return success(c, route)
  })
}

/** The referral of a traveller with symptoms; it is made with the first version of the screening. */
function referralOf(state: ServerState, screening: Row): Row {
  // Here `primary_screening_id` holds the uuid of the screening, whereas a row of
  // `self_screen_routes` holds the row id under the same name.
  const { client_uuid: primary_screening_id } = screening
  const known = rowsOf(state, 'notifications').find(
    row => row.primary_screening_id === primary_screening_id,
  )
  return (
    known ??
    insertRow(state, 'notifications', {
      client_uuid: randomUUID(),
      primary_screening_id,
      notification_type: 'SECONDARY_REFERRAL',
      status: 'OPEN',
      poe_code: screening.poe_code,
      created_at: serverTime(),
    })
  )
}

function caseRoutes(app: Hono, state: ServerState) {
  const table = 'secondary_screenings'

  app.post('/secondary-screenings', async c => {
    const body = await c.req.json<Fields>()
    const required = ['client_uuid', 'notification_id', 'primary_screening_id', 'opened_by_user_id']
    const incomplete = refuseIncomplete(c, body, required)
    if (incomplete) return incomplete
    // The parent is looked up by uuid, so the phone can name a screening without knowing its id on
    // the server.
    if (!findByUuid(state, 'primary_screenings', body.primary_screening_id)) {
      return refuse(c, 422, 'The parent screening of this case was not found.')
    }
    const known = findByUuid(state, table, body.client_uuid)
    // A case that is sent again is answered as it is stored, without merging the body. For a new
    // one the status is spread last and overrides whatever status was sent.
    return success(c, known ?? insertRow(state, table, { ...body, case_status: 'IN_PROGRESS' }))
  })

  app.get('/secondary-screenings/:id', c => {
    const held = findById(state, table, c.req.param('id'))
    return held ? success(c, held) : refuse(c, 404, 'Case not found.')
  })

  app.post('/secondary-screenings/:id/sync', async c => {
    const held = findById(state, table, c.req.param('id'))
    if (!held) return refuse(c, 404, 'Case not found.')
    const body = await c.req.json<Fields>()
    // A version of exactly 0 carries a status alone: no other field is taken and the stored
    // version stays. This has to come before the version test, where `versionOf` would turn 0 into
    // 1.
    if (body.record_version === 0) {
      held.case_status = body.case_status
      return success(c, held)
    }
    const stored_version = versionOf(held)
    // With version 3 stored and 2 sent, the phone gets the stored case back as a success marked
    // stale. Equal versions go on.
    if (stored_version > versionOf(body)) {
      return success(c, held, { meta: { stale_write: true, stored_version } })
    }
    // Since the stale test ran first, this refusal only meets pushes that are at least as new as
    // the closed case.
    if (held.case_status === 'CLOSED' || held.case_status === 'DISPOSITIONED') {
      const { id: case_id, case_status: current_status } = held
      return refuse(c, 409, 'This case is closed.', { case_id, current_status })
    }
    // The merge changes the stored row itself; fields that the body leaves out keep their values.
    return success(c, Object.assign(held, body))
  })
}

function alertRoutes(app: Hono, state: ServerState) {
  app.post('/alerts', async c => {
    const body = await c.req.json<Fields>()
    const required = ['client_uuid', 'created_by_user_id', 'secondary_screening_id', 'alert_code']
    const incomplete = refuseIncomplete(c, body, required)
    if (incomplete) return incomplete
    // Unlike a case, which names its screening by uuid, an alert names its case by row id.
    if (!findById(state, 'secondary_screenings', body.secondary_screening_id)) {
      return refuse(c, 422, 'The parent case of this alert was not found.')
    }
    // OPEN is only a default: a status in the body replaces it.
    return success(c, keepNewest(state, 'alerts', body, { status: 'OPEN' }))
  })

  app.post('/alerts/:id/followups', async c => {
    const alert = findById(state, 'alerts', c.req.param('id'))
    if (!alert) return refuse(c, 404, 'Alert not found.')
    const body = await c.req.json<Fields>()
    const required = ['client_uuid', 'created_by_user_id', 'action_code']
    const incomplete = refuseIncomplete(c, body, required)
    // The alert in the path wins over any `alert_id` in the body.
    const followup = { ...body, alert_id: alert.id }
    return incomplete ?? success(c, keepNewest(state, 'alert_followups', followup))
  })
}

function versionOf({ record_version }: Fields) {
  // A missing, zero or non-numeric version counts as 1, while the text '3' counts as 3.
  return Number(record_version) || 1
}

/** A record that is here already keeps its id and only gives way to a version that is not older. */
function keepNewest(state: ServerState, table: string, body: Fields, atFirst: Fields = {}): Row {
  const known = findByUuid(state, table, body.client_uuid)
  if (!known) {
    // The spread order lets the body override the defaults, and the server's receipt time override
    // the body.
    return insertRow(state, table, { ...atFirst, ...body, server_received_at: serverTime() })
  }
  // An equal version is merged too, so sending the same record twice does no harm to its row
  // count.
  return versionOf(body) < versionOf(known) ? known : Object.assign(known, body)
}

/** Refuses a record that lacks a field; answers nothing when it is complete. */
function refuseIncomplete(c: Context, body: Fields, required: string[]) {
  // Undefined, null and the empty string count as missing; 0 and false are values and pass.
  const missing = required.filter(field => (body[field] ?? '') === '')
  if (missing.length === 0) return undefined
  // Each field gets a list of messages, as in gender: ['The gender field is required.'].
  const errors = missing.map(field => [field, [`The ${field} field is required.`]])
  return refuse(c, 422, `The given data was invalid (${missing.join(', ')}).`, {
    validation_errors: Object.fromEntries(errors),
  })
}
