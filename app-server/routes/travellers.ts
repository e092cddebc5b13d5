import type { Hono } from 'hono'
import { followUpRequired } from '@/records/countryRules'
import { parseSqlTimestamp } from '@/records/timestamps'
import { travellerKeyOf } from '@/screening/primary/knownTravellers/travellerKey'
import { refuse, success } from '../answers'
import { rowsOf, type ServerState } from '../state'

type Fields = Record<string, unknown>

const DAY_MS = 24 * 60 * 60_000
const FOLLOW_UP_MS = 21 * DAY_MS

/** Self-screenings filled before this server started; the last two are of one traveller. */
const PASSES_AT_START: Fields[] = [
  ['QVH7K2M9PXT4RC', 'QP4410027', 'FRA', '1987-11-03'],
  ['QVB3N8W5DYJ6FG', 'QP5520038', 'DEU', '1979-04-21'],
  ['QVR9C4E7TKH2ZM', 'QP5520038', 'DEU', '1979-04-21'],
].map(([public_ref, document_number, nationality, date_of_birth]) => {
  return { public_ref, document_number, nationality, date_of_birth }
})

/** Screenings made so many days before this server started. */
const VISITS_AT_START: (Fields & { daysAgo: number })[] = [
  {
    daysAgo: 6,
    traveler_full_name: 'Amina Diallo',
    traveler_dob: '1992-08-17',
    gender: 'FEMALE',
    travel_document_number: 'VS7730041',
    traveler_nationality_country_code: 'SN',
    traveler_direction: 'ENTRY',
    traveler_origin_country_code: 'CD',
    email: 'amina.diallo@travel.example',
    phone_number: '+15550100141',
    destination_address_text: 'Riverside Lodge, Northgate',
    poe_code: 'Northgate Land Post',
  },
  {
    daysAgo: 40,
    traveler_full_name: 'Thomas Berg',
    traveler_dob: '1968-01-30',
    gender: 'MALE',
    traveler_direction: 'ENTRY',
    traveler_origin_country_code: 'NO',
    phone_number: '+15550100168',
    poe_code: 'Kavelia International Airport',
  },
]

const utcText = (ms: number) => new Date(ms).toISOString().slice(0, 19).replace('T', ' ')

/** Knows travellers again: by their self-screening pass and by earlier screenings. */
export function travellerRoutes(app: Hono, state: ServerState) {
  const startedAt = Date.now()
  const isUser = ({ user_id }: Fields) =>
    state.accounts.some(({ id }) => String(id) === String(user_id))

  app.post('/self-screenings/match', async c => {
    const traveller = await c.req.json<Fields>()
    if (!isUser(traveller)) return refuse(c, 401, 'Unknown user.')
    const passes = [...rowsOf(state, 'self_screenings'), ...PASSES_AT_START].filter(pass =>
      ['document_number', 'nationality', 'date_of_birth'].every(
        field => pass[field] === traveller[field],
      ),
    )
    const [pass] = passes
    if (!pass) return success(c, { match: 'none' })
    return success(
      c,
      passes.length > 1 ? { match: 'many' } : { match: 'one', public_ref: pass.public_ref },
    )
  })

  app.post('/travellers/lookup', async c => {
    const traveller = await c.req.json<Fields>()
    if (!isUser(traveller)) return refuse(c, 401, 'Unknown user.')
    const key = travellerKeyOf(traveller)
    const earlier = VISITS_AT_START.map(({ daysAgo, ...visit }): Fields => {
      return { ...visit, captured_at: utcText(startedAt - daysAgo * DAY_MS) }
    })
    const visits = [...rowsOf(state, 'primary_screenings'), ...earlier]
      .filter(visit => key !== null && travellerKeyOf(visit) === key)
      .sort((a, b) => parseSqlTimestamp(b.captured_at) - parseSqlTimestamp(a.captured_at))
    return success(
      c,
      visits.length > 0 ? { found: true, traveller: summarize(visits) } : { found: false },
    )
  })
}

/** What is known from the visits of one traveller, newest first. */
function summarize(visits: Fields[]) {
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

function openFollowUp(visits: Fields[]) {
  const followed = visits.find(
    visit =>
      followUpRequired({
        direction: visit.traveler_direction,
        origin: visit.traveler_origin_country_code,
        visited: visit.countries_visited_json,
      }).required,
  )
  const endsAt = followed ? parseSqlTimestamp(followed.captured_at) + FOLLOW_UP_MS : 0
  return endsAt > Date.now() ? { window_end: utcText(endsAt).slice(0, 10) } : null
}
