import { type Place, placeCodes } from '../place'
import { insertRow, nextId, type Row, type ServerState } from '../state'
import { serverTime } from '../time'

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

export interface Person {
  name: string
  cohort: 'CONTACT' | 'EVD_ORIGIN' | 'ROUTINE' | 'SYMPTOMATIC'
  phone_e164: string | null
  email: string | null
  /** What the traveller has agreed to with the examiner. */
  channel_pref?: 'SMS' | 'EMAIL' | null
  consent_version?: string | null
  /** Null for a contact, whom nobody screened. */
  screening_uuid: string | null
  /** Of the filed case that the person's details are from. */
  case_uuid?: string | null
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

export function channelOf({ phone_e164, email, channel_pref }: Person) {
  if (email && (channel_pref === 'EMAIL' || !phone_e164)) return 'EMAIL'
  return phone_e164 ? 'SMS' : 'NONE'
}

export function follow(state: ServerState, person: Person, place: Partial<Place>, at?: number) {
  const blank = { checkins: [], messages: [], contacts: [] }
  const fields: FollowUpFields = { ...person, channel: channelOf(person), ...blank }
  return insertRow(state, 'traveller_followups', { ...fields, ...placeCodes(place) }, at)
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
