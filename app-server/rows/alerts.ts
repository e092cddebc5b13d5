import type { AlertCloseCategory, AlertStatus } from '@/records/kinds/alert'
import type { RoutingLevel, UserId } from '@/records/kinds/codes'
import type { buildAlertPayload } from '@/records/sync/payloads/alertPayload'
import type { ServerId } from '@/records/sync/syncFields'
import { findAccount } from '../accounts'
import { type Place, placeCodes } from '../place'
import { type Fields, insertRow, type Row, type ServerState } from '../state'
import { logEvent } from './alertWork'
import type { CaseRow } from './cases'

export type SentAlert = ReturnType<typeof buildAlertPayload> & Fields

interface NewAlert extends Omit<ReturnType<typeof buildAlertPayload>, 'secondary_screening_id'> {
  /** Null when the follow-up raised it for a traveller who has no case. */
  secondary_screening_id: ServerId | null
  /** What the follow-up knows of that traveller. */
  reported?: { name: string; celsius: number | null; followup_id?: number }
}

/** An alert as the phone sends it, and what became of it, in server time. */
export interface AlertFields extends NewAlert {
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
  const place = placeCodes(sender?.poe_code ? sender : of)
  return insertAlert(state, { ...sent, ...place, secondary_screening_id: of.id }, at)
}

/** Adds an alert that nobody has taken up yet. */
export function insertAlert(state: ServerState, sent: NewAlert & Place, at?: number): AlertRow {
  const alert = {
    ...sent,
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
