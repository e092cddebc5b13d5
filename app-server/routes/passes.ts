import { randomUUID } from 'node:crypto'
import type { Hono } from 'hono'
import { refuseIncomplete, success } from '../answers'
import { refer } from '../rows/referrals'
import { PASS_DEVICE } from '../rows/screenings'
import { userOf } from '../scope'
import { type Fields, insertRow, rowsOf, type ServerState } from '../state'
import { serverTime } from '../time'

const MATCHED_FIELDS = ['document_number', 'nationality', 'date_of_birth']

/** The passes that travellers get for screening themselves before the journey. */
export function passRoutes(app: Hono, state: ServerState) {
  app.post('/self-screenings/match', async c => {
    const traveller = await c.req.json<Fields>()
    userOf(c, state, traveller.user_id)
    const [pass, another] = rowsOf(state, 'self_screenings').filter(row =>
      MATCHED_FIELDS.every(field => row[field] === traveller[field]),
    )
    if (!pass) return success(c, { match: 'none' })
    return success(c, another ? { match: 'many' } : { match: 'one', public_ref: pass.public_ref })
  })

  // A pass that is scanned again keeps its first screening.
  app.post('/self-screenings/:ref/route', async c => {
    const body = await c.req.json<Fields>()
    const captured_by_user_id = c.req.query('user_id')
    const public_ref = c.req.param('ref')
    refuseIncomplete(c, { ...body, captured_by_user_id }, ['client_uuid', 'captured_by_user_id'])
    const earlier = rowsOf(state, 'self_screen_routes').find(row => row.public_ref === public_ref)
    if (earlier) return success(c, { ...earlier, already_routed: true })

    const screening = insertRow(state, 'primary_screenings', {
      client_uuid: randomUUID(),
      captured_by_user_id,
      captured_at: serverTime(),
      device_id: PASS_DEVICE,
      public_ref,
      symptoms_present: body.force_refer ? 1 : 0,
    })
    const referral = body.force_refer ? refer(state, screening) : undefined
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
