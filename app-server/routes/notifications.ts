/*
 * Looks up a referral together with the screening it came from. Both routes turn the referral's
 * uuid into that of the screening first; one answers with the pair, the other with the screening
 * alone.
 */
import type { Hono } from 'hono'
import { paged, refuse, success } from '../answers'
import { screeningUuidOf } from '../rows/cases'
import { referralOf } from '../rows/referrals'
import { userOf } from '../scope'
import { findByUuid, type ServerState } from '../state'

/** What the case form asks about a referral. Any officer may: a traveller can turn up at another post. */
export function notificationRoutes(app: Hono, state: ServerState) {
  const screeningOf = (referralUuid = '') =>
    findByUuid(state, 'primary_screenings', screeningUuidOf(state, referralUuid))

  app.get('/notifications/by-uuid/:uuid', c => {
    userOf(c, state)
    const screening = screeningOf(c.req.param('uuid'))
    const notification = referralOf(state, screening?.client_uuid)
    if (!screening || !notification) return refuse(c, 404, 'Notification not found.')
    const self_screen = screening.self_screen_snapshot
    return success(c, { notification, primary_screening: screening, self_screen })
  })

  app.get('/primary-screenings', c => {
    userOf(c, state)
    const screening = screeningOf(c.req.query('notification_id'))
    // The screening is wrapped in a list, so that the answer has the pages of any other list. An
    // unknown referral gives an empty one, not a 404.
    return success(c, paged(c, screening ? [screening] : []))
  })
}
