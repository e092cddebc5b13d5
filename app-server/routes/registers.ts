/*
 * Answers the registers and reports: lists of screenings and cases, single records, daily counts,
 * an export and the voiding of a screening. Lists start from the rows in the user's area, are cut
 * by the dates and filters of the query and are sorted newest first. The screening list, the
 * export and the statistics share one such selection, so the same query covers the same rows in
 * each. Voiding is the only route here that changes the state, and it also closes the referral.
 */
import type { Context, Hono } from 'hono'
import { isFebrile } from '@/records/temperature'
import { parseSqlTimestamp } from '@/records/time/timestamps'
import { trimmedText } from '@/records/values'
import { normaliseSyndromeCode } from '@/screening/secondary/syndromeCodes'
import { paged, refuse, success, updatedAfter, withinDates } from '../answers'
import { dayCounter } from '../counts'
import type { CaseRow } from '../rows/cases'
import { listings } from '../rows/listings'
import { closeReferral, referralOf } from '../rows/referrals'
import { capturedAt, isVoided } from '../rows/screenings'
import { findInScope, rowsInScope, userOf } from '../scope'
import { type Fields, reviseRow, type ServerState } from '../state'
import { serverDay, serverTime, startOfDay } from '../time'

const SCREENINGS = 'primary_screenings'
const CASES = 'secondary_screenings'
const MOST_EXPORTED = 5000
/**
 * Counted after trimming, so padding with spaces does not help.
 */
const LEAST_VOID_REASON = 10
/** The dates of these paths are days in UTC. */
const UTC = 0

/** The lists of screenings and of cases, which the registers and the reports read. */
export function registerRoutes(app: Hono, state: ServerState) {
  app.get('/primary-records', c => success(c, paged(c, askedScreenings(c, state))))

  app.get('/primary-records/stats', c => success(c, statistics(c, state)))

  app.get('/primary-records/trend', c => {
    const countDay = dayCounter(c, state)
    // A missing, zero or non-numeric value gives 7 days, and 200 is cut to 90.
    const days = Math.min(Number(c.req.query('days')) || 7, 90)
    const series = Array.from({ length: days }, (_, index) => {
      // The series ends today: with 7 days, index 0 is today minus 6 and index 6 is today.
      const day = serverDay() - days + 1 + index
      return { date: serverTime(startOfDay(day)).slice(0, 10), ...countDay(day) }
    })
    return success(c, { series })
  })

  app.get('/primary-records/export', c => {
    const all = askedScreenings(c, state)
    // Of 7000 matching rows, 5000 are sent, and the answer tells of 7000 in total and marks the
    // cut.
    const rows = all.slice(0, MOST_EXPORTED)
    const truncated = rows.length < all.length
    return success(c, rows, { truncated, exported: rows.length, total_in_window: all.length })
  })

  app.get('/primary-records/:id', c => {
    const screening = findInScope(c, state, SCREENINGS, { outside: 404 })
    return success(c, listings(state).wholeScreening(screening))
  })

  app.patch('/primary-records/:id/void', async c => {
    const body = await c.req.json<Fields>()
    const user = userOf(c, state, body.user_id)
    // A screening from outside the user's area is answered with 404, not 403.
    const screening = findInScope(c, state, SCREENINGS, { outside: 404, user })
    const void_reason = trimmedText(body.void_reason)
    // The reason is tested before the status, so a short reason for a voided record gets 422, not
    // 409.
    if (void_reason.length < LEAST_VOID_REASON) {
      return refuse(c, 422, `The void reason must be at least ${LEAST_VOID_REASON} characters.`)
    }
    // Going on would overwrite the reason, time and user of the first void.
    if (isVoided(screening)) return refuse(c, 409, 'This record is voided already.')
    const voided = { void_reason, voided_at: serverTime(), voided_by_user_id: Number(user.id) }
    reviseRow(screening, { record_status: 'VOIDED', ...voided })
    const referral = referralOf(state, screening.client_uuid)
    // The traveller's referral would otherwise stay in the queue for a screening that no longer
    // counts.
    if (referral) closeReferral(referral)
    return success(c, listings(state).ofScreening(screening))
  })

  // Pages of cases are capped at 100 rows.
  app.get('/screening-records', c => success(c, paged(c, askedCases(c, state), { most: 100 })))

  app.get('/screening-records/:id', c => {
    const held = findInScope(c, state, CASES, { outside: 404 })
    return success(c, listings(state).wholeCase(held))
  })
}

