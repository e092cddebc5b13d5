/*
 * Keeps the queue of travellers sent on to secondary screening. A referral is made from a
 * screening, with a priority taken from the temperature and a text that sums up the reason, and it
 * is later closed but not removed. It is tied to its screening by the screening's uuid, which is
 * also how it is found again. The optional `at` sets the time of a change; it goes both to the row
 * functions and to the closing time, so the two agree.
 */
import { randomUUID } from 'node:crypto'
import type { ReferralPriority, ReferralStatus, UserId } from '@/records/kinds/codes'
import { celsiusOf, oneDecimal } from '@/records/temperature'
import { findAccount } from '../accounts'
import { placeCodes } from '../place'
import { insertRow, type Row, reviseRow, rowsOf, type ServerState } from '../state'
import { serverTime } from '../time'
import { PASS_DEVICE, type ScreeningRow } from './screenings'

/** The server's own referral: its uuid is not that of the referral on the screener's phone. */
export interface ReferralFields {
  client_uuid: string
  /** The screening's `client_uuid`. */
  primary_screening_id: string
  notification_type: 'SECONDARY_REFERRAL'
  status: ReferralStatus
  priority: ReferralPriority
  reason_code: string
  reason_text: string
  created_by_user_id: UserId | null
  assigned_role_key: string
  assigned_user_id: UserId | null
  /** As the phone that opened the case sent it. */
  opened_at: string | null
  closed_at: string | null
  record_version: number
}

export type ReferralRow = Row<'notifications'>

/**
 * Gives the first match, or undefined if the screening was never referred.
 */
export function referralOf(state: ServerState, screeningUuid: unknown) {
  return rowsOf(state, 'notifications').find(row => row.primary_screening_id === screeningUuid)
}

/** Puts the traveller of a screening in the queue. */
export function refer(state: ServerState, screening: ScreeningRow, at?: number): ReferralRow {
  // Worked out once, so that the field and the sentence in `reason_text` cannot differ.
  const priority = priorityOf(screening)
  const isFromPass = screening.device_id === PASS_DEVICE
  const referral = {
    client_uuid: randomUUID(),
    primary_screening_id: screening.client_uuid,
    notification_type: 'SECONDARY_REFERRAL',
    status: 'OPEN',
    priority,
    reason_code: isFromPass ? 'SELF_SCREEN_FLAGGED' : 'PRIMARY_SYMPTOMS_DETECTED',
    reason_text: reasonText(state, screening, priority),
    created_by_user_id: screening.captured_by_user_id ?? null,
    assigned_role_key: 'POE_SECONDARY',
    assigned_user_id: null,
    opened_at: null,
    closed_at: null,
    record_version: 1,
    ...placeCodes(screening),
  } as const
  return insertRow(state, 'notifications', referral, at)
}

/** Takes the traveller out of the queue; a referral that is closed already stays as it is. */
export function closeReferral(referral: ReferralRow, at?: number) {
  // Closing twice would otherwise overwrite the first `closed_at`.
  if (referral.status === 'CLOSED') return
  reviseRow(referral, { status: 'CLOSED', closed_at: serverTime(at) }, at)
}

/**
 * Both limits belong to the higher level and are in Celsius, whatever unit was entered: 38.5 is
 * "CRITICAL", 38.4 and 37.5 are "HIGH", 37.4 is "NORMAL". A missing temperature counts as 0 and so
 * gives "NORMAL".
 */
function priorityOf(screening: ScreeningRow): ReferralPriority {
  const celsius = celsiusOf(screening) ?? 0
  if (celsius >= 38.5) return 'CRITICAL'
  return celsius >= 37.5 ? 'HIGH' : 'NORMAL'
}

function reasonText(state: ServerState, screening: ScreeningRow, priority: ReferralPriority) {
  // Null is kept here, unlike in `priorityOf`, so that a missing temperature reads "Not measured"
  // and not as zero degrees.
  const celsius = celsiusOf(screening)
  const officer = findAccount(state.accounts, screening.captured_by_user_id)
  return [
    'Symptoms present.',
    `Direction: ${screening.traveler_direction ?? '—'}.`,
    `Sex: ${screening.gender ?? 'UNKNOWN'}.`,
    `Temp: ${celsius === null ? 'Not measured' : `${oneDecimal(celsius)}°C`}.`,
    `Priority: ${priority}.`,
    `Traveler: ${screening.traveler_full_name ?? '—'}.`,
    `POE: ${screening.poe_code ?? '—'}.`,
    `Officer: ${officer?.full_name ?? 'Officer'}.`,
  ].join(' ')
}
