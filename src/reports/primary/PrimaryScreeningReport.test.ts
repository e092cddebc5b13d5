/*
 * Runs the primary screening report as a user sees it, on a simulated phone with its own database,
 * against a server whose answers and faults each test sets beforehand. Figures can come from three
 * sources: the server's totals, its list of screenings and the records saved on the phone. The
 * tests fix which source wins, when a figure must be a dash instead of a number, and what the
 * exported PDF says about it. The clock is held, so dates and queries can be compared exactly.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { commitsTo } from '@/records/database/commits'
import { dbGet } from '@/records/database/operations'
import { keepRecord, startPhone, whileSending } from '@/records/sync/testing'
import {
  appears,
  find,
  goTo,
  holdClock,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
  told,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { catchDownloads } from '../pdf/testing'
import { answer, eventually, queriesTo } from '../testing'

const ADDRESS = '/primary-screening/report'
const STORE = 'primary_screenings'
const LIST = '/primary-records'
const TOTALS = '/dashboard/period-summary'
const POST = 'Northgate Land Post'
const AIRPORT = 'Kavelia International Airport'
const TODAY = '2026-03-31 08:00:00'

let server: AppServer

// The chosen period is remembered in the session storage; one left behind would change the queries
// of the next test.
beforeEach(() => {
  sessionStorage.clear()
  server = startPhone()
})

/**
 * Refresh can be pressed again once a load has ended, so this is the sign that the figures are
 * final.
 */
const settled = () => eventually(() => find('Refresh')).toHaveProperty('disabled', false)

/**
 * The clock is set before the screen opens, as the period's dates are derived from it: at 12:34
 * UTC it is 31 March on the server's calendar too.
 */
async function open(who = 'screener') {
  holdClock(Date.parse('2026-03-31T12:34:00Z'))
  const router = await openScreen(ADDRESS, who)
  await settled()
  return router
}

/**
 * Waits for the load that a filter may start. Tests that look at the time in between call `type`
 * directly.
 */
async function choose(filter: string, value: string) {
  await type(filter, value)
  await settled()
}

const screened = () => shown('.figure-tile .figure')[0]
const keep = (key: string, fields = {}) => keepRecord(STORE, key, { captured_at: TODAY, ...fields })
/**
 * A row as the server lists it. Rows are told apart by `client_uuid`, so the same `id` for all of
 * them does no harm.
 */
const listed = (client_uuid: string, fields = {}) => {
  return { client_uuid, id: 1, poe_code: POST, captured_at: TODAY, ...fields }
}

/** As many as are read, the newest first, out of 5,000. */
function answerSixFullPages(daily = 1200) {
  for (let page = 0; page < 6; page++) {
    const items = Array.from({ length: 200 }, (_, n) => {
      // With 1,200 a day all rows fall on the 31st. With 240 the rows 0 to 239 are of the 31st and
      // the last 240 of the 27th.
      const day = 31 - Math.floor((page * 200 + n) / daily)
      return listed(`${page}-${n}`, { gender: 'MALE', captured_at: `2026-03-${day} 08:00:00` })
    })
    // The total is text here, as the screen has to cope with numbers sent as strings.
    answer(server, LIST, { items, total: '5000' })
  }
}

// The list starts a day before the period or before the 14 days of the daily chart, whichever is
// earlier. For today the chart begins on 18 March, so the list is asked from the 17th; for 30 days
// it is the 1st, a day before the 2nd. All time sends no lower bound.
test.each([
  ['30d', '2026-03-02', '&date_from=2026-03-01'],
  ['today', '2026-03-31', '&date_from=2026-03-17'],
  ['all', '2000-01-01', ''],
])('the remembered period %s is asked for once', async (period, from, listedFrom) => {
  sessionStorage.setItem('analytics.period', period)
  await open()
  expect(queriesTo(server, TOTALS)).toEqual([
    `user_id=1&date_from=${from}&date_to=2026-03-31&utc_offset_minutes=120`,
  ])
  expect(queriesTo(server, LIST)).toEqual([
    `user_id=1&per_page=200&sort_by=captured_at&sort_dir=desc&date_to=2026-03-31${listedFrom}&page=1`,
  ])
})

