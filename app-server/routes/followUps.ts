/*
 * Runs the follow-up of travellers: the queue, the details of one traveller, and the answers,
 * calls, messages and contact decisions recorded on them. Group and day number are not read from
 * storage but worked out by queueRow for the day given by todayOf, so they depend on when one
 * asks. Handlers for one traveller begin with travellerOf, which checks the area. Those that
 * answer with a group compute it after their write. An answer with symptoms also raises an alert.
 */
import type { Context, Hono } from 'hono'
import { APP_CONFIG } from '@/records/appConfig'
import { parseTimestamp } from '@/records/time/timestamps'
import { readCount } from '@/records/values'
import { refusal, refuse, success } from '../answers'
import { placeCodes } from '../place'
import { insertAlert } from '../rows/alerts'
import { caseOf } from '../rows/cases'
import { followArrivals, hasDied } from '../rows/followedTravellers'
import {
  type Checkin,
  type FollowUpRow,
  fillCheckin,
  follow,
  logMessage,
  OUTCOMES,
  sendCheckin,
} from '../rows/followUps'
import { CHECKIN_HOUR, followUpDetail, queueRow } from '../rows/followUpView'
import { findInScope, rowsInScope, userOf } from '../scope'
import type { Fields, ServerState } from '../state'
import { serverDay } from '../time'

type QueueRow = ReturnType<typeof queueRow>

/** `_now`, in server time, rehearses another day. */
const todayOf = (c: Context) =>
  serverDay(parseTimestamp(c.req.query('_now'), 'server') || undefined)

/** The 21-day follow-up of travellers. */
export function followUpRoutes(app: Hono, state: ServerState) {
  const travellerOf = (c: Context) => findInScope(c, state, 'traveller_followups', { outside: 403 })
  // Computed anew on each call, so calling it after a write gives the group that the traveller has
  // moved to.
  const bucketOf = (c: Context, row: FollowUpRow) => queueRow(row, todayOf(c)).bucket

  app.get('/follow-up/queue', c => {
    const user = userOf(c, state)
    const today = todayOf(c)
    // Has to run before the rows are read, so that what it changes for today already shows in this
    // answer.
    followArrivals(state, today)
    // Travellers who have died and follow-ups that are completed are removed here, before the page
    // and the summary part, so neither counts them.
    const queue = rowsInScope(c, state, 'traveller_followups')
      .filter(row => !hasDied(state, row))
      .map(row => queueRow(row, today))
      .filter(row => row.status !== 'COMPLETED')
    // Any text in the parameter asks for the counts, even '0'. Without it the route gives a page
    // of rows.
    if (!c.req.query('summary')) return success(c, pageOf(c, queue))
    // Takes the narrowest place that the user has: post, then district, then province, then the
    // whole country.
    const label = user.poe_name ?? user.district_name ?? user.province_name ?? 'Kavelia'
    return success(c, summaryOf(queue), { scope: { label } })
  })

  app.get('/follow-up/:id', c => success(c, followUpDetail(travellerOf(c), todayOf(c))))

  app.post('/follow-up/:id/outcome', async c => {
    const row = travellerOf(c)
    // Validates before anything is written, so a refused answer leaves the check-in as it was.
    const answer = readAnswer(c, await c.req.json<Fields>())
    // The day is read before the check-in is filled. The group in the reply is worked out
    // afterwards, from the changed row.
    const { day_no } = queueRow(row, todayOf(c))
    fillCheckin(state, row, { ...answer, day_no, answered_via: 'OFFICER' })
    const isIll = answer.status === 'SYMPTOMATIC'
    const alert = isIll ? alertOnSymptoms(state, row, answer, userOf(c, state).id) : null
    return success(c, { bucket: bucketOf(c, row), alert_id: alert?.id ?? null })
  })

  app.post('/follow-up/:id/call', c => {
    // Records only the attempt. No check-in is filled, so the outcome has to be sent separately.
    const call = { direction: 'OUT', channel: 'CALL', status: 'ATTEMPTED' } as const
    return success(c, logMessage(state, travellerOf(c), call))
  })

  app.post('/follow-up/:id/send', c => {
    const row = travellerOf(c)
    // The spread is evaluated first, so the group is computed after the check-in was sent.
    return success(c, { ...sendCheckin(state, row), bucket: bucketOf(c, row) })
  })

  app.post('/follow-up/:id/contacts/:contactId', async c => {
    const row = travellerOf(c)
    // The path gives text, so the id is compared as text.
    const contact = row.contacts.find(({ id }) => String(id) === c.req.param('contactId'))
    if (!contact) return refuse(c, 404, 'Contact not found.')
    const { decision } = await c.req.json<Fields>()
    if (decision !== 'ENROL' && decision !== 'DISMISS') return refuse(c, 422, 'Unknown decision.')
    // A decision is made once. Repeating the request, or sending the opposite one, returns the
    // contact unchanged and enrols nobody a second time.
    if (contact.triage !== 'PENDING') return success(c, contact)
    contact.triage = decision === 'ENROL' ? 'ENROLLED' : 'DISMISSED'
    if (decision === 'ENROL') {
      const name = contact.name ?? contact.ref ?? 'Unnamed traveller'
      const person = { name, phone_e164: contact.phone_e164, email: null, screening_uuid: null }
      // The contact gets a follow-up of their own, starting today and not on the first traveller's
      // start day. That traveller's row is passed along as the last argument.
      follow(state, { ...person, cohort: 'CONTACT', start_day: todayOf(c) }, row)
    }
    return success(c, contact)
  })
}

