/*
 * Lists referrals for the staff who work through them, and lets one be claimed, released or
 * cancelled. The list is narrowed to the user's area, filtered, sorted and paged, and only then
 * joined with the screenings. Both changes first read the body, settle the user and find the
 * referral in one shared helper, then test its status, alter the stored row and answer from it.
 */
import type { Context, Hono } from 'hono'
import { sqlTimestamp } from '@/records/time/timestamps'
import { findAccount } from '../accounts'
import { paged, refuse, success, updatedAfter } from '../answers'
import { placeCodes } from '../place'
import { closeReferral, type ReferralRow } from '../rows/referrals'
import { capturedAt, isVoided, type ScreeningRow } from '../rows/screenings'
import { findInScope, rowsInScope, userOf } from '../scope'
import { type Fields, reviseRow, rowsOf, type ServerState } from '../state'

const isClosed = ({ status }: ReferralRow) => status === 'CLOSED'

/** Whoever still waits comes first, so that no page limit hides them; then the newest. */
const inQueueOrder = (a: ReferralRow, b: ReferralRow) =>
  Number(isClosed(a)) - Number(isClosed(b)) ||
  b.created_at.localeCompare(a.created_at) ||
  b.id - a.id

export function referralQueueRoutes(app: Hono, state: ServerState) {
  // A missing or unknown user gives null instead of a name.
  const nameOf = (userId: unknown) => findAccount(state.accounts, userId)?.full_name ?? null

  // The queue, the claim and its refusal all describe the holder in this form, so a phone can read
  // any of them alike.
  const holderOf = ({ assigned_user_id, record_version }: ReferralRow) => ({
    assigned_user_id,
    assigned_user_name: nameOf(assigned_user_id),
    record_version,
  })

  // `primary_uuid` is the reference that the referral stores, while `primary_screening_id` is the
  // row id of the screening found by it. Without a screening its fields are undefined, which JSON
  // leaves out, and the referral counts as not voided.
  function queueItem(referral: ReferralRow, screening: ScreeningRow | undefined) {
    return {
      notification_id: referral.id,
      notification_uuid: referral.client_uuid,
      notification_status: referral.status,
      priority: referral.priority,
      reason_code: referral.reason_code,
      reason_text: referral.reason_text,
      assigned_role_key: referral.assigned_role_key,
      ...holderOf(referral),
      notification_created_at: referral.created_at,
      notification_updated_at: referral.updated_at,
      notification_opened_at: referral.opened_at,
      notification_closed_at: referral.closed_at,
      ...placeCodes(referral),
      primary_uuid: referral.primary_screening_id,
      primary_screening_id: screening?.id,
      public_ref: screening?.public_ref,
      screener_name: nameOf(screening?.captured_by_user_id),
      gender: screening?.gender,
      traveler_full_name: screening?.traveler_full_name,
      traveler_direction: screening?.traveler_direction,
      temperature_value: screening?.temperature_value,
      temperature_unit: screening?.temperature_unit,
      captured_at: screening && sqlTimestamp(capturedAt(screening)),
      is_voided_primary: screening !== undefined && isVoided(screening),
    }
  }

  // The body is read here because it names the user. Callers use the referral without testing it,
  // so a failed lookup must end the route in here.
  async function referralToChange(c: Context) {
    const body = await c.req.json<Fields>()
    const user = userOf(c, state, body.user_id)
    return { body, user, referral: findInScope(c, state, 'notifications', { outside: 403, user }) }
  }

  app.get('/referral-queue', c => {
    const status = c.req.query('status') ?? 'OPEN'
    // The filter makes a new array, so sorting it does not reorder the stored table. Without a
    // `status` only OPEN referrals are listed; ALL skips this test.
    const referrals = updatedAfter(c, rowsInScope(c, state, 'notifications'))
      .filter(referral => status === 'ALL' || referral.status === status)
      .sort(inQueueOrder)
    // Indexing by uuid spares a search of the whole table for each item.
    const screenings = new Map(
      rowsOf(state, 'primary_screenings').map(row => [row.client_uuid, row]),
    )
    // Paging comes before the join, so items are built only for the rows that are sent.
    const page = paged(c, referrals)
    return success(c, {
      ...page,
      items: page.items.map(row => queueItem(row, screenings.get(row.primary_screening_id))),
      server_time: new Date().toISOString(),
    })
  })

  app.patch('/referral-queue/:id/claim', async c => {
    const { body, user, referral } = await referralToChange(c)
    if (isClosed(referral)) return refuse(c, 409, 'This referral is closed.')
    const holder = referral.assigned_user_id
    // Claiming and releasing share this test. If user 3 holds the referral, user 5 gets 409 unless
    // `force` is sent, while user 3 passes. Ids are compared as text because their types may
    // differ.
    if (holder !== null && String(holder) !== String(user.id) && !body.force) {
      return refuse(c, 409, 'Another officer has claimed this referral.', holderOf(referral))
    }
    // A falsy `claim` releases the referral. The answer is read from the row afterwards, so it
    // shows the new holder.
    reviseRow(referral, { assigned_user_id: body.claim ? user.id : null })
    return success(c, holderOf(referral))
  })

  app.patch('/referral-queue/:id/cancel', async c => {
    const { referral } = await referralToChange(c)
    // This is stricter than `isClosed`: any status other than OPEN is refused.
    if (referral.status !== 'OPEN') {
      return refuse(c, 409, 'Only a waiting referral can be cancelled.')
    }
    closeReferral(referral)
    return success(c, referral)
  })
}