test('the server’s row wins for the figures, and only what the phone lacks is stored', async () => {
  const own = await keep('own')
  await keep('elsewhere', { poe_code: AIRPORT })
  const items = ['own', 'new', 'meanwhile'].map(key => listed(key, { symptoms_present: true }))
  answer(server, LIST, items, 2)
  answer(server, TOTALS, {}, 2)
  // This record is saved on the phone while the request is under way, so the answer meets a row
  // that was not there when it was sent.
  whileSending(() => keep('meanwhile'))
  await open()
  // The three listed rows count as symptomatic although the phone's own copies do not say so. The
  // airport's record is outside the screener's scope.
  await eventually(() => shown('.figure-tile')[1]).toBe('3 Symptomatic 100%')

  await eventually(() => dbGet(STORE, 'new')).toMatchObject({
    sync_status: 'SYNCED',
    symptoms_present: 1,
    referral_created: 0,
    full_copy_version: 0,
    last_synced_record_version: 1,
  })
  // The phone's copy may hold work that was not sent yet, so the list must not write over it.
  expect(await dbGet(STORE, 'own')).toEqual(own)
  expect(await dbGet(STORE, 'meanwhile')).toMatchObject({ sync_status: 'UNSYNCED' })

  const commits = commitsTo(STORE)
  vi.advanceTimersByTime(60_000)
  await eventually(() => queriesTo(server, LIST)).toHaveLength(2)
  await settled()
  // The second answer brings nothing that the phone lacks, and a poll each minute should then not
  // write to the database.
  expect(commitsTo(STORE)).toBe(commits)
})

test('totals stand for their own period only, and not under a filter of the phone', async () => {
  answerSixFullPages()
  answer(server, TOTALS, { total: '1700', symptomatic: 100 })
  await open()
  // The third figure is the difference of the two totals: 1,700 - 100.
  expect(shown('.figure-tile .figure').slice(0, 3)).toEqual(['1,700', '100', '1,600'])
  await appears('newest 1,200 of 5,000 screenings. The numbers above them are complete.')

  await choose('Gender', 'MALE')
  // The totals know nothing of this filter, so the figure is counted from the 1,200 rows at hand,
  // without asking the server again.
  expect(screened()).toBe('1,200')
  await appears('newest 1,200 of 5,000 screenings. So do the numbers above them.')
  expect(queriesTo(server, LIST)).toHaveLength(6)
  await choose('Gender', 'FEMALE')
  // With 3,800 screenings not loaded, an empty result does not prove that there are none.
  expect(shown('.list-empty')).toEqual([expect.stringMatching('^Older screenings are not loaded.')])

  await press('Reset (1)')
  server.fail(LIST, { delayMs: 300 })
  await type('Reporting period', 'today')
  // While the new period loads, the rows already here are counted for it: all 1,200 are of the
  // 31st. The 1,700 belonged to 30 days and may not be shown for one.
  expect(screened()).toBe('1,200')
  expect(textOf()).not.toContain('Partial')
  await appears('No primary screenings in your scope in today.')
  // The copies are stored in slices, which must not run on into the next test's phone.
  await eventually(() => dbGet(STORE, '5-199')).toBeTruthy()
})

// The 1,200 rows reach back into the 27th, but older ones of that day may have been cut off. Only
// the 28th to the 31st are whole: 4 × 240 = 960.
test('days of which not all was fetched have no figures, and what counts them says so', async () => {
  answerSixFullPages(240)
  answer(server, TOTALS, { total: 5000 })
  const downloads = catchDownloads()
  await open('national')
  await appears('960 screened over 4 days. Busiest day 28 Mar 2026 with 240.')
  await appears('No traveller with fever (38.0 °C or more) in the last 4 days.')
  // Ten of the 14 days have no figure, among them the 27th, of which 240 rows were read.
  expect(shown('.plot .unknown')).toHaveLength(10)
  await appears('Busiest hour 1,200 screenings · newest only')

  await choose('Gender', 'MALE')
  await press('Download PDF report', 'Explain Daily volume — last 14 days')
  await appears('2026-03-27 — — 2026-03-28 240 0')
  await eventually(() => downloads).toHaveLength(1)
  const text = (await downloads[0]?.pages())?.flat().join('|')
  expect(text).toContain('Records: all figures from the newest 1200|of 5000')
  expect(text).toContain('1200 screenings, newest only')
  expect(text).toContain('27 Mar 2026|-|-|28 Mar 2026|240|0')
  // The server did answer in full for what it was asked, so the note about a failed load would be
  // wrong here.
  expect(text).not.toContain('Made without a full answer')
  await eventually(() => dbGet(STORE, '5-199')).toBeTruthy()

  setOnline(false)
  // The saved copies are the same cut-off rows, so the phone must still know which days are whole,
  // also after the screen is opened anew. That knowledge does not pass to a user of another scope.
  await appears('Offline: figures are from the screenings saved on this phone.')
  expect(textOf()).toContain('960 screened over 4 days.')
  await open('national')
  expect(textOf()).toContain('960 screened over 4 days.')
  await open('screener')
  expect(textOf()).not.toContain('960 screened over 4 days.')
})

