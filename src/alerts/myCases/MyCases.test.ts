/*
 * Plays the user of the my-cases screen against a test server: alerts are raised there, the screen
 * is opened for a role, buttons are pressed or cards swiped, and the outcome is read from the
 * page, the mocked toast, the requests and the server's own rows. The `server` variable is renewed
 * before each test, and the helpers look it up when called. Since the screen changes
 * asynchronously, expectations about it are mostly polled through `eventually` or `appears`. An
 * absence is checked after something else has appeared, as an empty page would satisfy it too
 * early.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { startPhone } from '@/records/sync/testing'
import {
  actAs,
  appears,
  find,
  goTo,
  holdClock,
  openScreen,
  press,
  setOnline,
  shown,
  textOf,
} from '@/shell/testing'
import { castrelToast } from '@/shell/widgets/toasts'
import type { AppServer } from '../../../app-server/appServer'
import { closeAlert, recordOutcome, rowsOfAlert } from '../../../app-server/rows/alertWork'
import { HOUR_MS, serverTime } from '../../../app-server/time'
import { alertWrites, readOutboxAgain, startWithAlerts } from '../lifecycle/testing'
import { useAlertLifecycle } from '../lifecycle/useAlertLifecycle'
import { eventually, raise } from '../testing'
import { timeLeftText } from './caseTimes'

// Vitest hoists these calls above the imports, so the screen gets the mocked toast as well.
// `lastToast` depends on that to read its calls.
vi.mock('@/shell/widgets/toasts')
vi.mock('../notices/alertNotifier')

/**
 * Put into `acknowledged_by_user_id`, this id makes an alert the district user's own, which the
 * Mine tab shows.
 */
const DISTRICT_SUPERVISOR = 6
const PHEOC_OFFICER = 7

let server: AppServer

/**
 * Compares the whole list with its order. Without titles it waits for an empty list, which a
 * screen that has not loaded yet would also pass, so wait for a filled list first.
 */
const listBecomes = (...titles: string[]) =>
  eventually(() => expect(shown('article .row__title')).toEqual(titles))
const lastToast = () => vi.mocked(castrelToast).mock.lastCall
/**
 * Looks at the text of the latest toast alone; an earlier one with the right words does not count.
 */
const isTold = (text: string) => eventually(() => expect(lastToast()?.[0]).toBe(text))
const written = () => alertWrites(server).map(({ path }) => path)

/**
 * Waits for the text, then takes the first card holding it. The text may also stand outside the
 * cards, hence the error of its own.
 */
async function cardOf(text: string) {
  await appears(text)
  const card = [...document.querySelectorAll('article')].find(one => textOf(one).includes(text))
  if (!card) throw new Error(`No card of ${text}`)
  return card
}

/**
 * Searches inside one card, since other cards carry buttons with the same label. A missing button
 * presses nothing, and the expectation that follows has to notice.
 */
const pressOn = async (text: string, button: string) => find(button, await cardOf(text))?.click()

/**
 * A drag of 90 pixels to the right: the press starts at the default `clientX` of 0. These events
 * do not bubble, so they go to the card itself.
 */
function swipe(card: Element) {
  card.dispatchEvent(new MouseEvent('pointerdown'))
  for (const type of ['pointermove', 'pointerup']) {
    card.dispatchEvent(new MouseEvent(type, { clientX: 90 }))
  }
}

beforeEach(() => {
  server = startPhone()
  readOutboxAgain()
})
// Several tests fake timers, and one that fails halfway could not restore them itself.
afterEach(() => void vi.useRealTimers())

