/*
 * Drives the secondary screening report through its screen, against a prepared server and the
 * phone's store. Answers, faults and stored cases are laid down before the report opens, because
 * opening it starts the load. The tests then read the tiles, the notices, the queries sent or the
 * pages of the PDF. Much of it turns on which source a figure comes from: the server's list, the
 * last list that came, or the phone's own rows.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { dbGet, dbGetAll } from '@/records/database/operations'
import { flushAll, getPendingCounts } from '@/records/sync'
import { keepRecord, startPhone, whileSending } from '@/records/sync/testing'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { localDateKey } from '@/records/time/timeText'
import {
  appears,
  find,
  goTo,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { catchDownloads } from '../pdf/testing'
import { answer, eventually, queriesTo } from '../testing'

const ADDRESS = '/secondary-screening/report'
const STORE = 'secondary_screenings'
const LIST = '/screening-records'
const AIRPORT = 'Kavelia International Airport'

let server: AppServer

beforeEach(() => {
  // The period is remembered for the session. Left over from one test, it would change the range
  // of the next, which counts on the last 30 days unless it sets its own.
  sessionStorage.clear()
  server = startPhone()
  // jsdom cannot draw.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('')
})

async function reload() {
  await goTo('/home')
  await goTo(ADDRESS)
}

async function open(who = 'screener') {
  const router = await openScreen(ADDRESS, who)
  // Waits until the first load has ended, well or badly, so that the tests of faults can use it
  // too.
  await appears(/Updated|Could not load/)
  return router
}

/**
 * The fields are spread last so that a test can set its own `opened_at`; without one the case is
 * opened now and falls within the default period.
 */
const keep = (key: string, fields = {}) =>
  keepRecord(STORE, key, { opened_at: sqlTimestampNow(), ...fields })
const listed = (client_uuid: string) => ({
  client_uuid,
  poe_code: 'Northgate Land Post',
  opened_at: sqlTimestampNow(),
  case_status: 'CLOSED',
  top_disease: { disease_code: 'ebola_virus_disease' },
})

test('the server’s cases count at once and offline later, but replace nothing on the phone', async () => {
  const kept = [await keep('own'), await keep('elsewhere', { poe_code: AIRPORT })]
  // The page count comes once as text and once as a number. Both pages must be read either way,
  // since `new` is only on the second.
  answer(server, LIST, { items: ['own', 'meanwhile'].map(listed), pages: '2' })
  answer(server, LIST, { items: ['elsewhere', 'new'].map(listed), pages: 2 })
  whileSending(async () => kept.push(await keep('meanwhile')))
  await open()
  // `own` and `elsewhere` are on the phone and in the list, yet count once: four ids, three of
  // them with a decision, make 75%.
  await eventually(() => shown('.figure-tile').slice(0, 2)).toEqual([
    '4 Cases opened',
    '3 Dispositioned 75%',
  ])
  await appears('Ebola Virus Disease (EVD) 3')

  await eventually(() => dbGet(STORE, 'new')).toMatchObject({ full_copy_version: 0 })
  expect(await dbGetAll(STORE)).toEqual(expect.arrayContaining(kept))
  setOnline(false)
  await open()
  await appears('Could not load the latest cases · This phone is offline')
  // Offline the phone's unchanged versions count again: one decision among three cases is 33%.
  await appears('33% of 3 cases reached a decision')
})

