/*
 * Checks the alert list by driving its screen against a server that the test fills with `raise`
 * and can make fail. `enter` opens the screen and waits until it has loaded; after that the tests
 * read the shown text, the rows stored on the phone or the requests that the server has recorded.
 * Every test starts with a new server and clock. The last group mostly skips the screen and calls
 * the builders of the detail's rows and steps directly.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { commitsTo } from '@/records/database/commits'
import { dbGet, dbGetAll } from '@/records/database/operations'
import { getPendingCounts } from '@/records/sync/status/pendingCounts'
import { keepRecord, startPhone } from '@/records/sync/testing'
import {
  appears,
  find,
  goTo,
  openScreen,
  press,
  setOnline,
  shown,
  startAtNoon,
  textOf,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { travellerNamed } from '../../../app-server/practice/namedTravellers'
import { closeAlert } from '../../../app-server/rows/alertWork'
import { eventually, raise } from '../testing'
import { accountabilityRows, noteRows, resolutionRows, travellerRows } from './detail/detailRows'
import { lifecycleSteps } from './detail/lifecycleSteps'
import { placesMatch } from './scope'

let server: AppServer

/**
 * Compares the whole list in order, and tries again until it fits, so a late redraw does not fail
 * the test.
 */
const listBecomes = (...titles: string[]) =>
  eventually(() => expect(shown('article .row__title')).toEqual(titles))
/**
 * Refresh being enabled again is the sign that loading has ended.
 */
const settled = () => eventually(() => expect(find('Refresh')).toHaveProperty('disabled', false))
/**
 * The question mark limits this to requests for the list; paths below a single alert do not count.
 */
const pulls = () => server.requests.filter(({ path }) => path.startsWith('/alerts?'))

async function enter(who = 'district', address = '/alerts') {
  const router = await openScreen(address, who)
  await settled()
  return router
}

/**
 * Only the date and intervals are faked. Timeouts still run in real time, while the polling waits
 * until a test moves the clock.
 */
const holdPolls = () => vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })

/** A turn begins only once the last one has ended. */
async function poll(turns = 1) {
  for (let turn = 1; turn <= turns; turn += 1) {
    // Counted anew for each turn, so that a turn ends only when a further request has reached the
    // server.
    const before = pulls().length
    await eventually(async () => {
      await vi.advanceTimersByTimeAsync(30_000)
      expect(pulls().length).toBeGreaterThan(before)
    })
  }
}

async function drawAll() {
  // Reveals rows until the button is gone. "Load more" is another button, which the paging test
  // presses itself.
  while (find('Show more')) await press('Show more')
}

beforeEach(() => {
  startAtNoon()
  server = startPhone()
})
// Runs after every test, so that a faked clock does not leak into the next one.
afterEach(() => void vi.useRealTimers())

