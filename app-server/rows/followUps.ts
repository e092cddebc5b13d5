import { followUpRequired } from '@/records/countryRules'
import { type Place, placeCodes } from '../place'
import { insertRow, nextId, type Row, rowsOf, type ServerState } from '../state'
import { serverDay, serverTime } from '../time'
import { capturedAt, isVoided, type ScreeningRow } from './screenings'

export const FOLLOW_UP_DAYS = 21

export const OUTCOMES = ['OK', 'SYMPTOMATIC', 'UNREACHABLE'] as const

export interface Checkin {
  id: number
  day_no: number
  status: (typeof OUTCOMES)[number]
  /** A channel, or OFFICER. */
  answered_via: string
  symptom_codes?: string[]
  temperature_value?: number | null
}

interface Message {
  id: number
  at: string
  direction: 'IN' | 'OUT'
  channel: string
  status: 'SENT' | 'DELIVERED' | 'FAILED' | 'ATTEMPTED' | 'RECEIVED'
  error?: string
  template_code?: string
}

export interface Contact {
  id: number
  type: 'COMPANION' | 'SEAT_PROXIMITY' | 'SHARED_CONVEYANCE'
  confidence: 'HIGH' | 'MEDIUM' | 'LOW'
  name: string | null
  ref: string | null
  phone_e164: string | null
  triage: 'PENDING' | 'ENROLLED' | 'DISMISSED'
}

interface Person {
  name: string
  cohort: 'CONTACT' | 'EVD_ORIGIN' | 'SYMPTOMATIC'
  phone_e164: string | null
  email: string | null
  /** Null for a contact, whom nobody screened. */
  screening_uuid: string | null
  /** The `serverDay` of the arrival: day 0. The first check-in is due the day after. */
  start_day: number
}

export interface FollowUpFields extends Person {
  channel: 'SMS' | 'WHATSAPP' | 'EMAIL' | 'NONE'
  /** At most one a day; a day without one was missed. */
  checkins: Checkin[]
  messages: Message[]
  contacts: Contact[]
}

export type FollowUpRow = Row<'traveller_followups'>

export function callsForFollowUp(screening: ScreeningRow) {
  const journey = {
    direction: screening.traveler_direction,
    origin: screening.traveler_origin_country_code,
    visited: screening.countries_visited_json,
  }
  return !isVoided(screening) && followUpRequired(journey).required
}

export function follow(state: ServerState, person: Person, place: Partial<Place>, at?: number) {
  const withoutPhone = person.email ? 'EMAIL' : 'NONE'
  const channel = person.phone_e164 ? 'SMS' : withoutPhone
  const blank = { checkins: [], messages: [], contacts: [] }
  const fields: FollowUpFields = { ...person, channel, ...blank }
  return insertRow(state, 'traveller_followups', { ...fields, ...placeCodes(place) }, at)
}

export function followScreened(state: ServerState, screening: ScreeningRow) {
  const person: Person = {
    name: screening.traveler_full_name ?? 'Unnamed traveller',
    cohort: screening.symptoms_present ? 'SYMPTOMATIC' : 'EVD_ORIGIN',
    phone_e164: screening.phone_number ?? null,
    email: screening.email ?? null,
    screening_uuid: screening.client_uuid,
    start_day: serverDay(capturedAt(screening)),
  }
  return follow(state, person, screening, capturedAt(screening))
}

/** Takes up the travellers of the last three weeks who call for a follow-up and have none yet. */
export function followArrivals(state: ServerState, today: number) {
  const followed = new Set(rowsOf(state, 'traveller_followups').map(row => row.screening_uuid))
  for (const screening of rowsOf(state, 'primary_screenings')) {
    if (followed.has(screening.client_uuid) || !callsForFollowUp(screening)) continue
    if (today - serverDay(capturedAt(screening)) <= FOLLOW_UP_DAYS) followScreened(state, screening)
  }
}

export function checkinOn({ checkins }: FollowUpRow, dayNo: number) {
  return checkins.find(checkin => checkin.day_no === dayNo)
}

/** A later answer of the same day takes the place of the earlier one. */
export function fillCheckin(state: ServerState, row: FollowUpRow, answer: Omit<Checkin, 'id'>) {
  const others = row.checkins.filter(checkin => checkin.day_no !== answer.day_no)
  row.checkins = [...others, { id: nextId(state), ...answer }]
}

export function logMessage(
  state: ServerState,
  row: FollowUpRow,
  message: Omit<Message, 'id' | 'at'>,
  at?: number,
) {
  const logged = { id: nextId(state), at: serverTime(at), ...message }
  row.messages.push(logged)
  return logged
}

/** Asks the traveller how they are, by their channel. */
export function sendCheckin(state: ServerState, row: FollowUpRow, at?: number) {
  const { channel } = row
  const delivery =
    channel === 'NONE'
      ? ({ status: 'FAILED', error: 'The traveller left no phone number or email' } as const)
      : ({ status: 'SENT' } as const)
  const message = { direction: 'OUT', channel, template_code: 'DAILY_CHECKIN' } as const
  return logMessage(state, row, { ...message, ...delivery }, at)
}