test('while a reload runs or fails, the cases stay as the server last listed them', async () => {
  const seen = listed('seen')
  const listedThen = (record_version: number, fields: object) =>
    answer(server, LIST, [{ ...seen, record_version, ...fields }])
  listedThen(1, { case_status: 'OPEN' })
  await open()
  await appears('0% of 1 case reached a decision; 1 still waiting. 1 case has no risk recorded.')
  await eventually(() => dbGet(STORE, 'seen')).toBeTruthy()

  // No status is passed, so the case takes CLOSED from `listed`, and the figure goes from 0% to
  // 100%.
  listedThen(2, { risk_level: 'CRITICAL' })
  await reload()
  const closed = '100% of 1 case reached a decision; 0 still waiting.'
  await appears(closed)
  server.fail(LIST, { status: 500, delayMs: 300 })
  await reload()
  await appears('Loading…')
  expect(textOf()).toContain(closed)
  await appears('The server answered 500 · Showing the copy saved at')
  expect(textOf()).toContain(closed)
  // The stored row is still the open one of version 1, so the 100% shown during the failed reload
  // comes from the last list and not from the store.
  expect(await dbGet(STORE, 'seen')).toMatchObject({ record_version: 1, case_status: 'OPEN' })

  // Version 3 on the phone is newer than the listed version 2, so the phone's undecided case now
  // counts.
  await keep('seen', { record_version: 3, case_status: 'IN_PROGRESS', sync_status: 'SYNCED' })
  setOnline(false)
  await reload()
  await appears('0% of 1 case reached a decision; 1 still waiting.')
  const downloads = catchDownloads()
  await press('Export PDF')
  await eventually(() => downloads).toHaveLength(1)
  expect((await downloads[0]?.pages())?.flat().join(' ')).toMatch(
    /Cases: 1 of 1 Made without a full answer from the server: .* on this phone\. Its last answer is of .* Key indicators/,
  )
})

test('after both reports have loaded, nothing is sent back', async () => {
  server = startPhone({ practice: true })
  await openScreen('/primary-screening/report', 'post')
  // Rows must have arrived in both stores before the flush; with empty stores the checks at the
  // end would pass and prove nothing.
  await eventually(() => dbGetAll('primary_screenings')).not.toEqual([])
  await open('post')
  await eventually(() => dbGetAll(STORE)).not.toEqual([])
  await flushAll()
  expect(server.requests.filter(({ method }) => method !== 'GET')).toEqual([])
  expect((await getPendingCounts()).filter(row => row.pending + row.phase2Pending > 0)).toEqual([])
}, 30_000)

test('no more than 50 pages are read, and the report says so', async () => {
  // Every page holds one row, so 50 pages read give the 50 in the message. With 80 answers
  // prepared, it is the limit that ends the reading and not a lack of pages.
  answer(server, LIST, { items: [listed('one')], pages: 80, total: 8000 }, 80)
  const downloads = catchDownloads()
  await open()
  expect(queriesTo(server, LIST)).toHaveLength(50)
  await appears('Partial: the figures count 50 of 8,000 cases.')
  await press('Export PDF')
  await eventually(() => downloads).toHaveLength(1)
  expect((await downloads[0]?.pages())?.[0]).toContain(
    'Partial: the figures count 50 of 8000 cases.',
  )
  await type('Case Status', 'OPEN')
  await appears('Older cases are not loaded.')
})

test.each([
  [{ status: 500 }, 'The server answered 500'],
  [{ status: 200, body: '<html>Sign in</html>' }, 'The server answered 200'],
  [{ drop: true }, 'The server did not answer'],
])(
  '%o is told, first in place of the figures and later beside the saved ones',
  async (fault, phrase) => {
    // The answer promises a second page, so the fault leaves the list incomplete.
    answer(server, LIST, { items: [listed('dropped')], pages: 2 })
    server.fail(LIST, fault)
    await open()
    await appears(`Could not load secondary cases · ${phrase} · Nothing is saved on this phone`)

    answer(server, LIST, [listed('new')])
    await press('Try again')
    // One row, not two: `dropped`, from the list that failed, was never saved.
    await eventually(() => dbGetAll(STORE)).toHaveLength(1)
    server.fail(LIST, fault)
    await reload()
    await appears(`Could not load the latest cases · ${phrase} · Showing the copy saved at`)
    await appears('100% of 1 case reached a decision')
  },
)

