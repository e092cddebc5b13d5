/*
 * Opens the home screen against a test server and reads from the document what a person would see.
 * A test prepares the server's answers, opens the page, then moves the clock, cuts the network or
 * presses a button, and lets everything settle before it looks again. The cases turn on which
 * figures may be shown: live ones, those of the summary, those kept on the device, or '--' for
 * unknown. The server, the clock and `localStorage` are shared state, so answers and cached
 * entries must be in place before the page opens.
 */
import { DOMWrapper, flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import type { SessionUser } from '@/records/access/session'
import { emitSyncEvent } from '@/records/sync/syncEvents'
import { acceptAll, keepRecord, startPhone, whileSending } from '@/records/sync/testing'
import { formatTime } from '@/records/time/timeText'
import { initPoeMain } from '@/reference/pointsOfEntry'
import { goTo, openScreen, press, setOnline, shown, textOf, type } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { signInAs } from '../../../app-server/testing'
import type { HomeLive, HomeSummary } from './homeData'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
/** 12:00 at the server's clock. */
const NOON = Date.UTC(2026, 2, 10, 10)

let server: AppServer

beforeEach(() => {
  // `setTimeout` stays real, because `settle` and the replaced `requestAnimationFrame` depend on
  // it. Intervals are faked, so the page's regular requests run only when a test moves the time.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: NOON })
  // jsdom draws its frames by an interval, and a change of screens waits for one.
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation(draw => Number(setTimeout(draw)))
  server = startPhone()
})

afterEach(() => {
  vi.useRealTimers()
})

/** Lets every request and every read of the device's database end. */
async function settle() {
  // One answer can start the next read, so a single flush is not enough. The number of turns is a
  // fixed allowance, not a check that nothing is pending.
  for (let turn = 0; turn < 20; turn += 1) {
    await flushPromises()
    await new Promise(resolve => setTimeout(resolve))
  }
}

async function openHome(who?: string | SessionUser) {
  await openScreen('/home', who)
  await settle()
  // The wrapper covers the whole body, so a test can go on using it after the page has changed or
  // been opened again.
  return new DOMWrapper(document.body)
}

const screenedToday = () => shown('.figure--hero')[0]
const cardFigures = () => shown('.summary-cards .figure')

async function wait(milliseconds: number) {
  // This moves the date and fires the intervals that fall due; the requests they start need
  // `settle` to end.
  await vi.advanceTimersByTimeAsync(milliseconds)
  await settle()
}

/**
 * With `live` left empty, the page shows the figures of the summary.
 */
function answer(summary: HomeSummary, live: HomeLive = {}) {
  acceptAll(server, '/home/summary', summary)
  acceptAll(server, '/home/live', live)
}

/** What was asked of the server below a path. */
function asked(path: string) {
  // The paths include the query, and the list grows through the whole test. A test that counts
  // only later requests empties `server.requests` first.
  return server.requests.filter(request => request.path.startsWith(path)).map(({ path }) => path)
}

describe('without a network', () => {
  beforeEach(() => setOnline(false))

  it('opens on a phone that knows nothing yet', async () => {
    const page = await openHome()
    expect(page.text()).toContain('Offline — showing what this device last saw')
    // Unknown figures are dashes and not zeros, which would claim that nobody was screened.
    expect(shown('.home-header .figure')).toEqual(['--', '--', '--', '--', '--', '--'])
    expect(shown('.summary-cards button')).toEqual([
      '-- Screened today',
      '-- Open referrals',
      '-- Health alerts',
    ])
    expect(page.get('.home-header .status').text()).toContain('Status unknown')
    expect(page.get('.sync-card').text()).toBe('SyncDevice: clearNothing waiting on this device')
    expect(page.get('.activity-feed').text()).toContain('Connect to load activity')
    // The whole expression is false only if both the chart and the week card are absent.
    expect(page.find('.trend-chart').exists() || page.find('.week-card').exists()).toBe(false)
    expect(asked('/home')).toEqual([])
  })

  const fourHours = 4 * HOUR
  // The age limit is inclusive: exactly four hours still shows 50, one millisecond more does not.
  // An entry without stamps is accepted, but one that is stamped must match both the user and the
  // scope. A negative age means that the entry was written a minute ahead of the present clock,
  // and it is refused.
  it.each([
    { entry: 'of an older installation', stamps: {}, age: fourHours, figure: '50' },
    { entry: 'of this user', stamps: { user_id: '1', scope: '' }, age: 0, figure: '50' },
    { entry: 'of another user', stamps: { user_id: '2', scope: '' }, age: 0, figure: '--' },
    { entry: 'of a part', stamps: { user_id: '1', scope: '&scope_poe=A' }, age: 0, figure: '--' },
    { entry: 'that is too old', stamps: {}, age: fourHours + 1, figure: '--' },
    { entry: 'of a day that the clock fell back behind', stamps: {}, age: -MINUTE, figure: '--' },
  ])('shows $figure for cached figures $entry', async ({ stamps, age, figure }) => {
    const d = { screening_today: { total: 50 } }
    const entry = { ts: Date.now() - age, ttl: fourHours, d, ...stamps }
    localStorage.setItem('cmd_summary_v3', JSON.stringify(entry))
    await openHome()
    expect(screenedToday()).toBe(figure)
  })

  it('takes no cached figures of yesterday for those of today', async () => {
    // It is 01:00 of the next day at the server, and the entry was written at 21:00. Its age is
    // exactly four hours, which the table above still allows, so only the change of day can refuse
    // it.
    vi.setSystemTime(NOON + 13 * HOUR)
    const d = { screening_today: { total: 50 } }
    localStorage.setItem(
      'cmd_summary_v3',
      JSON.stringify({ ts: NOON + 9 * HOUR, ttl: fourHours, d }),
    )
    await openHome()
    expect(screenedToday()).toBe('--')
  })
})

test.each([
  ['the network is gone', () => setOnline(false)],
  ['the server fails', () => server.fail('/', { status: 500 }, 999)],
])('an open page shows no figures of four hours ago when %s', async (_, fail) => {
  answer({ screening_today: { total: 67, vs_yesterday: 10 } }, { screened_today: 67 })
  acceptAll(server, '/dashboard/trend', { series: [{ total: 67 }] })
  await openHome()
  // `recover` comes before `fail`, so that it cannot take back the failure that has to last for
  // the rest of the test.
  server.recover()
  fail()
  async function at(time: number) {
    // The jump alone fires no interval. The minute after it lets the page notice the new time, so
    // the figures are read at 3 h 1 min and 5 h 1 min after they were loaded.
    vi.setSystemTime(time)
    await wait(MINUTE)
    return [screenedToday(), shown('.week-card').length]
  }
  expect(await at(NOON + 3 * HOUR)).toEqual(['67', 1])
  expect(await at(NOON + 5 * HOUR)).toEqual(['--', 0])
  // The comparison with yesterday has to go together with the figure that it compares.
  expect(textOf()).not.toContain('vs yday')
})

test.each([
  ['the network is gone', () => setOnline(false)],
  ['the server fails', () => server.fail('/', { status: 500 }, 999)],
])('after midnight only the figures of the day are forgotten when %s', async (_, fail) => {
  // The figures arrive at 23:30 and are looked at again after 00:30. They are only about an hour
  // old, so what disappears does so because of the day and not because of the age limit.
  vi.setSystemTime(NOON + 11.5 * HOUR)
  const referral_queue = { open: 5, open_critical: 2 }
  answer(
    { screening_today: { total: 67, fever: 4 }, week_snapshot: { this_week: 300 }, referral_queue },
    { screened_today: 67, open_referrals: 5, critical_referrals: 2 },
  )
  await openHome()
  server.recover()
  fail()
  vi.setSystemTime(NOON + 12.5 * HOUR)
  await wait(MINUTE)
  // The screened figure belongs to the day and is lost, while the five open referrals are still
  // open after midnight.
  const remembered = [
    ['--', '5', '0'],
    ['--', '--', '--', '--', '--', '--'],
  ]
  expect([cardFigures(), shown('.home-header .figure')]).toEqual(remembered)
  expect(shown('.critical-strip').join()).toContain('2 CRITICAL referrals')
  // Opened anew without answers, the page has only what the device kept, and it must come to the
  // same figures as the page that stayed open.
  await openHome()
  expect([cardFigures(), shown('.home-header .figure')]).toEqual(remembered)
})

test('an open page says when its figures were last told', async () => {
  await openHome()
  // The regular requests go on during these ten minutes, so the time shown is that of the latest
  // answer and not that of the opening.
  await wait(10 * MINUTE)
  expect(textOf()).toContain(`Updated ${formatTime(Date.now())} `)
})

it('prefers live figures, a live 0 too, and falls back to the summary when the network goes', async () => {
  answer(
    { screening_today: { total: 180, symptomatic: 9 }, referral_queue: { open: 5 } },
    { screened_today: 184, open_referrals: 0 },
  )
  const page = await openHome()
  // The live 0 wins over the summary's 5, so a live figure has to be tested for presence and not
  // for being truthy.
  expect(cardFigures()).toEqual(['184', '0', '0'])

  setOnline(false)
  await settle()
  // Live figures are dropped as soon as the network goes: 184 gives way to 180, and 0 to 5.
  expect(cardFigures()).toEqual(['180', '5', '0'])
  expect(page.text()).toContain('Offline -- showing cached data')
})

it('tells what the summary alone knows only once it has come', async () => {
  // The failure is meant for the first request only, so that the refresh further down gets a
  // summary.
  server.fail('/home/summary', { status: 500 })
  acceptAll(server, '/home/live', { screened_today: 184, open_referrals: 3 })
  const page = await openHome()
  expect(cardFigures()).toEqual(['184', '3', '0'])
  expect(page.get('.home-header').text()).not.toContain('vs yday')
  expect(page.text()).not.toContain('synced in your area')

  await press('Refresh')
  await settle()
  expect(page.get('.home-header').text()).toContain('vs yday')
  expect(page.text()).toContain('100% synced in your area')
})

it('opens with an answer that makes no sense', async () => {
  const nonsense = { operational_status: 3, screening_today: 'many', alerts: {}, sync_health: true }
  acceptAll(server, '/home/summary', nonsense)
  acceptAll(server, '/home/live', { screened_today: 'many', open_alerts: {} })
  acceptAll(server, '/dashboard/trend', { series: [null, { total: 'many' }] })
  acceptAll(server, '/home/activity', { events: [null, { title: 5, age_minutes: 'long' }] })
  const page = await openHome()
  // Text in place of a number counts as unknown and never reaches the card, and the other two
  // cards fall back to 0.
  expect(cardFigures()).toEqual(['--', '0', '0'])
  expect(page.get('.home-header .status').text()).toContain('3')
  // The null event is left out, but the one with a numeric title and an unreadable age keeps its
  // line.
  expect(page.findAll('.activity-feed li')).toHaveLength(1)
})

test.each([
  ['POE_PRIMARY', 'Primary Screener', ['Screened today', 'Open referrals', 'Health alerts']],
  ['POE_ADMIN', 'POE Admin', ['Screened today', 'Open referrals', 'Health alerts']],
  [
    'POE_SECONDARY',
    'Secondary Officer',
    ['Open referrals', 'Open investigations', 'Health alerts'],
  ],
  ['NATIONAL_ADMIN', 'National Admin', ['Open referrals', 'Open investigations', 'Health alerts']],
  ['SOMETHING_NEW', 'Castrel Officer', ['Open referrals', 'Open investigations', 'Health alerts']],
])('gives %s the cards and the next action of the role', async (role_key, words, labels) => {
  // The last role in the table is unknown to the page. It gets a general title and the same cards
  // as a secondary officer, so a new role on the server does not break the screen.
  const page = await openHome({ role_key })
  expect(page.get('header').text()).toContain(words)
  expect(shown('.summary-cards strong')).toEqual(labels)
  // The button for screening goes with the 'Screened today' card, so the table needs no column of
  // its own for it.
  expect(page.find('.start-screening').exists()).toBe(labels[0] === 'Screened today')
  expect(page.find('.scope-filter').exists()).toBe(role_key === 'NATIONAL_ADMIN')
})

// A critical alert without a number gives the general words. In the last case both kinds are
// critical, and the alerts go before the referral.
test.each<[string, string, HomeSummary, HomeLive]>([
  ['', '', {}, {}],
  ['Critical situation detected', '/alerts', {}, { has_critical_alert: true }],
  [
    '1 CRITICAL referral awaiting secondary screening',
    '/NotificationsCenter',
    {},
    { critical_referrals: 1 },
  ],
  [
    '2 CRITICAL alerts require immediate attention',
    '/alerts',
    { alerts: { open_critical: 2 }, referral_queue: { open_critical: 1 } },
    {},
  ],
])('warns: %s, and leads to %s', async (warning, path, summary, live) => {
  answer(summary, live)
  const router = await openScreen('/home')
  await settle()
  const page = new DOMWrapper(document.body)
  const strip = page.find('.critical-strip strong')
  expect(strip.exists() ? strip.text() : '').toBe(warning)
  // Without a warning there is no strip to press or dismiss.
  if (!warning) return

  await press(new RegExp(`^!! ${warning}`))
  await settle()
  expect(router.currentRoute.value.path).toBe(path)
  await goTo('/home')
  await press('Dismiss')
  // The refresh brings the same numbers again, which must not bring back a dismissed warning.
  await press('Refresh')
  await settle()
  expect(page.find('.critical-strip').exists()).toBe(false)
})

test('a warning that was waved away comes back as soon as there is more to warn of', async () => {
  const isWarned = () => shown('.critical-strip').length > 0
  async function hear(critical_alerts: number, critical_referrals: number) {
    server.recover()
    answer({}, { critical_alerts, critical_referrals })
    // Thirty seconds is the time between two live requests, so the page hears the new numbers
    // exactly once.
    await wait(30_000)
    return isWarned()
  }
  answer({}, { critical_alerts: 2, critical_referrals: 1 })
  await openHome()
  await press('Dismiss')
  expect(await hear(2, 1)).toBe(false)
  // Fewer alerts show nothing, but they lower the mark that later numbers are measured against.
  // That is why the next step, from 1 back to 2, warns again although 2 had been dismissed before.
  expect(await hear(1, 1)).toBe(false)
  expect(await hear(2, 1)).toBe(true)
  await press('Dismiss')
  setOnline(false)
  await settle()
  // The warning rested on live numbers alone, and the summary is empty, so nothing is left to warn
  // of offline.
  expect(isWarned()).toBe(false)
  setOnline(true)
  expect(await hear(2, 2)).toBe(true)
})

describe('a national administrator', () => {
  beforeEach(() => {
    initPoeMain()
    signInAs(server, 'national')
  })

  it('narrows every figure to one place and widens it again', async () => {
    const page = await openHome()
    const choose = async (label: string, value: string) => {
      await type(label, value)
      await settle()
    }
    await choose('Filter by PHEOC', 'Northern Province')
    const districts = page.get('[aria-label="Filter by district"]').findAll('option')
    expect(districts.map(option => option.text())).toContain('Northgate District')
    expect(districts.map(option => option.text())).not.toContain('Capital District')

    // Forgets the requests of the opening and of the province, so that only those caused by the
    // next choice are compared.
    server.requests.length = 0
    await choose('Filter by POE', 'Northgate Land Post')
    const scope = '&scope_poe=Northgate%20Land%20Post'
    // The province is still chosen, but only the narrowest place goes into the query. All four
    // requests must carry it, and they are sorted because the order of sending does not matter.
    expect(asked('/').sort()).toEqual([
      `/dashboard/trend?days=7&user_id=8${scope}`,
      `/home/activity?limit=15&user_id=8${scope}`,
      `/home/live?user_id=8${scope}`,
      `/home/summary?user_id=8${scope}`,
    ])

    server.requests.length = 0
    await press('Clear filter')
    await settle()
    // A cleared filter leaves the parameter out altogether and does not send it empty.
    expect(asked('/home/summary')).toEqual(['/home/summary?user_id=8'])
  })

  it('never sees the whole country under the name of one place', async () => {
    await openHome()
    // A national figure has to be on display first, or the dashes at the end would prove nothing.
    expect(screenedToday()).not.toBe('--')

    for (const path of ['/home/summary', '/home/live']) {
      // Only requests narrowed to a place fail. Those for the whole country still succeed, so a
      // late answer of theirs could wrongly fill the page.
      server.fail(`${path}?user_id=8&scope_poe=`, { status: 500 }, Number.POSITIVE_INFINITY)
    }
    // The place is chosen in the middle of the refresh below, so the page already names one place
    // when figures for the whole country may arrive. Dashes are right then, and the national
    // figure is not.
    whileSending(async () => {
      await type('Filter by POE', 'Northgate Land Post')
    })
    await press('Refresh')
    await settle()
    expect(screenedToday()).toBe('--')
  })
})

it('asks again by the clock while it is shown, and at each return', async () => {
  await openHome()
  const reads = () =>
    ['/home/live', '/home/summary', '/dashboard/trend', '/home/activity'].map(
      path => asked(path).length,
    )
  expect(reads()).toEqual([1, 1, 1, 1])
  for (let turn = 0; turn < 4; turn += 1) await wait(30_000)
  // In two minutes the live figures are asked for four more times, the summary and the trend once
  // more each, and the activity not at all.
  expect(reads()).toEqual([5, 2, 2, 1])

  await goTo('/alerts')
  await wait(120_000)
  expect(reads()).toEqual([5, 2, 2, 1])
  await goTo('/home')
  await settle()
  // Two minutes on another screen added no request, and the return adds one of each kind.
  expect(reads()).toEqual([6, 3, 3, 2])
})

it('never shows the figures of one user to the next', async () => {
  answer({ screening_today: { total: 180 } })
  await openHome()
  expect(screenedToday()).toBe('180')
  // Offline, the second user could only get figures from the device, where those of the first were
  // kept.
  setOnline(false)
  await openHome('primary')
  expect(screenedToday()).toBe('--')
})

it('lists the latest events and says when they could not be loaded', async () => {
  const events = Array.from({ length: 15 }, (_, age_minutes) => ({
    title: 'Referral',
    age_minutes,
  }))
  server.fail('/home/activity', { status: 500 })
  const page = await openHome()
  const feed = page.get('.activity-feed')
  expect(feed.text()).toContain("Couldn't load activity. Tap refresh to retry.")

  acceptAll(server, '/home/activity', { events })
  await press('Refresh activity')
  await settle()
  // Fifteen events came, and the feed shows no more than eight of them.
  expect(feed.findAll('li')).toHaveLength(8)
  expect(feed.text()).toContain('Updated just now')
})

it('tells what waits on this device and what a person has to settle', async () => {
  const page = await openHome()
  const card = page.get('.sync-card')
  expect(card.text()).toContain('Device: clear')

  // Gives the time in UTC as '2026-03-10 09:01:00', without milliseconds or zone.
  const created_at = new Date(Date.now() - 59 * MINUTE).toISOString().slice(0, 19).replace('T', ' ')
  await keepRecord('primary_screenings', 'a', { created_at, needs_attention: 1 })
  await keepRecord('alerts', 'b')
  // The records went straight into the device's database, and the event at the end of a sync makes
  // the card count them again.
  emitSyncEvent('flush-end', {})
  await settle()
  expect(card.text()).toContain('2 waiting on this device')
  expect(card.get('.wait').text()).toBe('Oldest waiting 59 min')
  expect(card.get('.wait').attributes('data-tone')).toBeUndefined()
  expect(card.text()).toContain('1 record needs attention')

  await wait(MINUTE)
  // The tone changes at one full hour: 59 minutes has none, 60 minutes is a warning.
  expect(card.get('.wait').text()).toBe('Oldest waiting 1 h 0 min')
  expect(card.get('.wait').attributes('data-tone')).toBe('warning')
})

it.each([
  ['primary', true],
  ['secondary', false],
])('puts the next action of %s first in kiosk mode: %s', async (username, starts) => {
  localStorage.setItem('home.kiosk.v1', '1')
  const page = await openHome(username)
  expect(page.find('.summary-cards.large').exists()).toBe(true)
  // `findAll` returns the parts in document order, and the first class of each serves as its name,
  // so this also checks which part stands on top.
  const order = page.findAll('.start-screening, .summary-cards').map(part => part.classes()[0])
  expect(order).toEqual(starts ? ['start-screening', 'summary-cards'] : ['summary-cards'])
})