// Two records out of 500 say as little about hours, days and symptoms as none at all, so both
// phones must show the same dashes.
test.each([
  ['an empty phone', []],
  ['a phone that has some of them', ['own', 'another']],
])('what only the missing list tells is not known on %s', async (_, kept) => {
  for (const key of kept) await keep(key)
  const totals = { total: 500, symptomatic: 60, fever_count: 40, referrals: 60, male: 300 }
  answer(server, TOTALS, totals, 2)
  server.fail(LIST, { status: 500 })
  const downloads = catchDownloads()
  await open('national')
  await appears('40 Fever ≥ 38.0 °C 60 Referred to secondary — Busiest hour Surveillance')
  await appears('The server answered 500: Fault 500 · A dash stands for what is not known.')
  // Sentences that deny something, and counts taken from the few saved rows, would be false here.
  expect(textOf()).not.toMatch(/No traveller|No symptoms|No screenings| screened over|Per-POE/)
  expect(shown('.plot .unknown')).toHaveLength(12 + 14)
  await press('Download PDF report', 'Explain Symptom prevalence')
  await appears('% of symptomatic — — —')
  await eventually(() => downloads).toHaveLength(1)
  const text = (await downloads[0]?.pages())?.flat().join('|')
  for (const part of [
    'Records: records not loaded|Made without the list of screenings from the server: a dash stands',
    '|-|PEAK HOUR|Surveillance funnel|',
    '|SYMPTOMATIC|-|-|-|',
    '|18 Mar 2026|-|-|',
    '|31 Mar 2026|-|-|Symptom prevalence|-|Methodology note|',
  ]) {
    expect(text).toContain(part)
  }
  // A zero in the PDF would read as a known figure, so the dash has to be carried through to each
  // table.
  expect(text).not.toMatch(/No traveller|No screenings|\|0\|/)

  answer(server, LIST, [])
  await press('Close', 'Try again')
  // An empty list is an answer as well: now the absence is known and may be stated.
  await appears('No symptoms recorded.')
  await appears('No traveller with fever (38.0 °C or more) in the 14 days.')
})

// The phone holds one record and the totals count one, so nothing is missing for today and its
// rows can stand in for the list. The totals say nothing of the 13 days before, which stay
// unknown.
test('a post’s only phone can do without the list, but not for the days before the period', async () => {
  sessionStorage.setItem('analytics.period', 'today')
  await keep('own')
  answer(server, TOTALS, { total: 1 })
  server.fail(LIST, { status: 500 })
  await open()
  await appears('1 screened over 1 day.')
  await appears('No traveller with fever (38.0 °C or more) in the last 1 day.')
  expect(shown('.plot .unknown')).toHaveLength(13)
})

// The record is marked as symptomatic but names no symptom, so the section may not claim that
// there were none.
test('symptoms that another screen’s list has left out are not denied', async () => {
  sessionStorage.setItem('analytics.period', 'today')
  await keep('listed', { symptoms_present: 1 })
  setOnline(false)
  await open()
  await appears('Symptom prevalence')
  expect(textOf()).not.toContain('No symptoms recorded.')
})

