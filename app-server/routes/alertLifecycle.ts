/*
 * Registers the routes that take an alert from acknowledgement to close and back, and that
 * escalate, reassign or declare it. Each handler starts from a deed, which carries the alert and
 * the acting user, then changes the alert row and answers with a description of that same row.
 * Most go through deedOnOpenAlert, which stops on a closed alert. Reopening does not, because it
 * needs a closed one, and reassigning does not, because it takes an alert in either state. Checks
 * stand ahead of writes, so a refused request leaves the alert as it was.
 */
import type { Context, Hono } from 'hono'
import type { Feature } from '@/records/access/permissions'
import { isNationalAdmin } from '@/records/access/roles'
import type { AlertCloseCategory } from '@/records/kinds/alert'
import type { RoutingLevel } from '@/records/kinds/codes'
import { findAccount } from '../accounts'
import { refusal, refuse, refuseIncomplete, success } from '../answers'
import { describeAlert } from '../rows/alertView'
import {
  acknowledgeAlert,
  blockersOf,
  closeAlert,
  escalateAlert,
  logEvent,
} from '../rows/alertWork'
import { reviseRow, type ServerState } from '../state'
import { serverTime } from '../time'
import { deedOf } from './alertAccess'

/**
 * Measured after trimming: a reason of 30 characters passes and one of 29 is refused.
 */
const OVERRIDE_REASON_LENGTH = 30

/**
 * Any field may be missing. The close route then falls back to the category OTHER, a null note and
 * no merge target.
 */
interface SentClose {
  close_category?: AlertCloseCategory | null
  close_note?: string | null
  merged_into_alert_id?: number | null
  override_blocking_followups?: number
  override_reason?: string
}

/** The steps of an alert from its acknowledgement to its close, and back. */
export function alertLifecycleRoutes(app: Hono, state: ServerState) {
  // Throws the refusal instead of returning it, so a caller can use the deed at once without
  // testing for an answer. OPEN and ACKNOWLEDGED both pass.
  function deedOnOpenAlert(c: Context, atLevel: Feature) {
    const deed = deedOf(c, state, { atLevel })
    if (deed.alert.status === 'CLOSED') throw refusal(c, 409, 'This alert is already closed.')
    return deed
  }

  app.patch('/alerts/:id/acknowledge', c => {
    const deed = deedOnOpenAlert(c, 'alerts.acknowledge')
    // A repeated request on an acknowledged alert skips this step and still succeeds, so the first
    // acknowledgement stands.
    if (deed.alert.status === 'OPEN') acknowledgeAlert(deed)
    return success(c, describeAlert(state, deed.alert))
  })

  app.patch('/alerts/:id/close', async c => {
    const body = await c.req.json<SentClose>()
    const deed = deedOnOpenAlert(c, 'alerts.close')
    const blockers = blockersOf(state, deed.alert)
    if (blockers.length > 0) {
      // Without the override flag the reason counts as empty and fails the length test below, so
      // even a national administrator gets the 409 with the list of blockers.
      const reason = body.override_blocking_followups ? (body.override_reason ?? '').trim() : ''
      if (!isNationalAdmin(deed.actor) || reason.length < OVERRIDE_REASON_LENGTH) {
        const message = `${blockers.length} blocking follow-up(s) must be resolved first.`
        return refuse(c, 409, message, { code: 'BLOCKS_CLOSURE', blockers })
      }
      // Reached only when blockers exist and the override was accepted. An alert without blockers
      // closes without this entry, even if the flag was sent.
      logEvent(deed, 'BLOCKERS_OVERRIDDEN', reason, { severity: 'CRITICAL' })
    }
    // Written on each close, so a target from an earlier close does not linger when this one names
    // none. Reopening does not reset it.
    deed.alert.merged_into_alert_id = body.merged_into_alert_id ?? null
    closeAlert(deed, body.close_category ?? 'OTHER', body.close_note ?? null)
    return success(c, describeAlert(state, deed.alert))
  })

  app.post('/alerts/:id/reopen', async c => {
    const body = await c.req.json<{ reason: string }>()
    const deed = deedOf(c, state, { atLevel: 'alerts.reopen' })
    const { alert } = deed
    if (alert.status !== 'CLOSED') return refuse(c, 409, 'Alert is not closed.')
    refuseIncomplete(c, body, ['reason'])
    const unclosed = { closed_at: null, closed_by_user_id: null, close_category: null }
    // A missing count is taken as 0, so the first reopening gives 1 and a stored 2 becomes 3.
    const reopen_count = Number(alert.reopen_count ?? 0) + 1
    // The alert returns as ACKNOWLEDGED, not OPEN, so the acknowledge route has nothing more to do
    // on it.
    reviseRow(alert, { status: 'ACKNOWLEDGED', ...unclosed, close_note: null, reopen_count })
    logEvent(deed, 'ALERT_REOPENED', `Alert reopened: ${body.reason}`, { severity: 'WARN' })
    return success(c, describeAlert(state, alert))
  })

  app.post('/alerts/:id/escalate', async c => {
    const body = await c.req.json<{ to_level: RoutingLevel; reason: string }>()
    const deed = deedOnOpenAlert(c, 'alerts.escalate')
    refuseIncomplete(c, body, ['to_level', 'reason'])
    escalateAlert(deed, body.to_level, body.reason)
    return success(c, describeAlert(state, deed.alert))
  })

  app.post('/alerts/:id/pheic-declare', c => {
    const deed = deedOnOpenAlert(c, 'alerts.pheic.declare')
    // Routing and ownership move in the same revision, so the two levels cannot disagree after a
    // declaration.
    const national = { routed_to_level: 'NATIONAL', current_owner_level: 'NATIONAL' } as const
    reviseRow(deed.alert, { ...national, pheic_declared_at: serverTime() })
    logEvent(deed, 'PHEIC_DECLARED', 'PHEIC declared', { severity: 'CRITICAL' })
    return success(c, describeAlert(state, deed.alert))
  })

  app.post('/alerts/:id/reassign', async c => {
    const body = await c.req.json<{ owner_user_id: number; level?: RoutingLevel | null }>()
    const deed = deedOf(c, state, { atLevel: 'alerts.reassign' })
    const { alert } = deed
    const owner = findAccount(state.accounts, body.owner_user_id)
    if (!owner) return refuse(c, 422, 'No user has this id.')
    // A missing or null level keeps the present one, so the person can change without the level.
    const current_owner_level = body.level ?? alert.current_owner_level
    reviseRow(alert, { current_owner_user_id: owner.id, current_owner_level })
    logEvent(deed, 'REASSIGNED', `Reassigned to ${owner.full_name}`)
    return success(c, describeAlert(state, alert))
  })
}