describe('the alert list', () => {
  it('orders, counts, filters and searches', async () => {
    raise(server, 'Ended', 0, { risk_level: 'CRITICAL', status: 'CLOSED' })
    raise(server, 'Mild', 0, { risk_level: 'LOW' })
    raise(server, 'Grave', 0, { risk_level: 'CRITICAL' })
    raise(server, 'Late', 72)
    raise(server, 'Elsewhere', 0, { district_code: 'Other District' })
    await enter()
    await drawAll()
    // "Elsewhere" lies in another district and is missing for this user; the closed alert comes
    // after the open ones that are not late, despite its critical risk.
    await listBecomes('Grave', 'Mild', 'Ended', 'Late')
    // The total of 4 includes the closed alert, and so do the 2 critical ones: Grave and Ended.
    // Late is the single high one, and the single overdue one after 72 hours.
    expect(textOf()).toMatch('3 open 4 Total 2 Critical 1 High 1 Overdue 1 Closed')

    await press('1 Overdue')
    await listBecomes('Late')
    // Mild is not overdue, so it can show only if pressing the total has lifted the overdue
    // choice.
    await press('4 Total', 'Filter', 'Low')
    await listBecomes('Mild')
    await type('Search alerts', 'grave')
    // Grave exists, but the Low filter still holds: search and filter apply together.
    await appears('No alerts match "grave".')
    await press('Clear filters')
    raise(server, 'Samuel Otieno')
    await press('Refresh')
    // Word order, letter case and doubled spaces must not matter.
    await type('Search alerts', 'OTIENO  samuel')
    await listBecomes('Samuel Otieno')
  })

  it('names the day of the copy that it shows without a network', async () => {
    raise(server, 'Grave')
    await enter()
    setOnline(false)
    await appears(/Offline · Saved copy from \d\d \w+, 12:\d\d/)
  })

  it('counts nothing that nobody has told', async () => {
    // The failure serves one request. The dashes say that the counts are unknown; after Refresh
    // the server's empty list makes them real zeros.
    server.fail('/alerts', { status: 500 })
    await enter()
    await appears('— Total — Critical — High — Overdue — Closed')
    await press('Refresh')
    await appears('0 Total 0 Critical 0 High 0 Overdue 0 Closed')
  })

  it('ends what a link has set, and keeps what the officer chose', async () => {
    raise(server, 'Polio', 0, { risk_level: 'CRITICAL' })
    raise(server, 'Polio contact')
    raise(server, 'Measles')
    await enter()
    await press('2 High')
    // The link's search starts with a space and is in capitals. It also shows the critical Polio
    // alert, so the High choice is set aside while the link holds.
    await goTo('/alerts?q=%20POLIO')
    await listBecomes('Polio', 'Polio contact')
    await press('Open')
    await goTo('/home')
    await goTo('/alerts')
    await drawAll()
    // Without the link its search is gone and High applies again, which drops the critical Polio.
    // "Open", pressed during the link, has stayed.
    await listBecomes('Measles', 'Polio contact')
    expect(shown('[aria-pressed=true]')).toEqual(['2 High', '30 Days', 'Open'])
  })

  it('hides no new alert from a phone whose date lies behind, and no unsent one', async () => {
    // Minus 24 hours puts its creation a day ahead of the phone's clock.
    raise(server, 'Tomorrow here', -24)
    // 193 hours, just past the seven days that are chosen below.
    raise(server, 'Long ago', 8 * 24 + 1)
    await enter()
    await keepRecord('alerts', 'new', { alert_title: 'Unsent', created_at: '2026-01-01 08:00:00' })
    await goTo('/home')
    await goTo('/alerts')
    await press('7 Days')
    await listBecomes('Tomorrow here', 'Unsent')
    // The same choice must hold when the rows come from the phone's own copy.
    setOnline(false)
    await enter()
    await press('7 Days')
    await listBecomes('Tomorrow here', 'Unsent')
  })

  it("opens an alert's detail, and from there its case", async () => {
    server = startPhone({ practice: true })
    const { alert } = travellerNamed(server.state, 'Bernard Chomba')
    const router = await enter('post', '/alerts?q=chomba')
    await press(/high risk, Northgate Land Post — open/)
    await appears(/Awaiting acknowledgement .* can monitor but not action this alert/)
    // Closes the alert on the server behind the screen's back, so only Refresh can bring the
    // change.
    if (alert) closeAlert({ state: server.state, alert }, 'RESOLVED', null)
    await press('Refresh')
    await appears('Remaining actions Alert closed')
    await press('View full screening record')
    const stored = await dbGet('alerts', String(alert?.client_uuid))
    await eventually(() =>
      expect(router.currentRoute.value.query).toEqual({ open: stored?.secondary_case_client_uuid }),
    )
  })

  it("stores the server's rows as sent, keeps a case's key, and writes nothing on an idle poll", async () => {
    // Must come before the screen opens, or its polling would start on a real interval.
    holdPolls()
    const { client_uuid, id } = raise(server, 'Filed here', 1, { secondary_screening_id: 12 })
    await enter()
    // Gives the stored row the case's key on the phone. The polls must leave it there and put the
    // server's number 12 in its own field.
    await keepRecord('alerts', client_uuid, { secondary_screening_id: 'case-uuid' })
    await poll(2)
    expect(await dbGet('alerts', client_uuid)).toMatchObject({
      secondary_screening_id: 'case-uuid',
      secondary_screening_server_id: 12,
      server_id: id,
    })
    // Storing rows from the server must not mark them as waiting to be sent.
    expect((await getPendingCounts()).filter(({ pending }) => pending)).toEqual([])

    const commits = commitsTo('alerts')
    // Moves the time on by ten minutes, so a poll that rewrote rows merely to stamp them would
    // show up as a commit.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_000)
    await poll(2)
    // Five requests: one on entering and two for each pair of polls.
    expect([commitsTo('alerts'), pulls().length]).toEqual([commits, 5])
    await goTo('/home')
    // Two polling intervals pass after leaving the screen, and no request may follow.
    await vi.advanceTimersByTimeAsync(60_000)
    expect(pulls()).toHaveLength(5)
  })

  it("shows without a server the phone's copy of the user's own area", async () => {
    raise(server, 'Near', 0)
    raise(server, 'Far', 0, { district_code: 'Other District' })
    // The national user loads both districts into the phone's store. The district user who enters
    // next may see only Near and the unsent alert, though all three rows stay stored.
    await enter('national')
    await keepRecord('alerts', 'new', { alert_code: 'RULE', alert_title: 'Unsent' })
    server.fail('/alerts', { drop: true })
    await enter()
    await listBecomes('Near', 'Unsent')
    expect(shown('article footer')).toEqual(['Saved on this phone · not sent yet'])
    await appears('No connection to the server · Showing the copy on this phone')
    expect(await dbGetAll('alerts')).toHaveLength(3)
  })

  // An error status, a body that is no JSON and a list of the wrong type must each be reported,
  // not taken for an empty list.
  it.each([
    [{ status: 500, body: { message: 'Down' } }, 'The server answered 500: Down'],
    [{ status: 200, body: '<html>' }, 'The server answered 200'],
    [{ status: 200, body: { success: true, data: { items: 7 } } }, 'The answer of the server'],
  ])('takes %j for no answer, and then finds the older alerts', async (fault, text) => {
    // 960 hours, or 40 days: outside the 30 days shown, yet counted as an older alert.
    raise(server, 'Old', 40 * 24)
    server.fail('/alerts', fault)
    await enter()
    await appears(`Could not check for alerts ${text}`)
    await press('Try again')
    await appears(/No alerts in the last 30 days · newest .* 1 older alert in your area/)
    await type('Search alerts', 'old')
    await appears('Older alerts are not loaded.')
    await press('Show all time')
    await listBecomes('Old')
  })

  it('follows every loaded page without doubles, and starts over in another period', async () => {
    holdPolls()
    for (let n = 0; n < 101; n += 1) raise(server, `Alert ${n}`)
    await enter()
    await appears('50+ Total')
    raise(server, 'Between the pages', 0)
    await drawAll()
    await press('Load more')
    // Two pages of 50 make 100 rows, but the alert raised in between pushes one row from the first
    // page onto the second. That double is dropped, which leaves 99.
    await appears('99+ Total')
    raise(server, 'Meanwhile', 0, { risk_level: 'CRITICAL' })
    // The poll reads both loaded pages again. They now hold 100 different rows, the new critical
    // one among them.
    await poll()
    await appears('100+ Total 1+ Critical')

    server.fail('/alerts', { status: 500 })
    await press('90 Days')
    await appears(/\+ Total .* Saved copy from/)
    // The changed period starts over from one page, hence 50 and not 100.
    await poll()
    await appears('50+ Total')
  })

  // Part of a name matches by whole words, in either direction: HARBOUR fits Harbour Gate, but KOR
  // does not fit KORA. An empty place does not rule out North.
  it.each([
    ['HARBOUR', 'Harbour Gate', true],
    ['KOR', 'KORA', false],
    ['North District', 'NORTH', true],
    ['', 'North', true],
  ])('matches the places "%s" and "%s": %s', (a, b, matches) => {
    expect(placesMatch(a, b)).toBe(matches)
  })
})

