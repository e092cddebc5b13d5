/*
 * Drives the dashboard screen through presses, clock jumps and network cuts, and checks the text
 * shown, the requests sent and the copies kept in `users_local`. Before each test the clock stands
 * at 10 March 2026, 10:00 UTC, and `server` is a new one. Answers have to be scripted before
 * `open`, because entering the screen already starts a load. After an action that loads, `settled`
 * or `appears` must come before the assertions, or they read the state from before the answer.
 */
import { setMaxListeners } from 'node:events'
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { dbGetAll } from '@/records/database/operations'
import { keepRecord, startPhone, whileSending } from '@/records/sync/testing'
import { appears, find, goTo, openScreen, press, setOnline, shown, textOf } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { catchDownloads } from '../pdf/testing'

const ADDRESS = '/screening-dashboard'
/**
 * Passed as the last argument of `server.fail`, it keeps a scripted answer in force for repeated
 * requests. Without it the answer is used up, which the tests that recover by pressing "Try again"
 * rely on.
 */
const ALWAYS = Number.POSITIVE_INFINITY
/**
 * The time limit is generous because `setTimeout` is not faked, so these waits take real time.
 */
const WAIT = { timeout: 15_000, interval: 20 }

// Eleven requests listen to one load's signal, which Node would take for a leak.
setMaxListeners(20)

/**
 * Assigned anew before each test, so helpers must read it when they are called and not keep a
 * reference.
 */
let server: AppServer