describe('my cases', () => {
  it('sorts the alerts into its tabs', async () => {
    // Acknowledged just now, so the whole response window remains: 168 h / 24 gives the "7.0d
    // left" expected below.
    const mine = { acknowledged_by_user_id: DISTRICT_SUPERVISOR, acknowledged_at: serverTime() }
    raise(server, 'Held', 19, { ...mine, status: 'ACKNOWLEDGED', risk_level: 'LOW' })
    raise(server, 'Ended', 30, { ...mine, status: 'CLOSED' })
    raise(server, 'Above me', 1, { routed_to_level: 'NATIONAL', risk_level: 'CRITICAL' })
    raise(server, 'Fresh', 1)
    raise(server, 'Late', 25)
    await openScreen('/my-cases', 'district')
    // The least time left comes first. "Above me" is missing because a district user cannot act on
    // an alert routed to the national level, and "Ended" because it is closed.
    await listBecomes('Late', 'Fresh', 'Held')
    expect(shown('article footer')).toEqual([
      'OVERDUE · awaiting acknowledgement Acknowledge Close Case File',
      'Acknowledge Close Case File',
      'Close Case File',
    ])
    // Ordered by risk here, so the critical alert leads. "Fresh" and "Late" tie and keep the order
    // in which they came.
    await press('Open 3')
    await listBecomes('Above me', 'Fresh', 'Late')
    // Closed alerts still belong to the one who acknowledged them, so "Ended" is listed and
    // counted.
    await press('Mine 2')
    await listBecomes('Ended', 'Held')
    // At risk means older than 18 h and not closed: 25 h and 19 h qualify, 1 h does not, and
    // "Ended" is out in spite of its 30 h.
    await press('SLA risk 2')
    await listBecomes('Late', 'Held')
    await appears('7.0d left · response window')
    // One value for each unit: 0.5 × 60 is 30 minutes, 23.6 is still below 24 and rounds up to 24
    // hours, and 36 / 24 is 1.5 days.
    expect([0.5, 23.6, 36].map(timeLeftText)).toEqual(['30m left', '24h left', '1.5d left'])
  })

  it('calls no tab clear while older alerts are not loaded', async () => {
    // A hundred newer alerts fill the first page, which pushes "Oldest" onto the second. Being
    // closed, they leave the first tab empty although the server has more.
    for (let n = 1; n <= 100; n += 1) raise(server, `Ended ${n}`, 2, { status: 'CLOSED' })
    raise(server, 'Oldest', 30)
    await openScreen('/my-cases', 'district')
    await appears('Older alerts are not loaded.')
    expect(textOf()).not.toMatch('Nothing needs you right now')
    server.fail('/alerts', { status: 500 })
    await press('Load more')
    await isTold('The server answered 500: Fault 500')
    // The new alert shifts the numbered pages by one: page two now holds the last "Ended" again
    // and "Oldest". "Newest" belongs to page one and stays unseen until the refresh.
    raise(server, 'Newest', 0)
    await press('Load more')
    await listBecomes('Oldest')
    expect(textOf()).not.toMatch('Older alerts')
    // A refresh starts again from page one, so "Oldest" drops out and the note about older alerts
    // returns.
    await press('Refresh')
    await listBecomes('Newest')
    await appears('Older alerts are not loaded.')
  })

  it('shows what colleagues raise, and keeps the older alerts that were loaded', async () => {
    // `setTimeout` stays real, so that waiting for the page goes on while the interval is moved by
    // hand.
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
    for (let n = 1; n <= 100; n += 1) raise(server, `Ended ${n}`, 2, { status: 'CLOSED' })
    raise(server, 'Oldest', 30)
    await openScreen('/my-cases', 'district')
    await press('Load more')
    await listBecomes('Oldest')
    raise(server, 'At a return')
    // Coming back to the screen reads the list again, and must not drop the second page loaded
    // before.
    await goTo('/home')
    await goTo('/my-cases')
    await listBecomes('Oldest', 'At a return')
    raise(server, 'Meanwhile', 1.5)
    // Thirty seconds on the open screen bring the next reading, with nothing pressed.
    await vi.advanceTimersByTimeAsync(30_000)
    await listBecomes('Oldest', 'Meanwhile', 'At a return')

    await pressOn('Oldest', 'Acknowledge')
    await appears('records you as the responding officer.')
    // The cards have buttons of this name too, so the search is limited to the dialog.
    find('Acknowledge', document.querySelector('ion-alert') ?? document)?.click()
    // With the acknowledgement the alert gets the longer response window, and so moves from first
    // to last.
    await listBecomes('Meanwhile', 'At a return', 'Oldest')
  })

  it('never reads a failed load as all clear, and loads again with the network', async () => {
    server.fail('/alerts', { status: 500 })
    await openScreen('/my-cases', 'district')
    await appears('Could not check for alerts The server answered 500')
    await press('Try again')
    await appears('Nothing needs you right now')
    setOnline(false)
    await appears('Offline — cached data shown.')
    // Raised while the phone is offline, so its appearance proves a new reading once the network
    // is back.
    raise(server, 'Fresh')
    setOnline(true)
    await listBecomes('Fresh')
  })

  it('counts by the time that it is, and clears nothing while nobody can be asked', async () => {
    holdClock(Date.now())
    raise(server, 'Fresh')
    await openScreen('/my-cases', 'district')
    await press('SLA risk 0')
    await appears('All active alerts are within the 7-1-7 response windows.')
    setOnline(false)
    await appears('Could not check for alerts No connection to the server')
    // No request can succeed now; the alert enters the tab because the screen's clock moves on.
    await vi.advanceTimersByTimeAsync(18 * HOUR_MS)
    await listBecomes('Fresh')
    await goTo('/home')
    // Jumps the date without running timers, while another screen is open. The alert is now 30
    // hours older, past the 24 of the acknowledgement window, and the return has to take the time
    // afresh.
    vi.setSystemTime(Date.now() + 12 * HOUR_MS)
    await goTo('/my-cases')
    await appears('OVERDUE · awaiting acknowledgement')
    expect(shown('[role=tab]')).toEqual(['Needs me 1', 'Open 1', 'Mine 0', 'SLA risk 1'])
  })

  it.each([
    ['fails', () => server.fail('/alerts', { status: 500 })],
    ['cannot be reached', () => setOnline(false)],
  ])('counts nothing on a phone without a copy while the server %s', async (_, happens) => {
    // Comes before the screen opens, so there is no earlier answer to count from. A dash says
    // unknown where 0 would claim that there is nothing.
    happens()
    await openScreen('/my-cases', 'district')
    await appears('Could not check for alerts')
    expect(shown('[role=tab]')).toEqual(['Needs me —', 'Open —', 'Mine —', 'SLA risk —'])
  })

  it('shows what was done offline as done, once the phone has sent it', async () => {
    const { id } = raise(server, 'Fresh')
    await openScreen('/my-cases', 'district')
    await listBecomes('Fresh')
    setOnline(false)
    // Offline, the close waits in the outbox. Its departure lowers the number of waiting
    // operations, which makes the screen read its list again.
    await useAlertLifecycle(id).close({})
    setOnline(true)
    await listBecomes()
    expect(written()).toEqual([`/alerts/${id}/close`])
  })

  // A status of 200 does not suffice: a page of HTML in place of JSON counts as a failure. The
  // empty fault is the undisturbed case.
  it.each([
    [{ status: 200, body: '<html>' }, 'Acknowledge failed (HTTP 200).', 'OPEN'],
    [{ drop: true }, 'Network error — please try again.', 'OPEN'],
    [{}, 'Alert acknowledged.', 'ACKNOWLEDGED'],
  ])('acknowledges against %j with "%s"', async (fault, notice, status) => {
    const alert = raise(server, 'Fresh')
    server.fail(`/alerts/${alert.id}`, fault)
    await openScreen('/my-cases', 'district')
    await pressOn('Fresh', 'Acknowledge')
    await appears('Fresh — records you as the responding officer.')
    find('Acknowledge', document.querySelector('ion-alert') ?? document)?.click()
    await isTold(notice)
    expect(alert.status).toBe(status)
    // A failed acknowledgement is not queued for later, unlike a close made offline.
    expect(localStorage.getItem('ALERT_OUTBOX_V1')).toBeNull()
  })

  it.each([
    ['once, also when the screen is left', () => goTo('/home'), 1],
    ['not in the name of a user who has gone', () => actAs('pheoc'), 0],
  ])('sends two swipes %s', async (_, meanwhile, requests) => {
    raise(server, 'Fresh')
    await openScreen('/my-cases', 'district')
    const card = await cardOf('Fresh')
    // Faked after the card has appeared, and still advancing with real time, so that polling does
    // not stall.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
    swipe(card)
    swipe(card)
    await meanwhile()
    // Nothing may leave the phone while the undo is still offered; 5500 ms then takes the clock
    // past the 5000 of the wait.
    expect(written()).toEqual([])
    await vi.advanceTimersByTimeAsync(5500)
    await eventually(() => expect(written()).toHaveLength(requests))
  })

  it('closes no alert that a colleague has closed meanwhile', async () => {
    const alert = raise(server, 'Fresh')
    await openScreen('/my-cases', 'district')
    await appears('Fresh')
    // Changes the server's rows directly, so the phone still shows the alert as open when its
    // button is pressed.
    closeAlert({ state: server.state, alert }, 'RESOLVED', null)
    await pressOn('Fresh', 'Close')
    await isTold('Alert was already closed — your device is now in sync.')
    await appears('Nothing needs you right now')
    expect(textOf()).not.toMatch('What happened with this case?')
  })

  it('proposes what was recorded, though the case file came only at the second try', async () => {
    const alert = raise(server, 'Fresh')
    const recorded = { case_classification: 'CONFIRMED', lab_status: 'POSITIVE' }
    recordOutcome({ state: server.state, alert }, recorded)
    await openScreen('/my-cases', 'district')
    // One failure hits the first of the two loads in `startClose`. The wizard opens without a case
    // file and has to take over the recorded outcome when the second load brings it.
    server.fail(`/alerts/${alert.id}/case-file`, { status: 500 })
    await pressOn('Fresh', 'Close')
    await press(/^Resolved — recovered/)
    await appears('Confirmed by laboratory Lab: Positive')
    await press('Confirm — close alert')
    await eventually(() => expect(alert.status).toBe('CLOSED'))
    expect(rowsOfAlert(server.state, 'alert_outcomes', alert).at(-1)).toMatchObject(recorded)
  })

  it("closes the alert that was tapped, with nothing of another's case file", async () => {
    const world = startWithAlerts('pheoc')
    const { open, blocked } = world
    server = world.server
    blocked.current_owner_user_id = PHEOC_OFFICER
    await openScreen('/my-cases', 'pheoc')
    await pressOn('Marceline Tshibanda', 'Close')
    await appears('2 blocking follow-up(s)')
    await press('Cancel')
    await eventually(() => expect(find('Cancel')).toBeUndefined())

    // Both loads for this alert fail, so its wizard has no case file at all. The delay keeps the
    // first load under way during the next tap, which must be ignored.
    server.fail(`/alerts/${open.id}/case-file`, { status: 500, delayMs: 100 }, 2)
    await pressOn('Bernard Chomba', 'Close')
    await pressOn('Marceline Tshibanda', 'Close')
    await appears('Standard outcome')
    expect(textOf()).not.toMatch('blocking follow-up')
    await press(/^False positive/, 'Confirm — close alert')
    await eventually(() => expect(open.status).toBe('CLOSED'))
    // The outcome has to reach the server before the close, and the other alert gets no request.
    expect(written()).toEqual([`/alerts/${open.id}/case-outcome`, `/alerts/${open.id}/close`])
    expect(blocked.status).toBe('ACKNOWLEDGED')
    await eventually(() => expect(textOf()).not.toMatch('Bernard Chomba'))

    setOnline(false)
    await openScreen('/my-cases', 'pheoc')
    await appears(/Marceline Tshibanda .* Actions unavailable offline/)
    await openScreen('/my-cases', 'district')
    await appears('The list has not been checked with the server yet.')
  })
})