describe("an alert's detail", () => {
  const values = (rows: { value: unknown }[]) => rows.map(row => row.value)

  it('tells of an alert that was closed unacknowledged', () => {
    const alert = {
      status: 'CLOSED',
      routed_to_level: 'POE',
      created_at: '2026-03-07 08:00:00',
      closed_at: '2026-03-07 09:30:00',
      alert_details: 'Sample QV-LAB-001 sent 👍 [CLOSED: no case ]',
    } as const
    const states = lifecycleSteps(alert).map(step => step.state)
    expect(states).toEqual(['done', 'skipped', 'done', 'closed'])
    // Without an acknowledgement the time to close counts from creation, so it equals the whole
    // lifecycle: 08:00 to 09:30.
    expect(values(resolutionRows(alert))).toEqual(['—', '1 h 30 min', '1 h 30 min'])
    expect(values(noteRows(alert))).toEqual(['Sample QV-LAB-001 sent 👍', 'no case'])
    // A note of one space still wins over the marker in the details; trimmed, it is empty, and its
    // row is dropped.
    expect(values(noteRows({ ...alert, close_note: ' ' }))).toEqual(['Sample QV-LAB-001 sent 👍'])
  })

  it('counts the wait of a stored row up to now, and reads °F as °F', () => {
    const created_at = new Date(Date.now() - 73 * 3_600_000).toISOString()
    // The stored count of 25 hours is out of date on purpose: the text must follow the 73 hours
    // since creation, which read as 3 days.
    const rows = accountabilityRows({ created_at, hours_since_creation: 25, overdue_24h: true })
    expect(values(rows)).toContain('Not yet acknowledged · overdue (3 days)')
    // 0.17 of a year is about 2.04 months.
    expect(values(travellerRows({ traveler_age_years: 0.17 }))).toContain('2 months old')
    expect(travellerRows({ temperature_value: 98.6, temperature_unit: 'F' }).at(-1)).toEqual({
      label: 'Temperature',
      value: '98.6°F',
    })
  })
})
