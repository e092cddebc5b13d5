import { isRecord, recordList, recordsIn } from '@/records/guards'
import { looseText, readCount, upperCode } from '@/records/values'

// The server runs each traveller's follow-up, and nothing of it is kept on the phone. A text that
// the server leaves out is empty here, and a count is 0.

export const FOLLOWUP_GROUPS = ['overdue', 'due_today', 'upcoming', 'no_more'] as const

/** By when the next check-in is due. */
export type FollowupGroup = (typeof FOLLOWUP_GROUPS)[number]

/** How an officer can report that a check-in went. */
export const FOLLOWUP_OUTCOMES = ['OK', 'SYMPTOMATIC', 'UNREACHABLE'] as const

export type FollowupOutcome = (typeof FOLLOWUP_OUTCOMES)[number]

export type TravellerFollowup = ReturnType<typeof readRow>
export type FollowupDetail = ReturnType<typeof readDetail>
export type FollowupDay = ReturnType<typeof readDay>
export type FollowupCheckin = ReturnType<typeof readCheckin>
export type FollowupMessage = ReturnType<typeof readMessage>
export type FollowupContact = ReturnType<typeof readContact>
export type FollowupSummary = ReturnType<typeof readSummary>

type Fields = Record<string, unknown>

const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {})
const countOf = (value: unknown) => readCount(value) ?? 0

function listOf<Item>(list: unknown, read: (fields: Fields) => Item): Item[] {
  return recordsIn(list).map(read)
}

function readRow(row: Fields) {
  return {
    id: looseText(row.id),
    name: looseText(row.name),
    cohort: looseText(row.cohort),
    cohort_label: looseText(row.cohort_label),
    day_no: countOf(row.day_no),
    total_days: countOf(row.total_days),
    status: looseText(row.status),
    /** The next check-in, in server time. */
    due_at: looseText(row.due_at),
    last_channel_ok: upperCode(row.last_channel_ok),
    missed_streak: countOf(row.missed_streak),
    bucket: looseText(row.bucket),
  }
}

function readDay(day: Fields) {
  return { day_no: countOf(day.day_no), date: looseText(day.date), state: upperCode(day.state) }
}

function readCheckin(checkin: Fields) {
  const { symptom_codes: codes } = checkin
  return {
    id: looseText(checkin.id),
    due_date: looseText(checkin.due_date),
    day_no: countOf(checkin.day_no),
    status: upperCode(checkin.status),
    /** A channel, or OFFICER. */
    answered_via: upperCode(checkin.answered_via),
    symptom_codes: Array.isArray(codes) ? codes.map(looseText) : [],
    /** In °C. */
    temperature_value: looseText(checkin.temperature_value),
    note: looseText(checkin.note),
  }
}

function readMessage(message: Fields) {
  return {
    id: looseText(message.id),
    /** In server time. */
    at: looseText(message.at),
    /** IN for the traveller's reply. */
    direction: upperCode(message.direction),
    channel: looseText(message.channel),
    status: upperCode(message.status),
    error: looseText(message.error),
    template_code: looseText(message.template_code),
  }
}

function readContact(contact: Fields) {
  return {
    id: looseText(contact.id),
    type: looseText(contact.type),
    confidence: looseText(contact.confidence),
    name: looseText(contact.name),
    ref: looseText(contact.ref),
    triage: upperCode(contact.triage),
  }
}

export function readDetail(data: unknown) {
  const detail = fieldsOf(data)
  const consent = fieldsOf(detail.consent)
  return {
    ...readRow(detail),
    phone_e164: looseText(detail.phone_e164),
    email: looseText(detail.email),
    address: looseText(detail.destination_address_text),
    channel_pref: looseText(detail.channel_pref),
    active_channel: looseText(detail.active_channel),
    poe_code: looseText(detail.poe_code),
    owning_district: looseText(detail.owning_district),
    consent: { version: looseText(consent.version), source: looseText(consent.source) },
    window_start: looseText(detail.window_start),
    window_end: looseText(detail.window_end),
    days_left: countOf(detail.days_left),
    days: listOf(detail.days, readDay),
    checkins: listOf(detail.checkins, readCheckin),
    messages: listOf(detail.messages, readMessage),
    contacts: listOf(detail.contacts, readContact),
  }
}

export const isDetail = (data: Fields) => looseText(data.id) !== ''
export const isPage = (data: Fields) => recordList(data.rows) !== null
export const isSummary = (data: Fields) => isRecord(data.counts) || Array.isArray(data.overdue)

export function readPage(data: unknown) {
  const { rows, next_cursor, count } = fieldsOf(data)
  return { rows: listOf(rows, readRow), cursor: looseText(next_cursor), count: countOf(count) }
}

/** An older server answers with the whole lists in place of their counts: they are the `snapshot`. */
export function readSummary(body: Fields) {
  const data = fieldsOf(body.data)
  const snapshot = Array.isArray(data.overdue)
    ? new Map(FOLLOWUP_GROUPS.map(group => [group, listOf(data[group], readRow)]))
    : null
  return {
    counts: snapshot ? countLists(snapshot) : readCounts(fieldsOf(data.counts)),
    next_run_label: looseText(data.next_run_label),
    scopeLabel: looseText(fieldsOf(body.scope).label) || looseText(data.scope_label),
    snapshot,
  }
}

function readCounts(counts: Fields) {
  return {
    overdue: countOf(counts.overdue),
    due_today: countOf(counts.due_today),
    upcoming: countOf(counts.upcoming),
    no_more_checkins: countOf(counts.no_more_checkins),
    active_total: countOf(counts.active_total),
  }
}

function countLists(lists: ReadonlyMap<FollowupGroup, unknown[]>) {
  const size = (group: FollowupGroup) => lists.get(group)?.length ?? 0
  const [overdue, due_today, upcoming] = [size('overdue'), size('due_today'), size('upcoming')]
  const active_total = overdue + due_today + upcoming
  return { overdue, due_today, upcoming, no_more_checkins: 0, active_total }
}
