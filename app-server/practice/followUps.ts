/*
 * Gives travellers a history of daily check-ins, in two ways. A few named ones follow a script
 * that says until which day they answered, while everyday ones answer by chance. Both ways send a
 * message and, where there is an answer, log a reply 25 minutes later and fill in that day's
 * check-in. The chance-driven pass is written to be run repeatedly: it skips what has already been
 * sent and leaves the named travellers alone.
 */
import { DAY_MS } from '@/records/time/calendar'
import { followArrivals, followScreened } from '../rows/followedTravellers'
import {
  type Contact,
  checkinOn,
  FOLLOW_UP_DAYS,
  type FollowUpRow,
  fillCheckin,
  logMessage,
  sendCheckin,
} from '../rows/followUps'
import { checkinTime } from '../rows/followUpView'
import { nextId, rowsOf, type ServerState } from '../state'
import { MINUTE_MS, serverDay, serverTime } from '../time'
import { Chance } from './chance'
import { NORTHGATE } from './posts'
import { screen } from './screenings'

/** A traveller whom the practice world follows on purpose, at Northgate. */
export interface FollowedTraveller {
  name: string
  /** The day of the follow-up that is today. */
  day: number
  /** The last day on which the traveller answered; they did on every day before it. */
  answeredUntil: number
  /**
   * Left out, a number is made up; null means that the traveller has none.
   */
  phone?: string | null
  /** What the network said of each message since the last answer. */
  deliveryError?: string
  contacts?: Omit<Contact, 'id' | 'triage'>[]
}

/**
 * `letTravellersAnswer` leaves these names out, so a silence written here is not filled in later
 * by chance.
 */
const FOLLOWED: FollowedTraveller[] = [
  {
    name: 'Bijoux Kalonji',
    day: 12,
    answeredUntil: 6,
    deliveryError: 'SMS_ABSENT_SUBSCRIBER',
    contacts: [
      {
        type: 'COMPANION',
        confidence: 'HIGH',
        name: 'Glody Kalonji',
        ref: null,
        phone_e164: '+15550100173',
      },
      {
        type: 'SEAT_PROXIMITY',
        confidence: 'MEDIUM',
        name: null,
        ref: 'Seat 14',
        phone_e164: null,
      },
    ],
  },
  { name: 'Ornella Tshala', day: 4, answeredUntil: 0, phone: null },
  { name: 'Naomie Kabedi', day: 9, answeredUntil: 8 },
  { name: 'Sarah Mutombo', day: 21, answeredUntil: 21 },
]

export function seedFollowUps(state: ServerState, now: number) {
  for (const traveller of FOLLOWED) followNamed(state, traveller, now)
}

export function followNamed(state: ServerState, traveller: FollowedTraveller, now = Date.now()) {
  const { name, day, answeredUntil, deliveryError, contacts = [] } = traveller
  const chance = new Chance(name)
  // A destructuring default applies only to undefined, so an explicit null stays null.
  const { phone = `+1555010${chance.digits(4)}` } = traveller
  const screening = {
    traveler_full_name: name,
    gender: 'FEMALE',
    traveler_nationality_country_code: 'CD',
    traveler_origin_country_code: 'CD',
    traveler_direction: 'ENTRY',
    phone_number: phone,
  } as const
  // Screened `day` days ago, so that this day of the follow-up falls on today.
  const visit = { post: NORTHGATE, at: now - day * DAY_MS, chance, screening } as const
  const row = followScreened(state, screen(state, visit))
  row.contacts = contacts.map(contact => ({ ...contact, id: nextId(state), triage: 'PENDING' }))
  // With day 12 and answers until day 6, days 1 to 6 are asked and answered, and days 7 to 12 are
  // only asked.
  for (let dayNo = 1; dayNo <= day; dayNo += 1) {
    const at = checkinTime(row, dayNo)
    // Today's check-in may still lie ahead. The earlier of the two times is used, so that the
    // reply, 25 minutes after it, is never later than `now`.
    if (dayNo <= answeredUntil) askAndHear(state, row, dayNo, Math.min(at, now - HEARD_AFTER_MS))
    else if (at <= now) {
      const message = sendCheckin(state, row, at)
      // Changes the message that `sendCheckin` has returned; without an error it keeps the status
      // it was given there.
      if (deliveryError) Object.assign(message, { status: 'FAILED', error: deliveryError })
    }
  }
  return row
}

/**
 * Read only while functions run. Calling `followNamed` during module loading, above this line,
 * would throw.
 */
const HEARD_AFTER_MS = 25 * MINUTE_MS

function askAndHear(state: ServerState, row: FollowUpRow, day_no: number, at: number) {
  const { channel } = row
  // Question, reply and check-in go together: a reply without the filled check-in would leave the
  // day looking unanswered.
  sendCheckin(state, row, at).status = 'DELIVERED'
  logMessage(state, row, { direction: 'IN', channel, status: 'RECEIVED' }, at + HEARD_AFTER_MS)
  fillCheckin(state, row, { day_no, status: 'OK', answered_via: channel })
}

/**
 * Sends the practice travellers the check-ins that have fallen due, and most of them answer. Nobody
 * answers for a traveller whom a real phone screened.
 */
export function letTravellersAnswer(state: ServerState, now: number) {
  // Has to come first, so that new arrivals have follow-up rows before the loop below looks for
  // them.
  followArrivals(state, serverDay(now))
  const everyday = new Set(
    rowsOf(state, 'primary_screenings')
      .filter(({ device_id }) => device_id?.startsWith('practice-phone'))
      .filter(({ traveler_full_name }) => !FOLLOWED.some(({ name }) => name === traveler_full_name))
      .map(({ client_uuid }) => client_uuid),
  )
  for (const row of rowsOf(state, 'traveller_followups')) {
    if (everyday.has(row.screening_uuid ?? '')) answerByChance(state, row, now)
  }
}

function answerByChance(state: ServerState, row: FollowUpRow, now: number) {
  // Built anew from the screening's id on each run, so the same traveller keeps the same habits.
  // The order of the draws below is part of that: one more or one fewer shifts those after it.
  const habits = new Chance(String(row.screening_uuid))
  // The draw stands before the channel test on purpose. On a later run the channel is already
  // WHATSAPP, and with the operands swapped the draw would be skipped and the reliability would
  // change.
  if (habits.happens(0.45) && row.channel === 'SMS') row.channel = 'WHATSAPP'
  if (row.channel === 'NONE') {
    Object.assign(row, { channel: 'EMAIL', email: `traveller${row.id}@travel.example` })
  }
  const reliability = habits.pick([0.95, 0.95, 0.9, 0.6])
  // Read once before the loop, so the messages sent below do not move the limit.
  const askedUntil = row.messages.at(-1)?.at ?? ''
  for (let dayNo = 1; dayNo <= FOLLOW_UP_DAYS; dayNo += 1) {
    const at = checkinTime(row, dayNo)
    const isToday = row.start_day + dayNo === serverDay(now)
    // Drawn before the checks that may skip the day, so days already handled still use up their
    // draw. Today's odds are halved, for example from 0.95 to 0.475.
    const answers = habits.happens(isToday ? reliability / 2 : reliability)
    // Waits until a reply would also lie in the past, so a check-in is sent at the earliest 25
    // minutes after its time.
    if (at + HEARD_AFTER_MS > now) return
    // A day that was asked without an answer is not decided again on the next run.
    if (serverTime(at) <= askedUntil || checkinOn(row, dayNo)) continue
    if (answers) askAndHear(state, row, dayNo, at)
    else sendCheckin(state, row, at)
  }
}
