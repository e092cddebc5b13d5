/*
 * Works out how a traveller's follow-up stands on a given day, purely from the row and the day
 * number passed in. Day 0 is `start_day`, and check-ins count from day 1 to `FOLLOW_UP_DAYS`.
 * `queueRow` derives the streak of missed days first, because `nextDue` needs it to tell overdue
 * from due today. `followUpDetail` extends that same queue row with the day-by-day calendar,
 * contacts and history.
 */
import { dateOfDay, HOUR_MS, serverTime, startOfDay } from '../time'
import { checkinOn, FOLLOW_UP_DAYS, type FollowUpRow } from './followUps'

/** The hour of the server's day at which the check-ins go out. */
export const CHECKIN_HOUR = 9

export const checkinTime = (row: FollowUpRow, dayNo: number) =>
  startOfDay(row.start_day + dayNo) + CHECKIN_HOUR * HOUR_MS

const DAY_NUMBERS = Array.from({ length: FOLLOW_UP_DAYS }, (_, index) => index + 1)

/** An officer's try in vain leaves the day unanswered. */
const hasAnswered = (row: FollowUpRow, dayNo: number) =>
  (checkinOn(row, dayNo)?.status ?? 'UNREACHABLE') !== 'UNREACHABLE'

/**
 * Counts the unanswered days before `dayNo` since the last answer. On day 5 with the last answer
 * on day 2, four earlier days less 2 gives 2, for days 3 and 4; with no answer at all it gives 4.
 * Today itself is not counted, but an answer today ends the streak.
 */
function missedStreak(row: FollowUpRow, dayNo: number) {
  if (hasAnswered(row, dayNo)) return 0
  const earlier = DAY_NUMBERS.filter(day => day < dayNo)
  return earlier.length - (earlier.findLast(day => hasAnswered(row, day)) ?? 0)
}

/** Whoever has answered or was tried today is next due tomorrow. */
function nextDue(row: FollowUpRow, dayNo: number, missed: number) {
  // Any check-in today counts as done, even UNREACHABLE, and so does day 0, whose next check-in is
  // day 1.
  const isDone = dayNo < 1 || checkinOn(row, dayNo) !== undefined
  // On day 21 an open check-in is still due (21 is not above 21), but once it is done the sum is
  // 22 and nothing more follows.
  if (dayNo + Number(isDone) > FOLLOW_UP_DAYS) return { bucket: 'no_more', due_at: null }
  const dueOn = (day: number) => serverTime(checkinTime(row, day))
  if (isDone) return { bucket: 'upcoming', due_at: dueOn(dayNo + 1) }
  // An overdue traveller is due since the first day of the streak: on day 5 with 2 missed, that is
  // day 3.
  return { bucket: missed > 0 ? 'overdue' : 'due_today', due_at: dueOn(dayNo - missed) }
}

function statusOf({ checkins }: FollowUpRow, dayNo: number) {
  // Tested first, so a traveller who had symptoms also ends as COMPLETED once the days are over.
  if (dayNo > FOLLOW_UP_DAYS) return 'COMPLETED'
  return checkins.some(({ status }) => status === 'SYMPTOMATIC') ? 'ESCALATED' : 'ACTIVE'
}

/** A traveller as the queue lists them on a `serverDay`. */
export function queueRow(row: FollowUpRow, today: number) {
  // An arrival still to come counts as day 0. The number may run past the last day, which
  // `statusOf` and `nextDue` rely on; only the `day_no` shown is capped.
  const dayNo = Math.max(today - row.start_day, 0)
  const missed_streak = missedStreak(row, dayNo)
  // `fillCheckin` appends, so the last match is the answer recorded latest, which need not be the
  // one with the highest day number.
  const via = row.checkins.findLast(({ status }) => status !== 'UNREACHABLE')?.answered_via
  return {
    id: row.id,
    name: row.name,
    cohort: row.cohort,
    cohort_label: null,
    day_no: Math.min(dayNo, FOLLOW_UP_DAYS),
    total_days: FOLLOW_UP_DAYS,
    status: statusOf(row, dayNo),
    last_channel_ok: via === 'OFFICER' ? 'CALL' : (via ?? null),
    missed_streak,
    ...nextDue(row, dayNo, missed_streak),
  }
}

function consentOf({ consent_version, screening_uuid }: FollowUpRow) {
  if (consent_version) return { version: consent_version, source: 'SECONDARY_SCREENING' }
  return { version: 'v1', source: screening_uuid ? 'PRIMARY_SCREENING' : 'OFFICER' }
}

/** Check-ins and messages stand newest first. */
export function followUpDetail(row: FollowUpRow, today: number) {
  // Not raised to 0 as in `queueRow`, so before the arrival no day is marked as today.
  const dayNo = today - row.start_day
  const dateOf = (day: number) => dateOfDay(row.start_day + day)
  const stateOf = (day: number) => {
    // An answer goes before the calendar, so today shows its status once answered. A past day with
    // only an UNREACHABLE try shows as missed.
    if (hasAnswered(row, day)) return checkinOn(row, day)?.status.toLowerCase()
    if (day === dayNo) return 'today'
    return day < dayNo ? 'missed' : 'pending'
  }
  const missed = DAY_NUMBERS.filter(day => day < dayNo && !checkinOn(row, day)).map(day_no => ({
    id: `missed-${day_no}`,
    day_no,
    status: 'MISSED',
  }))
  return {
    ...queueRow(row, today),
    phone_e164: row.phone_e164,
    email: row.email,
    channel_pref: row.channel,
    active_channel: row.channel,
    poe_code: row.poe_code,
    owning_district: row.district_code,
    consent: consentOf(row),
    window_start: dateOf(1),
    window_end: dateOf(FOLLOW_UP_DAYS),
    days_left: Math.max(FOLLOW_UP_DAYS - dayNo, 0),
    days: DAY_NUMBERS.map(day_no => ({ day_no, date: dateOf(day_no), state: stateOf(day_no) })),
    checkins: [...row.checkins, ...missed]
      .map(checkin => ({ ...checkin, due_date: dateOf(checkin.day_no) }))
      .sort((a, b) => b.day_no - a.day_no),
    messages: row.messages.toReversed(),
    contacts: row.contacts,
  }
}
