import type { Context } from 'hono'
import { canActOnAlert, type Feature, hasPermission } from '@/records/access/permissions'
import { refusal } from '../answers'
import { findInScope, userOf } from '../scope'
import type { ServerState } from '../state'

interface Needs {
  /** A right that also depends on the level to which the alert is routed. */
  atLevel?: Feature
  /** A right that goes by the role alone. */
  byRole?: Feature
  alertId?: unknown
  userId?: unknown
}

/** Who asks, and about which alert. Ends the route with a 401, a 404 or a 403. */
export function deedOf(c: Context, state: ServerState, needs: Needs = {}) {
  const { atLevel, byRole, alertId, userId } = needs
  const actor = userOf(c, state, userId)
  const alert = findInScope(c, state, 'alerts', { outside: 403, id: alertId, user: actor })
  const lacksRight =
    (atLevel && !canActOnAlert(atLevel, actor, alert)) || (byRole && !hasPermission(byRole, actor))
  if (lacksRight) throw refusal(c, 403, 'Your role may not do this on this alert.')
  return { state, alert, actor }
}