test('only the period asks the server again; resetting does not change the remembered one', async () => {
  sessionStorage.setItem('analytics.period', 'today')
  await open()
  await appears('No secondary cases in your scope in today.')
  expect(find('Export PDF')).toHaveProperty('disabled', true)
  await press('Show all time')
  expect(find('Clear filters')).toBeUndefined()
  await type('Case Status', 'OPEN')
  // Counted against the defaults: the period is all time instead of 30 days, and the status is
  // set.
  expect(shown('[title="2 active filters"]')).toEqual(['2'])
  await appears('No cases match these filters.')
  await press('Clear filters')
  // These two are the opening and the change to all time; setting and clearing the status asked
  // nothing.
  await eventually(() => queriesTo(server, LIST)).toHaveLength(2)
  await press('Reset')

  // A query starts one day before its period: today asks from yesterday, 30 days from 31 days ago.
  // All time sends no date.
  const from = (days: number) => `&date_from=${localDateKey(Date.now() - days * 86_400_000)}`
  await eventually(() => queriesTo(server, LIST)).toEqual(
    [from(1), '', from(31)].map(since => `user_id=1&page=1&per_page=100${since}`),
  )
  expect(find('Reset')).toBeUndefined()
  // The screen has gone through all time and 30 days since, and neither was remembered.
  expect(sessionStorage.getItem('analytics.period')).toBe('today')
})

// A tile's own condition replaces the filter on the same field and leaves the other: High Risk
// turns LOW into HIGH but keeps IN_PROGRESS, while Dispositioned turns the status into CLOSED. The
// risk NONE is not passed on.
test.each([
  ['NONE', /Cases opened/, { status: 'IN_PROGRESS' }],
  ['LOW', /\d Dispositioned/, { status: 'CLOSED', risk: 'LOW' }],
  ['LOW', /High Risk Level/, { status: 'IN_PROGRESS', risk: 'HIGH' }],
])('under the risk %s the tile %s opens the register with %o', async (risk, tile, query) => {
  await keep('one', { risk_level: risk })
  const router = await open()
  await type('Case Status', 'IN_PROGRESS')
  await type('Risk Level', risk)
  await press(tile)
  await eventually(() => router.currentRoute.value.path).toBe('/primary-screening/records')
  expect(router.currentRoute.value.query).toEqual({ from: 'report', period: '30d', ...query })
})

test('the PDF of one post is headed by that post alone', async () => {
  await keep('elsewhere', { poe_code: AIRPORT })
  const downloads = catchDownloads()
  await open('national')
  await type('Point of entry', AIRPORT)
  await press('Export PDF')
  await eventually(() => downloads).toHaveLength(1)
  const head = (await downloads[0]?.pages())?.[0]
  expect(head).toContain(`POE: ${AIRPORT}`)
  expect(head?.join(' ')).not.toMatch(/national view/i)
})

test.each([
  ['national', 'All_POEs', true],
  ['district', 'Northgate_District', false],
])('the PDF of %s is named after %s; comparing posts: %s', async (who, place, compares) => {
  await keep('own', { risk_level: 'HIGH' })
  await keep('elsewhere', { poe_code: AIRPORT })
  // Lies outside the last 30 days, so it counts only in the second number of `2 of 3`.
  await keep('old', { opened_at: '2020-01-01 08:00:00' })
  const downloads = catchDownloads()
  await open(who)
  await press('Export PDF')
  await eventually(() => downloads[0]?.name).toBe(
    `secondary-screening-report-${place}-${localDateKey(Date.now())}.pdf`,
  )
  const lines = (await downloads[0]?.pages())?.flat() ?? []
  expect(lines).toContain('Cases: 2 of 3')
  expect(lines.join(' ')).not.toContain('Made without a full answer')
  expect(lines).not.toContain('Final disposition')
  // Both users have the same two cases from two posts, so the table depends on who asks and not on
  // the data.
  expect(lines.includes('Per-POE caseload')).toBe(compares)
})
