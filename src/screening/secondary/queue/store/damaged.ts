/*
 * Finds the referrals whose sending has failed repeatedly and puts the cause into words. The
 * reader takes the FAILED rows from the store, narrows them to the user's post and shapes them as
 * queue rows. The reason is worked out separately, from the error text and attempt count of such a
 * row.
 */
import type { SessionUser } from '@/records/access/session'
import { dbGetAllByIndex } from '@/records/database/operations'
import type { ReferralNotification } from '@/records/kinds/referral'
import { t, tf } from '@/shell/language/translate'
import { type QueueRow, toQueueRow } from '../queueRow'
import { REFERRALS } from './storedReferrals'

const DAMAGED_MIN_ATTEMPTS = 3
const MANY_ATTEMPTS = 10

/** A referral that an older release gave up sending. */
export type DamagedRow = QueueRow

/**
 * Searched from the top, and the first match wins: an error with both 422 and timeout in it is
 * told as invalid data.
 */
const DAMAGE_REASONS: [sign: RegExp, reason: string][] = [
  [/404/, 'Primary screening not found on server'],
  [/422/, 'Invalid data — schema or validation mismatch'],
  [/403/, 'Access denied — geographic scope violation'],
  [/409/, 'Conflict — duplicate record on server'],
  [/timeout|abort/i, 'Persistent network timeout — check connectivity'],
]

export function damageReason({
  last_sync_error,
  sync_attempt_count: attempts,
}: Pick<DamagedRow, 'last_sync_error' | 'sync_attempt_count'>): string {
  const error = String(last_sync_error ?? '')
  const known = DAMAGE_REASONS.find(([sign]) => sign.test(error))
  if (known) return t(known[1])
  // Reached only when no sign matches. Twelve attempts with an unlisted error give the retry
  // message, while four attempts show the error text itself.
  if (attempts >= MANY_ATTEMPTS) return tf('Exceeded {attempts} retry attempts', { attempts })
  return error || t('Unknown sync failure')
}

/** The most often tried first. */
export async function readDamagedRows({ poe_code }: SessionUser): Promise<DamagedRow[]> {
  // A user without a post gets the damaged rows of every post.
  const isDamaged = (row: ReferralNotification) =>
    !row.deleted_at &&
    row.sync_attempt_count >= DAMAGED_MIN_ATTEMPTS &&
    (!poe_code || row.poe_code === poe_code)
  const failed = await dbGetAllByIndex(REFERRALS, 'sync_status', 'FAILED')
  return failed
    .filter(isDamaged)
    .map(toQueueRow)
    .sort((a, b) => b.sync_attempt_count - a.sync_attempt_count)
}
