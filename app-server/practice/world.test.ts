// @vitest-environment node
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CASE_FIELD_NORMALIZERS } from '@/records/caseFields'
import { DAY_MS } from '@/records/time/calendar'
import { parseSqlTimestamp, parseTimestamp } from '@/records/time/timestamps'
import { findAccount } from '../accounts'
import { createAppServer } from '../appServer'
import { caseOf, isFiled } from '../rows/cases'
import { referralOf } from '../rows/referrals'
import { capturedAt, findScreening, isVoided } from '../rows/screenings'
import { findById, rowsOf, type ServerState } from '../state'
import { ask } from '../testing'
import { HOUR_MS, serverDay } from '../time'
import { travellerNamed } from './namedTravellers'
import { NORTHGATE } from './posts'
import { seedPractice } from './world'

/**
 * Noon in Africa/Maputo, the time zone of the practice screenings, which is two hours ahead of
 * UTC.
 */
const NOON = Date.parse('2026-03-11T10:00:00Z')
const TABLES = ['primary_screenings', 'notifications', 'secondary_screenings', 'alerts']

beforeEach(() => {
  // Only Date is replaced. Timers stay real, so awaited requests do not hang on a stopped clock.
  vi.useFakeTimers({ toFake: ['Date'], now: NOON })
})
afterEach(() => {
  vi.useRealTimers()
})

const practiceState = () => createAppServer({ practice: true }).state
/**
 * Gives the distinct values in the default sort order, which compares them as text. That is why
 * null, read as "null", comes after the capitalised levels in the expectation for cases below.
 */
const valuesOf = (rows: Record<string, unknown>[], field: string) =>
  [...new Set(rows.map(row => row[field]))].sort()

test('a server is empty unless it is asked for the practice world', () => {
  expect(createAppServer().state.tables.size).toBe(0)
})

test.each([
  ['at noon', NOON],
  ['just after midnight', NOON - 11.9 * HOUR_MS],
])('the rows of a world made %s agree with each other, and none lies ahead', (_, now) => {
  vi.setSystemTime(now)
  const state = practiceState()
  const rows = TABLES.flatMap(table => rowsOf(state, table))
  // The rows of all four tables are pooled, so an id shared between two tables fails just like one
  // repeated within a table.
  expect(valuesOf(rows, 'client_uuid')).toHaveLength(rows.length)
  // Comparing the filtered rows with an empty list, rather than counting them, makes a failure
  // print the offending rows.
  expect(rows.filter(row => parseTimestamp(row.updated_at, 'server') > now)).toEqual([])
  expect(rows.filter(row => !row.district_code)).toEqual([])

  for (const screening of rowsOf(state, 'primary_screenings')) {
    const officer = findAccount(state.accounts, screening.captured_by_user_id)
    const referral = referralOf(state, screening.client_uuid)
    // A screening whose officer cannot be found fails here as well, since undefined does not equal
    // its post.
    if (officer?.poe_code !== screening.poe_code) expect.fail(`No officer for ${screening.id}`)
    // Holds in both directions: symptoms without a referral fail, and so does a referral without
    // symptoms.
    expect(Boolean(referral)).toBe(screening.symptoms_present === 1)
  }
  for (const referral of rowsOf(state, 'notifications')) {
    const held = caseOf(state, referral.primary_screening_id)
    // The status of a referral follows from its case: none means OPEN, an unfiled one IN_PROGRESS
    // and a filed one CLOSED.
    expect(referral.status).toBe(held ? (isFiled(held) ? 'CLOSED' : 'IN_PROGRESS') : 'OPEN')
  }
  for (const held of rowsOf(state, 'secondary_screenings')) {
    const screening = findScreening(state, held.primary_screening_id)
    // A missing screening gives undefined, which toBeLessThan rejects, so this also checks that
    // the case points to an existing screening.
    expect(screening && capturedAt(screening)).toBeLessThan(parseSqlTimestamp(held.opened_at))
    for (const [field, normalize] of Object.entries(CASE_FIELD_NORMALIZERS)) {
      // Stored values must already be in normal form, so normalizing them again may change
      // nothing, not even undefined into null.
      expect(normalize(held[field])).toBe(held[field])
    }
  }
  for (const alert of rowsOf(state, 'alerts')) {
    const held = findById(state, 'secondary_screenings', alert.secondary_screening_id)
    // The alert carries its own post and risk level, and these have to match the case behind it.
    expect(held).toMatchObject({ poe_code: alert.poe_code, risk_level: alert.risk_level })
  }
})