/** Tests a row against those of the fields that the query names, and against its `search`. */
function matcher(c: Context, exact: string[], searched: string[]) {
  const query = c.req.query()
  // Fields that are absent or empty in the query set no condition.
  const asked = exact.filter(field => query[field])
  // Without a search this gives one empty word, which every text contains, so all rows pass.
  const words = (query.search ?? '').toLowerCase().split(/\s+/)
  return (row: Fields) => {
    const text = searched.map(field => row[field] ?? '').join(' ')
    // Values are compared as text, so a stored 1 matches '1' in the query. Each search word must
    // occur somewhere, but different words may match different fields.
    return (
      asked.every(field => String(row[field]) === query[field]) &&
      words.every(word => text.toLowerCase().includes(word))
    )
  }
}

function askedScreenings(c: Context, state: ServerState) {
  // A missing parameter becomes NaN, which is falsy and sets no limit, as does 0.
  const leastCelsius = Number(c.req.query('temp_min'))
  const isAsked = matcher(
    c,
    ['poe_code', 'record_status', 'gender', 'symptoms_present', 'referral_created', 'sync_status'],
    ['traveler_full_name', 'screener_name', 'device_id', 'poe_code', 'client_uuid'],
  )
  // Each time is worked out once and carried through the sort. Filters come after the listing
  // because they test the listed row. Once a least temperature is set, a row without one counts as
  // 0 and drops out.
  return withinDates(c, updatedAfter(c, rowsInScope(c, state, SCREENINGS)), capturedAt, UTC)
    .map(row => ({ row, time: capturedAt(row) }))
    .sort((a, b) => b.time - a.time)
    .map(({ row }) => row)
    .map(listings(state).ofScreening)
    .filter(row => isAsked(row) && (!leastCelsius || (row.temperature_c ?? 0) >= leastCelsius))
}

function askedCases(c: Context, state: ServerState) {
  const openedAt = (row: CaseRow) => parseSqlTimestamp(row.opened_at)
  const syndrome = c.req.query('syndrome')
  const { ofCase } = listings(state)
  const isAsked = matcher(
    c,
    ['poe_code', 'case_status', 'risk_level', 'final_disposition', 'sync_status'],
    [
      'traveler_full_name',
      'travel_document_number',
      'opener_name',
      'syndrome_classification',
      'client_uuid',
    ],
  )
  // The syndrome matches as it was typed or in its normalised form.
  const hasSyndrome = ({ syndrome_classification: code }: CaseRow) =>
    !syndrome || code === syndrome || code === normaliseSyndromeCode(syndrome)
  // The filter sees the stored and the listed fields together, so a search can match a field that
  // the summary leaves out; only the summary is returned.
  return withinDates(c, updatedAfter(c, rowsInScope(c, state, CASES)), openedAt, UTC)
    .filter(hasSyndrome)
    .sort((a, b) => openedAt(b) - openedAt(a))
    .map(row => ({ row, listed: ofCase(row) }))
    .filter(({ row, listed }) => isAsked({ ...row, ...listed }))
    .map(({ listed }) => listed)
}

function statistics(c: Context, state: ServerState) {
  // Voided screenings are left out of every figure under `windowed` and `by_gender`.
  const counted = askedScreenings(c, state).filter(row => row.record_status !== 'VOIDED')
  const count = (isOne: (row: (typeof counted)[number]) => unknown) => counted.filter(isOne).length
  // A whole of 0 is returned as it is, which avoids dividing by zero. For 1 of 3, 1000 / 3 rounds
  // to 333 and gives 33.3.
  const percent = (part: number, whole: number) => whole && Math.round((part * 1000) / whole) / 10
  const symptomatic = count(row => row.symptoms_present)
  const referred = count(row => row.referral_created)
  const pickedUp = count(row => row.secondary_case_id)

  const countDay = dayCounter(c, state)
  const today = serverDay()
  const { total } = countDay(today)
  const waiting = rowsInScope(c, state, 'notifications').filter(row => row.status === 'OPEN')
  // For `vs_yesterday` the time elapsed today is handed to yesterday's count, ten hours at ten
  // o'clock, so that a part of a day is not set against a whole one.
  return {
    windowed: {
      total: counted.length,
      symptomatic,
      referred,
      fever: count(isFebrile),
      symptomatic_rate: percent(symptomatic, counted.length),
      referral_pickup_rate: percent(pickedUp, referred),
    },
    today: {
      total,
      vs_yesterday: total - countDay(today - 1, Date.now() - startOfDay(today)).total,
      open_referrals: waiting.length,
    },
    by_gender: {
      MALE: count(row => row.gender === 'MALE'),
      FEMALE: count(row => row.gender === 'FEMALE'),
    },
  }
}
