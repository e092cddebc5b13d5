/*
 * Lists the alerts in a user's scope, shows one of them, and stores those that phones send. The
 * list is sorted in full, then narrowed by date and cut to a page, while its total and newest time
 * still come from the whole scope. Posting can be repeated: a new client_uuid raises an alert on
 * its parent case, and a known one updates the stored row.
 */
import type { Hono } from 'hono'
import { parseTimestamp } from '@/records/time/timestamps'
import { compareByTimeDesc } from '@/records/time/timeText'
import { paged, refuse, refuseIncomplete, success, withinDates } from '../answers'
import { raiseAlert, type SentAlert } from '../rows/alerts'
import { describeAlert } from '../rows/alertView'
import { findInScope, rowsInScope } from '../scope'
import { findById, findByUuid, type ServerState, updateRow, versionOf } from '../state'

const REQUIRED = ['client_uuid', 'created_by_user_id', 'secondary_screening_id', 'alert_code']

/** The alerts that phones raise and list. */
export function alertRoutes(app: Hono, state: ServerState) {
  app.get('/alerts', c => {
    // Sorting is stable, so alerts with the same time keep the reversed order, with the later row
    // first.
    const all = rowsInScope(c, state, 'alerts')
      .reverse()
      .sort(compareByTimeDesc('created_at', 'server'))
    const asked = withinDates(c, all, alert => parseTimestamp(alert.created_at, 'server'))
    const page = paged(c, asked)
    return success(c, {
      ...page,
      items: page.items.map(alert => describeAlert(state, alert)),
      scope_total: all.length,
      newest_created_at: all[0]?.created_at ?? null,
    })
  })

  app.get('/alerts/:id{[0-9]+}', c => {
    // An alert outside the user's area is answered with 404, just as if it did not exist.
    const alert = findInScope(c, state, 'alerts', { outside: 404 })
    return success(c, describeAlert(state, alert))
  })

  app.post('/alerts', async c => {
    const body = await c.req.json<SentAlert>()
    refuseIncomplete(c, body, REQUIRED)
    const parent = findById(state, 'secondary_screenings', body.secondary_screening_id)
    if (!parent) return refuse(c, 422, 'The parent case of this alert was not found.')
    const known = findByUuid(state, 'alerts', body.client_uuid)
    if (!known) return success(c, raiseAlert(state, parent, body))
    // An older copy must not overwrite a newer one: version 2 against a stored 3 returns the
    // stored row untouched, while 3 or 4 is written.
    return success(c, versionOf(body) < versionOf(known) ? known : updateRow(known, body))
  })
}