// Only the date and intervals are faked. Ordinary timeouts go on running, so a test can wait for
// the screen while the date stays on 10 March and the minute interval fires when the test advances
// it.
beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['Date', 'setInterval', 'clearInterval'],
    now: Date.parse('2026-03-10T10:00:00Z'),
  })
  // The page's own frames hang on the interval that is faked here, and sheets need them to open.
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw))
  server = startPhone()
})
afterEach(async () => {
  await flushPromises() // A copy that is being saved belongs to this test's phone.
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * An enabled "Refresh" is the sign that no load is running. The flush comes first so that a load
 * just started can disable the button; otherwise the wait could pass on its old state.
 */
async function settled() {
  await flushPromises()
  await vi.waitFor(() => expect(find('Refresh')).toHaveProperty('disabled', false), WAIT)
}

async function open(who = 'screener') {
  const router = await openScreen(ADDRESS, who)
  await settled()
  return router
}

/**
 * Wraps the data in the success envelope and keeps answering with it, so fields left out of `data`
 * also test how the screen copes with gaps.
 */
function answer(path: string, data: object) {
  server.fail(`/dashboard/${path}`, { status: 200, body: { success: true, data } }, ALWAYS)
}

/**
 * One load asks for `summary` once, so this counts loads. The slash and question mark matter:
 * without the slash, `period-summary` and `alerts-summary` would be counted too.
 */
const loads = () => server.requests.filter(({ path }) => path.includes('/summary?')).length
/**
 * The key of a copy names its user and period, so the keys alone tell what was saved for whom.
 */
const copies = async () => (await dbGetAll('users_local')).map(copy => copy.client_uuid)
const sections = () => shown('[data-section] .row__title')
const chosen = () => shown('.segmented [aria-pressed=true]')

describe('with the practice world', () => {
  // Runs after the outer `beforeEach`, so this phone with practice data takes the place of the
  // empty one.
  beforeEach(() => {
    server = startPhone({ practice: true })
  })

  // Six requests serve everyone: summary, period summary twice (period and today), trend, funnel
  // and alerts. Analytics adds three for 9, and officers and devices add two more for 11.
  test.each([
    ['screener', [], 6],
    ['data', ['Epidemiology', 'Weekly report'], 9],
    ['national', ['Epidemiology', 'Weekly report', 'Officers', 'Devices'], 11],
  ])('%s is shown, and asks for, only what the role may see', async (who, more, requests) => {
    await open(who)
    expect(sections()).toEqual([
      'Screening analysis',
      'Trend and volume',
      'Referral pipeline',
      'Secondary cases',
      'IHR Alerts',
      ...more,
    ])
    expect(server.requests.filter(({ path }) => path.startsWith('/dashboard'))).toHaveLength(
      requests,
    )
    expect(textOf()).toContain('Each bar is 3 days.')
  })

  // 365 days that end on 10 March 2026, both ends counted, begin on 11 March 2025. The heading
  // still names the whole period; only the chart is shortened.
  test('under "All" the trend shows the last year', async () => {
    await open()
    await press('All')
    await appears('All time is longer than a year')
    expect(textOf()).toContain('All time · the first record – 10 Mar')
    expect(textOf()).toMatch(/11 Mar 2025 10 Mar/)
  })

  // Each tile carries its own period. The 30 days up to 10 March begin on 9 February, the fever
  // tile covers today alone, and the upload tile starts in 2000 because unsent records are counted
  // whatever their age.
  test.each([
    [/Symptomatic \d+%$/, { date_from: '2026-02-09', symptoms: '1' }],
    [/Fever today/, { date_from: '2026-03-10', fever: '1' }],
    [/Not uploaded/, { date_from: '2000-01-01', sync: 'UNSYNCED' }],
  ])('%s leads to its records', async (tile, query) => {
    const router = await open()
    await press(tile)
    await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('SecondaryRecords'))
    expect(router.currentRoute.value.query).toEqual({
      from: 'dashboard',
      date_to: '2026-03-10',
      ...query,
    })
  })
})

// The total comes as the text "12345" and must still be shown as 12,345. 23 of 40 is 57.5 per
// cent, shown as 58.
test('shows the figures, what waits on the phone, and the sheets behind them', async () => {
  answer('summary', {
    all_time: { total: '12345' },
    today: { total: 7, vs_yesterday: -3 },
    referral_queue: { open: 5, oldest_open_minutes: 31 },
  })
  answer('period-summary', { total: 40, symptomatic: 23, symptomatic_rate: 58 })
  await keepRecord('primary_screenings', 'a')
  // A refused record is also one that is not uploaded, so the two records give "2 Not uploaded"
  // with 1 refused among them.
  await keepRecord('primary_screenings', 'b', { sync_status: 'FAILED' })
  await open()
  expect(shown('.hero')[0]).toMatch(/^58 % symptomatic 12,345 .* 40 Today −3 vs yesterday/)
  await appears('2 Not uploaded On this phone · 1 refused')

  await press(/Open referrals/)
  await vi.waitFor(() => expect(shown('dd[data-tone=danger]')).toEqual(['31 min']), WAIT)
  await press('Close', /^High · Operations Referral Queue Backlog .*…$/)
  await appears('Recommended action Deploy additional secondary officers.')
})

// The copy made online belongs to one user and the 30 days. Another period or another user finds
// nothing, even though the same phone holds a copy.
test('without a network each user has their own copy of each period loaded', async () => {
  answer('summary', { all_time: { total: 812 } })
  await open()
  setOnline(false)
  await open()
  expect(textOf()).toMatch(/Offline · saved copy from \d\d:\d\d.* 812 Total screened/)

  await press('7 days')
  await appears('Offline, and no saved copy for this period on this phone · Check the connection')
  await open('primary')
  expect(textOf()).toContain('Offline · nothing saved for this period')
  // Nothing is pressed here: coming back online must start a load by itself.
  setOnline(true)
  await appears('812 Total screened')
})

// The copy is made on 10 March and read on 19 March, so the time alone would mislead and the day
// is added. A copy from the same day shows just its time.
test('screen and report tell the day of an older copy, and the days that it covers', async () => {
  const downloads = catchDownloads()
  await open()
  await press('Custom', 'Choose dates…', 'Feb', 'Apply')
  await appears('Feb · 1 Feb – 28 Feb')
  await settled()
  setOnline(false)
  vi.setSystemTime(Date.parse('2026-03-19T10:00:00Z'))
  await press('Refresh')
  await appears(/Offline · saved copy from 10 Mar, \d\d:\d\d/)

  // What is being chosen in the panel is not what the figures cover.
  await press('Custom', 'Choose dates…', 'Jan', 'Download PDF report')
  await vi.waitFor(() => expect(downloads).toHaveLength(1), WAIT)
  expect((await downloads[0]?.pages())?.[0]?.join()).toMatch(
    /Period: Feb \(2026-02-01 to 2026-02-28\) - Figures as of 10 Mar 2026, \d\d:\d\d/,
  )
})

// The first answer has status 200 but holds a web page instead of JSON, so the status alone must
// not count as success.
test('only a failed summary is told, and only it keeps the copy from being written', async () => {
  server.fail('/dashboard/summary', { status: 200, body: '<html>Sign in to the hotspot</html>' })
  await open()
  expect(textOf()).toContain('Could not load the dashboard The server answered 200')
  expect(await copies()).toEqual([])

  // The funnel is not one of the needed datasets: losing it raises no alert, and the copy is still
  // written.
  server.fail('/dashboard/funnel', { drop: true })
  await press('Try again')
  await settled()
  expect(shown('[role=alert]')).toEqual([])
  expect(await copies()).toEqual(['dashboard_cache:1:2026-02-09:2026-03-10'])

  // Both needed requests fail here. The message comes from the summary, since it stands first in
  // the list of requests.
  server.fail('/dashboard/period-summary', { drop: true })
  server.fail('/dashboard/summary', { status: 500, body: { message: 'Down' } })
  await press('Refresh')
  await appears(/figures · The server answered 500: Down · Showing the copy saved at \d\d:\d\d/)
  expect(sections()).toContain('Screening analysis')
})

// A missing answer must read as a dash and not as 0, because 0 per cent would pass for a good
// result.
test('a period that did not load has no rate, and nothing calls it normal', async () => {
  server.fail('/dashboard/period-summary', { status: 500 }, ALWAYS)
  await open()
  await appears(/figures · The server answered 500: [\w ]+ Try again/)
  expect(shown('.hero')[0]).toMatch(/^— symptomatic/)
  expect(textOf()).not.toContain('within normal range')
  await press('Open the full summary')
  // Today's fever figure comes from the same `period-summary` path, asked for one day, so it is
  // missing as well.
  await appears('Fever Today (≥38.0°C) --')

  // From here the server answers with a real zero, and now "normal" may be said.
  server.recover()
  await press('Close', 'Try again')
  await appears('about 0 had symptoms — within normal range.')
  expect(shown('.hero')[0]).toMatch(/^0 % symptomatic/)
})

// Opening the panel marks "Custom" without changing the period, so leaving it has to bring back
// the mark of the period in force: "7 days" after "Cancel", the usual 30 days after "Clear".
test('the control shows the period in force after "Cancel" and "Clear"', async () => {
  await open()
  await press('7 days', 'Custom', 'Cancel')
  await vi.waitFor(() => expect(chosen()).toEqual(['7 days']), WAIT)
  await press('Custom', 'Choose dates…', 'Jan')
  expect(chosen()).toEqual(['Custom'])
  await press('Clear')
  expect(chosen()).toEqual(['30 days'])
  // "Clear" has emptied the choice of January. Applying a panel without dates therefore covers
  // everything from 1 January 2000.
  await press('Custom', 'Choose dates…', 'Apply')
  await appears('1 Jan 2000 – 10 Mar · the first record – 10 Mar')
})

// With a custom period in force, picking a month moves the range at once. The load that starts on
// January must keep January as its key, although February is picked while its request is on the
// way.
test('figures are saved under the period that they were asked for', async () => {
  await open()
  await press('Custom', 'Choose dates…', 'Mar', 'Apply')
  await settled()
  await press('Custom', 'Choose dates…', 'Jan')
  whileSending(() => press('Feb'))
  await press('Refresh')
  await settled()
  expect(await copies()).toContain('dashboard_cache:1:2026-01-01:2026-01-31')
  expect(await copies()).not.toContain('dashboard_cache:1:2026-02-01:2026-02-28')
})

// The delayed answer belongs to the 30 days asked for first. When it comes, the 7 days are already
// chosen, so it must neither be shown nor saved.
test('a slow answer for the period before does not take the place of the newer one', async () => {
  const slow = { delayMs: 300, status: 200, body: { success: true, data: { total: 1700 } } }
  server.fail('/dashboard/period-summary', slow)
  // `open` would wait for the slow load to end; here the next period has to be pressed while it is
  // still running.
  await openScreen(ADDRESS, 'screener')
  await vi.waitFor(() => expect(loads()).toBe(1), WAIT)
  await press('7 days')
  await appears('No primary screenings in your scope for last 7 days.')
  await settled()
  expect(await copies()).toEqual(['dashboard_cache:1:2026-03-04:2026-03-10'])
})

// The counts add up as entering 1, "Today" 2, one minute 3, and coming back 4.
test('loads once on entering, every minute while shown, and follows midnight', async () => {
  await open()
  await press('Custom', 'Today')
  await appears('Today · 10 Mar – 10 Mar')
  await settled()
  expect(loads()).toBe(2)

  // 22:00 UTC on 10 March is already 11 March in the server's calendar, so the next minute's load
  // must move "Today" on.
  vi.setSystemTime(Date.parse('2026-03-10T22:00:00Z'))
  await vi.advanceTimersByTimeAsync(60_000)
  await settled()
  expect(textOf()).toContain('Today · 11 Mar – 11 Mar')
  await goTo('/home')
  // Three minutes on another screen would bring three more loads if the interval went on there;
  // the count has to stay at 3.
  await vi.advanceTimersByTimeAsync(180_000)
  expect(loads()).toBe(3)
  await goTo(ADDRESS)
  await settled()
  expect(loads()).toBe(4)
})

// The report needs loaded figures, so the first press, made offline without a copy, must end in a
// message and no file.
test('makes no report of figures that have not loaded, and one for two quick taps', async () => {
  const downloads = catchDownloads()
  const toast = () => document.querySelector('ion-toast:last-of-type')
  const told = (message: string) =>
    vi.waitFor(() => expect(toast()).toHaveProperty('message', message), WAIT)
  setOnline(false)
  await open()
  await press('Download PDF report')
  await told('PDF error: The figures have not loaded')
  expect(downloads).toEqual([])

  setOnline(true)
  await vi.waitFor(() => expect(shown('.figure')).not.toEqual([]), WAIT)
  // The button is looked up once and clicked twice with nothing awaited between, so the second tap
  // arrives while the first report is still being made.
  const button = find('Download PDF report')
  button?.click()
  button?.click()
  await told('Report saved: POE_Intelligence_Northgate_Land_Post_2026-03-10.pdf')
  expect(downloads).toHaveLength(1)
})