/**
 * The group no_more is reported as no_more_checkins. The active total is the length of the queue,
 * not the sum of the four groups.
 */
function summaryOf(queue: QueueRow[]) {
  const count = (group: string) => queue.filter(row => row.bucket === group).length
  const counts = {
    overdue: count('overdue'),
    due_today: count('due_today'),
    upcoming: count('upcoming'),
    no_more_checkins: count('no_more'),
    active_total: queue.length,
  }
  // Padding keeps two digits, so an hour of 8 would read 08:00.
  return { counts, next_run_label: `${String(CHECKIN_HOUR).padStart(2, '0')}:00` }
}

/** The cursor names a place in the order, not a count of rows: rows may leave between two pages. */
function pageOf(c: Context, queue: QueueRow[]) {
  const { group, limit, cursor = '' } = c.req.query()
  // Rows are ordered by due time, then by id. The ids are padded because they are compared as
  // text: '9' would come after '12', but 0000000009 comes before 0000000012.
  const placeOf = (row: QueueRow) => `${row.due_at}|${String(row.id).padStart(10, '0')}`
  const members = queue.filter(row => row.bucket === group)
  // The comparison is strict, so the row that the cursor names is not shown again. If that row has
  // left the queue, its place still divides the order.
  const rest = members
    .filter(row => placeOf(row) > cursor)
    .sort((a, b) => (placeOf(a) < placeOf(b) ? -1 : 1))
  // A limit that is missing, 0 or not a number gives 50, and a negative one gives 1.
  const rows = rest.slice(0, Math.max(Number(limit) || 50, 1))
  const last = rows.at(-1)
  // With 120 rows and a limit of 50, the pages find 120, 70 and 20 rows left. The first two return
  // a cursor and the third returns null.
  const next_cursor = last && rest.length > rows.length ? placeOf(last) : null
  // The count covers the whole group, so it does not shrink from page to page.
  return { rows, next_cursor, count: members.length }
}

type Answer = Required<Pick<Checkin, 'status' | 'symptom_codes' | 'temperature_value'>>

/**
 * Throws a 422 on the first thing that makes no sense, so the caller gets either a complete answer
 * or none.
 */
function readAnswer(c: Context, { outcome, symptom_codes, temperature = null }: Fields): Answer {
  const status = OUTCOMES.find(known => known === outcome)
  if (!status) throw refusal(c, 422, 'Unknown outcome.')
  const celsius = readCount(temperature)
  // Null means that nothing was measured and passes. A value that was sent but cannot be read also
  // gives null for celsius, and is refused here. Both 30 and 45 are accepted.
  if (temperature !== null && (celsius === null || celsius < 30 || celsius > 45)) {
    throw refusal(c, 422, 'The temperature must be a number from 30 to 45.')
  }
  // Codes that are not a list are taken as none, without a refusal.
  const codes = Array.isArray(symptom_codes) ? symptom_codes.map(String) : []
  return { status, symptom_codes: codes, temperature_value: celsius }
}

/** Most travellers under follow-up have no case, so the alert names the traveller itself. */
function alertOnSymptoms(state: ServerState, row: FollowUpRow, answer: Answer, userId: unknown) {
  // The codes DRY_COUGH and FEVER read "DRY COUGH, FEVER" in the alert. Without codes it says
  // "none named".
  const symptoms = answer.symptom_codes.join(', ').replaceAll('_', ' ') || 'none named'
  // The server makes the uuid, since the alert starts here and not on a phone. The case id is null
  // when the traveller has no case, and the place comes from the traveller's row.
  return insertAlert(state, {
    ...placeCodes(row),
    client_uuid: crypto.randomUUID(),
    created_by_user_id: Number(userId),
    secondary_screening_id: caseOf(state, row.screening_uuid)?.id ?? null,
    generated_from: 'RULE_BASED',
    risk_level: 'HIGH',
    alert_code: 'FOLLOWUP_SYMPTOMATIC',
    alert_title: 'Traveller on follow-up reports symptoms',
    alert_details: `${row.name} reports symptoms during the follow-up: ${symptoms}.`,
    routed_to_level: 'DISTRICT',
    ihr_tier: null,
    reported: { name: row.name, celsius: answer.temperature_value, followup_id: row.id },
    reference_data_version: APP_CONFIG.REFERENCE_DATA_VER,
    device_id: 'follow-up',
    app_version: APP_CONFIG.VERSION,
    platform: 'WEB',
    record_version: 1,
  })
}
