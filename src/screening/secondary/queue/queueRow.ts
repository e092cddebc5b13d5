import type { SessionUser } from '@/records/access/session'
import type { ReferralNotification } from '@/records/kinds/referral'
import { DAY_MS } from '@/records/time/calendar'
import { parseTimestamp } from '@/records/time/timestamps'
import { t } from '@/shell/language/translate'
import { referralReasonLabel } from '../labels'
import type { ReferralKeys } from '../referralCase'
import { PRIORITY_RANK } from './grouping'

/**
 * When a referral's wait began, in epoch milliseconds; 0 when no time reads. The server stamps a
 * referral when it arrives, which is long after the screening where the network was away. A day's
 * difference speaks of a phone whose clock is wrong.
 */
export function waitingSince({
  created_at,
  captured_at,
}: Pick<ReferralNotification, 'created_at' | 'captured_at'>) {
  const createdMs = parseTimestamp(created_at)
  if (!captured_at || captured_at === created_at) return createdMs
  const delayMs = createdMs - parseTimestamp(captured_at)
  return delayMs > 0 && delayMs < DAY_MS ? createdMs - delayMs : createdMs
}

/** A referral as the queue shows it. Rows of older releases may lack any field. */
export function toQueueRow(stored: ReferralNotification) {
  return {
    notification_id: stored.id ?? stored.server_id ?? null,
    notification_uuid: stored.client_uuid,
    server_uuid: stored.server_uuid ?? null,
    notification_status: stored.status || 'OPEN',
    priority: stored.priority || 'NORMAL',
    reason_code: stored.reason_code || null,
    reason_text: stored.reason_text || null,
    notification_created_at: stored.created_at || null,
    waitingSinceMs: waitingSince(stored),
    opened_at: stored.opened_at || null,
    closed_at: stored.closed_at || null,
    screener_name: stored.screener_name || null,
    assigned_user_id: stored.assigned_user_id ?? null,
    assigned_user_name: stored.assigned_user_name || null,
    public_ref: stored.public_ref || null,
    primary_screening_id: stored.primary_screening_id || null,
    primary_uuid: stored.primary_uuid || null,
    gender: stored.gender || null,
    traveler_direction: stored.traveler_direction || null,
    temperature_value: stored.temperature_value ?? null,
    temperature_unit: stored.temperature_unit || null,
    traveler_full_name: stored.traveler_full_name || '',
    captured_at: stored.captured_at || null,
    poe_code: stored.poe_code || null,
    district_code: stored.district_code || null,
    country_code: stored.country_code || null,
    province_code: stored.province_code || null,
    pheoc_code: stored.pheoc_code || null,
    sync_status: stored.sync_status || 'SYNCED',
    sync_attempt_count: stored.sync_attempt_count || 0,
    last_sync_error: stored.last_sync_error || null,
    is_voided_primary: Boolean(stored.is_voided_primary),
  }
}

export type QueueRow = Readonly<ReturnType<typeof toQueueRow>>

export function keysOf(row: QueueRow): ReferralKeys {
  return {
    client_uuid: row.notification_uuid,
    server_uuid: row.server_uuid,
    id: row.notification_id,
  }
}

export function isHeldBy({ assigned_user_id }: QueueRow, user: SessionUser) {
  return assigned_user_id !== null && String(assigned_user_id) === String(user.id)
}

type Ordered = Pick<QueueRow, 'notification_status' | 'priority' | 'waitingSinceMs'>

const UNKNOWN_RANK = 99
const CLOSED_RANK = 100

function rankOf({ notification_status, priority }: Ordered) {
  return notification_status === 'CLOSED'
    ? CLOSED_RANK
    : (PRIORITY_RANK.get(priority) ?? UNKNOWN_RANK)
}

/**
 * The order in which rows are paged and cut: by priority, then the newest first. The closed come
 * after all others, so that they never push a waiting traveller off the list.
 */
export function inListOrder(a: Ordered, b: Ordered) {
  return rankOf(a) - rankOf(b) || b.waitingSinceMs - a.waitingSinceMs
}

/** Whether each of the lower-case words occurs somewhere in the row. */
export function matchesSearch(row: QueueRow, words: readonly string[]) {
  if (words.length === 0) return true
  const reason = referralReasonLabel(row.reason_code)
  const text = [
    row.traveler_full_name,
    row.gender,
    row.priority,
    row.notification_status,
    row.poe_code,
    row.reason_code,
    row.reason_text,
    reason,
    reason && t(reason),
    row.public_ref,
    row.assigned_user_name,
    row.screener_name,
    row.traveler_direction,
    row.notification_uuid,
  ]
    .filter(Boolean)
    .join(' ')
    .toLowerCase()
  return words.every(word => text.includes(word))
}