test('each list has something of every kind to show', () => {
  const state = practiceState()
  const alerts = rowsOf(state, 'alerts')
  // Alerts are taken from all posts, but the cases of this one post must show every status and
  // risk level by themselves.
  const cases = rowsOf(state, 'secondary_screenings').filter(row => row.poe_code === NORTHGATE)
  expect(alerts.length).toBeGreaterThan(60)
  expect(valuesOf(alerts, 'status')).toEqual(['ACKNOWLEDGED', 'CLOSED', 'OPEN'])
  expect(valuesOf(alerts, 'risk_level')).toEqual(['CRITICAL', 'HIGH', 'LOW', 'MEDIUM'])
  expect(valuesOf(alerts, 'routed_to_level')).toEqual(['DISTRICT', 'NATIONAL', 'PHEOC', 'POE'])
  expect(valuesOf(cases, 'case_status')).toEqual(['CLOSED', 'DISPOSITIONED', 'IN_PROGRESS', 'OPEN'])
  expect(valuesOf(cases, 'risk_level')).toEqual(['CRITICAL', 'HIGH', 'LOW', 'MEDIUM', null])
  expect(travellerNamed(state, 'Wanjiku Gathoni').referral.reason_code).toBe('SELF_SCREEN_FLAGGED')
  expect(travellerNamed(state, 'Marceline Tshibanda')).toMatchObject({
    secondaryCase: { samples: [{ sample_status: 'POSITIVE' }] },
    alert: { status: 'ACKNOWLEDGED' },
  })
})

test('the home page counts the rows of the post, without the voided ones', async () => {
  const server = createAppServer({ practice: true })
  const here = rowsOf(server.state, 'primary_screenings').filter(row => row.poe_code === NORTHGATE)
  const counted = here.filter(row => !isVoided(row))
  const { data: trend } = await ask(server, '/dashboard/trend?user_id=1&days=40')
  const { data: live } = await ask(server, '/home/live?user_id=1')

  // Makes sure that there is a voided row at all; without one, the counts below would pass even if
  // voided rows were included.
  expect(counted.length).toBeLessThan(here.length)
  // The series runs from the oldest day to today: index 0 is 39 days ago and index 39 is today.
  // Days without screenings must appear with a total of 0.
  expect(trend.series.map((day: { total: number }) => day.total)).toEqual(
    Array.from({ length: 40 }, (_, index) => serverDay() - 39 + index).map(
      day => counted.filter(row => serverDay(capturedAt(row)) === day).length,
    ),
  )
  // These numbers come from the world as seeded at NOON, so a change to the seeded referrals or
  // cases at this post can alter them.
  expect(live).toMatchObject({ open_referrals: 6, critical_referrals: 1, active_cases: 3 })
})

test('travellers go on arriving, the same ones however often the server was stopped', () => {
  // Sorted, because the two servers may insert the same travellers in a different order.
  const travellers = (state: ServerState) =>
    rowsOf(state, 'primary_screenings')
      .map(row => row.client_uuid)
      .sort()
  const [once, often] = [practiceState(), practiceState()]
  const before = travellers(once).length

  seedPractice(once, NOON + 2 * DAY_MS)
  // Covers the same two days in 17 calls, the first at NOON itself, where the world is already
  // filled.
  for (let hours = 0; hours <= 48; hours += 3) seedPractice(often, NOON + hours * HOUR_MS)

  // Without new arrivals the comparison below would hold trivially.
  expect(travellers(once).length - before).toBeGreaterThan(200)
  expect(travellers(often)).toEqual(travellers(once))
  // Seeding again must leave the accounts as a fresh world has them, with no officer added twice.
  expect(often.accounts).toEqual(practiceState().accounts)
})
