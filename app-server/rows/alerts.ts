import type { AlertCloseCategory, AlertStatus } from '@/records/kinds/alert'
import type { RoutingLevel, UserId } from '@/records/kinds/codes'
import type { buildAlertPayload } from '@/records/sync/payloads/alertPayload'
import { findAccount } from '../accounts'
import { placeCodes } from '../place'
import { type Fields, insertRow, type Row, type ServerState } from '../state'
import { logEvent } from './alertWork'
import type { CaseRow } from './cases'

export type SentAlert = ReturnType<typeof buildAlertPayload> & Fields

/** An alert as the phone sends it, and what became of it, in server time. */
export interface AlertFields extends ReturnType<typeof buildAlertPayload> {
  status: AlertStatus
  current_owner_level: RoutingLevel
  current_owner_user_id: UserId | null
  acknowledged_at: string | null
  acknowledged_by_user_id: UserId | null
  closed_at: string | null
  closed_by_user_id: UserId | null
  close_category: AlertCloseCategory | null
  close_note: string | null
}

export type AlertRow = Row<'alerts'>

/** An alert belongs to the post of its sender, or to that of its case when the sender has none. */
export function raiseAlert(
  state: ServerState,
  of: CaseRow,
  sent: SentAlert,
  at?: number,
): AlertRow {
  const sender = findAccount(state.accounts, sent.created_by_user_id)
  const alert = {
    ...sent,
    ...placeCodes(sender?.poe_code ? sender : of),
    secondary_screening_id: of.id,
    status: 'OPEN',
    current_owner_level: sent.routed_to_level,
    current_owner_user_id: null,
    acknowledged_at: null,
    acknowledged_by_user_id: null,
    closed_at: null,
    closed_by_user_id: null,
    close_category: null,
    close_note: null,
  } as const
  const raised = insertRow(state, 'alerts', alert, at)
  const summary = `Alert raised and routed to ${sent.routed_to_level}`
  logEvent({ state, alert: raised, at }, 'ALERT_RAISED', summary)
  return raised
}
