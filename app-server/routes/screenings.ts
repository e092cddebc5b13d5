/*
 * Takes a primary screening from a phone, stores it if it is new or of a higher version, and adds
 * a referral when there are symptoms.
 */
import type { Hono } from 'hono'
import { refuse, refuseIncomplete, success } from '../answers'
import { refer, referralOf } from '../rows/referrals'
import type { ScreeningFields } from '../rows/screenings'
import { type Fields, findByUuid, keepNewest, type ServerState, versionOf } from '../state'

const REQUIRED = ['client_uuid', 'captured_by_user_id', 'gender', 'captured_at', 'poe_code']

export function screeningRoutes(app: Hono, state: ServerState) {
  app.post('/primary-screenings', async c => {
    const body = await c.req.json<ScreeningFields & Fields>()
    // The result is not used, so an incomplete body has to end the route inside this call.
    refuseIncomplete(c, body, REQUIRED)
    const known = findByUuid(state, 'primary_screenings', body.client_uuid)
    if (known && versionOf(known) >= versionOf(body)) {
      return refuse(c, 409, 'This screening was received before.', { id: known.id })
    }
    const screening = keepNewest(state, 'primary_screenings', body)
    if (!screening.symptoms_present) return success(c, screening)
    // An existing referral is reused, so a corrected screening does not refer the traveller twice.
    const notification = referralOf(state, screening.client_uuid) ?? refer(state, screening)
    return success(c, { ...screening, notification })
  })
}