test('what the last list told stays without the next one, until the totals know of more ill', async () => {
  const ill = { symptoms_present: 1, quick_symptoms_json: ['cough'] }
  const told = { total: 2, symptomatic: 1, fever_count: 0 }
  answer(server, LIST, [listed('one', ill), listed('two')])
  answer(server, TOTALS, told)
  await open()
  await appears('cough 1')
  await eventually(() => dbGet(STORE, 'two')).toBeTruthy()

  // One more traveller, but no more ill: the saved rows still account for each symptomatic one, so
  // the symptoms stay while the first figure follows the totals.
  answer(server, TOTALS, { ...told, total: 3 })
  server.fail(LIST, { drop: true })
  await press('Refresh')
  await appears('Showing the screenings saved on this phone.')
  expect(screened()).toBe('3')
  expect(textOf()).toContain('cough 1')

  // Also in another run of the application.
  answer(server, TOTALS, { ...told, total: 3 })
  server.fail(LIST, { drop: true })
  await open()
  await appears('Showing the screenings saved on this phone.')
  // The sentence about the days counts the two saved rows, not the three of the totals.
  expect(textOf()).toMatch(/Last 7 days: 2 screened.*cough 1/)

  // The totals now know of a fever that no saved row shows, so both the symptoms and the denial of
  // fever have to go.
  answer(server, TOTALS, { ...told, total: 4, fever_count: 1 })
  server.fail(LIST, { drop: true })
  await press('Refresh')
  await appears('A dash stands for what is not known.')
  expect(textOf()).not.toMatch(/cough|No traveller with fever/)
})

// A status of 200 is no proof of success: a body that reports a failure, or a page of HTML, counts
// as a fault like a lost connection.
test.each([
  [
    LIST,
    { status: 200, body: { success: false, message: 'Busy' } },
    'The server answered 200: Busy',
  ],
  [LIST, { status: 200, body: '<html>Sign in</html>' }, 'The server answered 200: '],
  [
    LIST,
    { drop: true },
    'Could not reach the server · Showing the screenings saved on this phone.',
  ],
  [TOTALS, { status: 500 }, 'The server answered 500'],
])('a failure of %s is told above the phone’s figures', async (path, fault, reason) => {
  await keep('own')
  // The order matters where both calls name the totals: the fault set first is the one that the
  // load meets, so 500 is told and not 503.
  server.fail(path, fault)
  server.fail(TOTALS, { status: 503 })
  await open()
  await appears(`Could not load the report from the server · ${reason}`)
  expect(screened()).toBe('1')
  const downloads = catchDownloads()
  await press('Download PDF report')
  await eventually(() => downloads).toHaveLength(1)
  expect((await downloads[0]?.pages())?.flat().join(' ')).toMatch(
    /Records: 1 records Made without a full answer from the server: .* on this phone\. Key indicators/,
  )

  server.recover()
  await press('Try again')
  await eventually(() => shown('[role=alert]')).toEqual([])
})

// A district user sees the records of both places, hence 2 where a screener would see 1.
test('offline it counts the phone’s screenings, the label ages, and midnight ends today', async () => {
  sessionStorage.setItem('analytics.period', 'today')
  await keep('own')
  await keep('elsewhere', { poe_code: AIRPORT })
  setOnline(false)
  await open('district')
  await appears('Offline: figures are from the screenings saved on this phone.')
  await appears('District · Northgate District')
  expect(screened()).toBe('2')
  expect(shown('h2')).not.toContain('Per-POE volume')
  vi.advanceTimersByTime(30_000)
  // The pattern leaves the last digit open, since waiting for the screen can move the clock a
  // little.
  await appears(/Updated 3\ds ago/)

  await goTo('/home')
  // At UTC+2 this is midnight, so the records of the 31st are no longer of today.
  vi.setSystemTime('2026-03-31T22:00:00Z')
  await goTo(ADDRESS)
  await appears('No primary screenings in your scope in today.')
  expect(find('Download PDF report')).toHaveProperty('disabled', true)
  await press('Show all time')
  await eventually(screened).toBe('2')
  await choose('Direction', 'EXIT')
  await appears('No screenings match these filters.')
  await press('Clear filters', 'Reset (1)')
  expect(screened()).toBe('2')
  // Showing all time is a way out of an empty screen and leaves the remembered choice as it was.
  expect(sessionStorage.getItem('analytics.period')).toBe('today')
  expect(server.requests).toEqual([])
})

