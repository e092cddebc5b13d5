/*
 * Looks up a traveller by a key built from the sent details and sums up the earlier screenings
 * that give the same key. The visits are sorted newest first, and both helpers rely on that order.
 */
import type { Hono } from 'hono'
import { travellerKeyOf } from '@/screening/primary/knownTravellers/travellerKey'
import { success } from '../answers'
import { callsForFollowUp } from '../rows/followedTravellers'
import { FOLLOW_UP_DAYS } from '../rows/followUps'
import { capturedAt, type ScreeningRow } from '../rows/screenings'
import { userOf } from '../scope'
import { type Fields, rowsOf, type ServerState } from '../state'
import { dateOfDay, serverDay } from '../time'

/** Knows travellers again by their earlier screenings. */
export function travellerRoutes(app: Hono, state: ServerState) {
  app.post('/travellers/lookup', async c => {
    const traveller = await c.req.json<Fields>()
    // Called only for its check of the user; the account itself is not needed.
    userOf(c, state, traveller.user_id)
    const key = travellerKeyOf(traveller)
    // Without a key nothing matches, so two records that both lack one are not taken for the same
    // person.
    const visits = rowsOf(state, 'primary_screenings')
      .filter(visit => key !== null && travellerKeyOf(visit) === key)
      .sort((a, b) => capturedAt(b) - capturedAt(a))
    return success(
      c,
      visits.length > 0 ? { found: true, traveller: summarize(state, visits) } : { found: false },
    )
  })
}

/** What is known from the visits of one traveller, newest first. */
function summarize(state: ServerState, visits: ScreeningRow[]) {
  // Each field is sought on its own: if the newest visit has no phone number, an older one
  // supplies it.
  const latest = (field: string) => visits.map(visit => visit[field]).find(Boolean) ?? null
  return {
    visit_count: visits.length,
    last_seen_at: latest('captured_at'),
    last_poe_code: latest('poe_code'),
    email: latest('email'),
    phone_number: latest('phone_number'),
    address_text: latest('destination_address_text'),
    active_followup: openFollowUp(state, visits),
  }
}

function openFollowUp(state: ServerState, visits: ScreeningRow[]) {
  const followed = visits.find(visit => callsForFollowUp(state, visit))
  // Without such a visit the day is 0, long past, so the answer is null. The last day itself still
  // counts as open.
  const lastDay = followed ? serverDay(capturedAt(followed)) + FOLLOW_UP_DAYS : 0
  return lastDay >= serverDay() ? { window_end: dateOfDay(lastDay) } : null
}
