import type { Hono } from 'hono'
import { DAY_MS } from '@/records/calendar'
import { followUpRequired } from '@/records/countryRules'
import { sqlTimestamp } from '@/records/timestamps'
import { travellerKeyOf } from '@/screening/primary/knownTravellers/travellerKey'
import { success } from '../answers'
import { capturedAt, type ScreeningRow } from '../rows/screenings'
import { userOf } from '../scope'
import { type Fields, rowsOf, type ServerState } from '../state'

const FOLLOW_UP_MS = 21 * DAY_MS

/** Knows travellers again by their earlier screenings. */
export function travellerRoutes(app: Hono, state: ServerState) {
  app.post('/travellers/lookup', async c => {
    const traveller = await c.req.json<Fields>()
    userOf(c, state, traveller.user_id)
    const key = travellerKeyOf(traveller)
    const visits = rowsOf(state, 'primary_screenings')
      .filter(visit => key !== null && travellerKeyOf(visit) === key)
      .sort((a, b) => capturedAt(b) - capturedAt(a))
    return success(
      c,
      visits.length > 0 ? { found: true, traveller: summarize(visits) } : { found: false },
    )
  })
}

/** What is known from the visits of one traveller, newest first. */
function summarize(visits: ScreeningRow[]) {
  const latest = (field: string) => visits.map(visit => visit[field]).find(Boolean) ?? null
  return {
    visit_count: visits.length,
    last_seen_at: latest('captured_at'),
    last_poe_code: latest('poe_code'),
    email: latest('email'),
    phone_number: latest('phone_number'),
    address_text: latest('destination_address_text'),
    active_followup: openFollowUp(visits),
  }
}

function openFollowUp(visits: ScreeningRow[]) {
  const followed = visits.find(
    visit =>
      followUpRequired({
        direction: visit.traveler_direction,
        origin: visit.traveler_origin_country_code,
        visited: visit.countries_visited_json,
      }).required,
  )
  const endsAt = followed ? capturedAt(followed) + FOLLOW_UP_MS : 0
  return endsAt > Date.now() ? { window_end: sqlTimestamp(endsAt).slice(0, 10) } : null
}
