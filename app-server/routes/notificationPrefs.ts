/*
 * Stores a user's choices for notifications and answers with what was stored. Only sms and email
 * are checked, and must be real booleans; the other fields are kept as sent.
 */
import type { Hono } from 'hono'
import { findAccount } from '../accounts'
import { refuse, success } from '../answers'
import { type Fields, insertRow, rowsOf, type ServerState, updateRow } from '../state'

/** How each user wants to hear of critical alerts. Numbers and addresses may be half typed. */
export function notificationPrefRoutes(app: Hono, state: ServerState) {
  app.patch('/users/:id/notification-prefs', async c => {
    const user = findAccount(state.accounts, c.req.param('id'))
    if (!user) return refuse(c, 404, 'User not found.')
    const { in_app, sms, email, sms_number, email_address } = await c.req.json<Fields>()
    if (typeof sms !== 'boolean' || typeof email !== 'boolean') {
      return refuse(c, 422, 'The sms and email fields must be true or false.')
    }
    const prefs = { in_app, sms, email, sms_number, email_address }
    // Each user has one row, so a second change updates it instead of adding another. Fields left
    // out of the body are not carried over into the new choices.
    const kept = rowsOf(state, 'notification_prefs').find(row => row.user_id === user.id)
    if (kept) updateRow(kept, prefs)
    else insertRow(state, 'notification_prefs', { user_id: user.id, ...prefs })
    return success(c, prefs)
  })
}