test('an administrator’s filter goes to the server and the register, but not to the next user', async () => {
  await keep('own')
  await keep('airport', { poe_code: AIRPORT })
  answer(server, TOTALS, {}, 3)
  const router = await open('national')
  expect(shown('h2')).toContain('Per-POE volume')
  await choose('Point of entry', AIRPORT)
  // Both calls need the filter; otherwise the totals would count the whole country beside the list
  // of one place.
  for (const path of [TOTALS, LIST]) {
    expect(queriesTo(server, path).at(-1)).toContain(`poe_code=${encodeURIComponent(AIRPORT)}`)
  }
  const downloads = catchDownloads()
  await press('Download PDF report')
  await eventually(() => downloads).toHaveLength(1)
  const head = (await downloads[0]?.pages())?.[0]
  expect(head).toEqual(expect.arrayContaining([`POE: ${AIRPORT}`]))
  // The head follows the filter, not the rank of the user: figures of one place must not be
  // labelled as national.
  expect(head?.join(' ')).not.toMatch(/national view/i)

  await press(/Fever ≥ 38.0 °C/)
  await eventually(() => router.currentRoute.value.query).toEqual({
    from: 'report',
    period: '30d',
    date_from: '2026-03-02',
    date_to: '2026-03-31',
    fever: '1',
    poe: AIRPORT,
  })

  // The next user gets the figures of their own post, and the query carries no place left over
  // from the administrator.
  await open('screener')
  await appears(`Point of entry · ${POST}`)
  expect(screened()).toBe('1')
  expect(queriesTo(server, LIST).at(-1)).not.toContain('poe_code')
})

test('two taps make one PDF of what the screen shows', async () => {
  await keep('own', { traveler_direction: 'EXIT' })
  await keep('airport', { traveler_direction: 'EXIT', poe_code: AIRPORT })
  sessionStorage.setItem('analytics.period', 'all')
  const downloads = catchDownloads()
  await open('national')
  await choose('Direction', 'EXIT')
  const button = find('Download PDF report')
  // The second click comes before the first export could finish, and the filter is changed while
  // it runs. The PDF must still be single and say EXIT, as on the screen at the tap.
  button?.click()
  button?.click()
  await type('Direction', 'ENTRY')

  await eventually(() => downloads).toHaveLength(1)
  // Gives a second download the chance to arrive before the names are compared.
  await flushPromises()
  expect(downloads.map(({ name }) => name).join()).toMatch(
    /^primary-screening-report-All_POEs-2026-03-31-12-34-\d\d\.pdf$/,
  )
  const text = (await downloads[0]?.pages())?.flat().join('|')
  expect(text).toContain('All time (first record to 2026-03-31) - generated')
  expect(text).toContain('Direction: EXIT|Symptoms: All|Gender: All|Records: 2 records')
  expect(text).toContain('0|FEVER >= 38.0 deg C')
  // One of the two screenings is the airport's, hence 50%.
  expect(text).toContain(`SHARE|${AIRPORT}|1|0|50%`)
  expect(text).not.toContain('Symptom prevalence')
})

test('a PDF has figures of this minute, or says of when the last answer is', async () => {
  await keep('own')
  answer(server, TOTALS, { total: 1 })
  await open()
  const downloads = catchDownloads()
  // Moves the clock by more than a minute without running timers, so the screen's own poll stays
  // silent and a fresh figure can only come from the export's request.
  async function download() {
    // The poll of the open screen would ask as well.
    vi.setSystemTime(Date.now() + 61_000)
    const before = downloads.length
    await press('Download PDF report')
    await eventually(() => downloads).toHaveLength(before + 1)
    return (await downloads.at(-1)?.pages())?.flat().join(' ')
  }

  answer(server, TOTALS, { total: 7 })
  // The screen had loaded 1; the 7 shows that the export asked again.
  expect(await download()).toContain('7 TRAVELLERS SCREENED')
  setOnline(false)
  await settled()
  // Offline the export is still made, but it has to carry the time of the answer that it rests on.
  expect(await download()).toContain('Its last answer is of 31 Mar 2026, ')
})

test('a PDF that cannot be handed over is told', async () => {
  await keep('own')
  answer(server, TOTALS, {})
  await open()
  // Keeps the expected error out of the test output and counts it, as a failure should be logged
  // once besides being told.
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  URL.createObjectURL = () => {
    throw new Error('No room')
  }
  await press('Download PDF report')
  await told('Could not export the report: No room')
  expect(logged).toHaveBeenCalledOnce()
})
