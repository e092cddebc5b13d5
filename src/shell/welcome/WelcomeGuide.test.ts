/*
 * Opens the welcome screen as different accounts and checks the sentences, badges, guides and
 * stored choice that result. The figures come in through the cmd_summary_v3 entry of localStorage,
 * which most tests write before opening, since the counts are read as the screen opens. The server
 * is renewed before each test and the router with each opening, while one wrapper around the body
 * serves them all. Tests that replace the clock put the real one back at their end.
 */
import { DOMWrapper, flushPromises } from '@vue/test-utils'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { Router } from 'vue-router'
import type { SessionUser } from '@/records/access/session'
import { emitAppEvent } from '@/records/appEvents'
import { STORES } from '@/records/database/stores'
import { keepRecord, startPhone } from '@/records/sync/testing'
import { SUMMARY_CACHE, writeHomeCache } from '@/shell/home/homeCache'
import { watchReferrals } from '@/shell/root/referralBadge'
import { goTo, openScreen, press, setOnline, shown } from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { insertRow } from '../../../app-server/state'
import { connectAppServer, signInAs } from '../../../app-server/testing'

const QUEUE_CLEAR = 'Referral queue is clear. You can review case records or alerts.'
const ALL_QUIET = 'All quiet. Start capturing travellers when they arrive.'
const NOMINAL = 'System nominal — everything within your scope is in order.'

// The screen takes openReferrals from this same module; the call is made once for the file and no
// test repeats it.
watchReferrals()

let server: AppServer
let router: Router
/**
 * Wraps the body rather than one mounted component, so the same wrapper serves however often a
 * test opens the screen.
 */
const screen = new DOMWrapper(document.body)

beforeEach(() => {
  // Figures and the skip choice both live here and would otherwise carry over into the next test.
  localStorage.clear()
  server = connectAppServer()
})

interface Figures {
  pending?: number
  /**
   * The total comes first and the critical ones are part of it: [4, 3] is four open, three of them
   * critical.
   */
  referrals?: [open: number, critical: number]
  cases?: number
  alerts?: [open: number, critical: number]
}

/** The figures that the home page keeps on the phone. */
function keepFigures({ pending, referrals, cases, alerts }: Figures, stamps = {}) {
  // JSON.stringify drops undefined fields, so a figure left out is missing from the entry and
  // counts as 0.
  const d = {
    sync_health: { grand_total_unsynced: pending },
    referral_queue: { open: referrals?.[0], open_critical: referrals?.[1] },
    secondary_cases: { active: cases },
    alerts: { open: alerts?.[0], open_critical: alerts?.[1] },
  }
  // The stamps are spread last, so a test can override ts or add an owner and a scope. Without
  // them the entry is fresh and names no user, which the screen accepts.
  localStorage.setItem('cmd_summary_v3', JSON.stringify({ d, ts: Date.now(), ...stamps }))
}

/** Opens the guide for an account; its session may differ in some fields. */
async function open(username: string, session: SessionUser = {}) {
  // The account has to be signed in before the screen opens. Opening again within a test replaces
  // the router, so spies on it must be set afterwards.
  signInAs(server, username)
  router = await openScreen('/welcome', session)
}

const insights = () => shown('.insights li')
/**
 * Matches the start of the heading because the one for the guides goes on to name their version. A
 * section without an h2 would make get throw.
 */
const section = (title: string) =>
  screen.findAll('section').find(candidate => candidate.get('h2').text().startsWith(title))
/**
 * Gives undefined, not an empty list, when the section is missing, so an expected [] would not
 * pass by mistake.
 */
const titles = (title: string) =>
  section(title)
    ?.findAll('.row__title')
    .map(found => found.text())

describe('the briefing', () => {
  it.each([
    ['primary', 'Primary Screener', 'Primary screening station ready · Northgate Land Post.'],
    ['district', 'District Supervisor', 'District supervision — Northgate District.'],
    ['pheoc', 'PHEOC Officer', 'PHEOC command centre — Northern Province at a glance.'],
    ['national', 'National Admin', 'National oversight is active.'],
  ])('tells a %s what they are here for', async (username, role, lead) => {
    await open(username)
    expect(shown('.who .tag')[0]).toBe(role)
    expect(screen.get('.figure').text()).toBe(lead)
  })

  it('helps somebody without a known role', async () => {
    // BORDER_GUARD is not in the role table, so its name is built from the key. With both names
    // null, the greeting falls back to the username.
    await open('primary', { role_key: 'BORDER_GUARD', full_name: null, name: null })
    expect(shown('.who .tag')).toEqual(['Border Guard', 'Online'])
    expect(screen.get('.figure').text()).toContain('Profile incomplete')
    expect(screen.get('h1').text()).toContain(', primary')
    expect(titles('What you can do')).toEqual(['Open your dashboard'])
    expect(section('Also available')).toBe(undefined)
  })

  it('greets by the hour of each visit', async () => {
    // Only Date is faked, so the timers and promises used while opening still run. Month 2 is
    // March, and 4:59 is the last minute that counts as night.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 6, 4, 59) })
    await open('primary')
    expect(screen.get('h1').text()).toBe('Good night, Joseph')
    // At 5:00 the hour is no longer below 5, so the next row of the greetings applies.
    vi.setSystemTime(new Date(2026, 2, 7, 5))
    // The time is taken on entering the view; without leaving and coming back, the old greeting
    // and date would stay.
    await goTo('/alerts')
    await goTo('/welcome')
    expect(screen.get('h1').text()).toBe('Good morning, Joseph')
    expect(screen.get('.today').text()).toBe('AI BRIEFING · Saturday, Mar 7')
    vi.useRealTimers()
  })
})

describe('what needs attention', () => {
  // Several rows turn on the role. Open referrals mean nothing to a primary screener, but they
  // cost a data officer the all-clear without giving a line instead. One uncritical alert does the
  // same to a district supervisor, while the secondary officer's line looks at referrals alone. In
  // the row with 25 pending, the critical alerts displace the three critical referrals, because
  // only one urgent line is given.
  it.each<[string, Figures, string[]]>([
    ['primary', {}, [ALL_QUIET]],
    ['screener', {}, [ALL_QUIET]],
    ['district', {}, [NOMINAL]],
    ['secondary', {}, [QUEUE_CLEAR]],
    ['primary', { referrals: [4, 3] }, [ALL_QUIET]],
    ['data', { referrals: [4, 3] }, []],
    ['district', { alerts: [1, 0] }, []],
    ['secondary', { alerts: [1, 0] }, [QUEUE_CLEAR]],
    ['district', { referrals: [4, 0] }, ['4 open referrals in your queue.']],
    ['secondary', { referrals: [4, 1] }, ['1 critical referral awaiting secondary screening.']],
    [
      'secondary',
      { pending: 25, alerts: [5, 2], referrals: [4, 3] },
      [
        '25 records pending sync — push from the Sync hub when ready.',
        '2 critical alerts open in your scope — open Active Alerts first.',
      ],
    ],
    ['primary', { pending: 1 }, ['1 record pending sync — push from the Sync hub when ready.']],
  ])('to a %s with %o', async (username, figures, expected) => {
    keepFigures(figures)
    await open(username)
    // The district's all-clear needs the phone's own count of unsent records, which arrives after
    // the screen has opened.
    await vi.waitFor(() => expect(insights()).toEqual(expected))
  })

  // The cached figures hold no work here, so the all-clear must fall by the phone's own counts:
  // open referrals for either role, and unsent records for the district.
  it.each([
    ['secondary', STORES.NOTIFICATIONS, QUEUE_CLEAR],
    ['district', STORES.PRIMARY_SCREENINGS, NOMINAL],
  ])('gives a %s no all-clear over what only this phone knows of', async (who, store, allClear) => {
    // Takes the place of the server that beforeEach connected, so that open signs in against this
    // one.
    server = startPhone()
    keepFigures({})
    await open(who)
    await vi.waitFor(() => expect(insights()).toEqual([allClear]))
    const referral = { notification_type: 'SECONDARY_REFERRAL', status: 'OPEN' }
    await keepRecord(store, 'of this minute', referral)
    emitAppEvent('referrals:followed')
    // Entering the screen again makes it read its counts anew and recount the waiting work.
    await goTo('/alerts')
    await goTo('/welcome')
    await vi.waitFor(() => expect(insights()).toEqual([]))
  })

  it('gives no all-clear without figures of these minutes, and then tells them', async () => {
    await open('primary')
    // The screeners' line is chosen before freshness is looked at, so it appears without any
    // stored figures.
    expect(insights()).toEqual([ALL_QUIET])
    for (const username of ['secondary', 'district']) {
      localStorage.removeItem('cmd_summary_v3')
      await open(username)
      expect(insights()).toEqual([])
      // Exactly five minutes is already too old, as the age must be below the limit.
      keepFigures({}, { ts: Date.now() - 5 * 60_000 })
      await open(username)
      expect(insights()).toEqual([])
    }
    const summary = { alerts: { open: 1, open_critical: 1 } }
    // The screen is still open for the district account, whose id the stamp must match. No new
    // visit follows: the event for a written home cache makes it read the counts.
    writeHomeCache(SUMMARY_CACHE, { user_id: '6', scope: '' }, summary)
    await flushPromises()
    expect(insights()).toEqual(['1 critical alert open in your scope — open Active Alerts first.'])
  })

  it('warns of many unsent records only', async () => {
    // 20 is the limit itself and still gives the info tone; 21 is the first count that warns.
    keepFigures({ pending: 20 })
    await open('primary')
    expect(screen.find('.notice[data-tone=info]').exists()).toBe(true)
    keepFigures({ pending: 21 })
    await open('primary')
    expect(screen.find('.notice[data-tone=warning]').exists()).toBe(true)
  })

  it('follows the connection', async () => {
    await open('primary', { _offline_login: true })
    expect(insights()[0]).toContain('Signed in from the offline cache')
    // Being offline is checked before the offline sign-in, so its line replaces the other one.
    setOnline(false)
    await flushPromises()
    expect(insights()[0]).toContain('You are offline — capture still works')
  })

  // The primary account has id 2 and is compared with an empty scope. Another id or a filled scope
  // turns the figures away, all counts become 0, and the quiet line appears.
  it.each([
    [{ user_id: '2' }, '3 critical alerts open in your scope — open Active Alerts first.'],
    [{ user_id: '7' }, ALL_QUIET],
    [{ user_id: '2', scope: '&scope_poe=Northgate' }, ALL_QUIET],
  ])('never takes figures that are not the user’s own: %o', async (stamps, expected) => {
    keepFigures({ alerts: [3, 3] }, stamps)
    await open('primary')
    expect(insights()).toEqual([expected])
  })
})

describe('the screens on offer', () => {
  // The number counts the screens left over after the pinned ones: 2 + 10 = 12 for primary, and 3
  // + 18 = 21 for national, which is the whole table. SCREENER is in no role_pin, so both of its
  // screens are among the others.
  it.each([
    ['screener', ['Open your dashboard'], 2],
    ['primary', ['Primary Screening', 'Primary Records'], 10],
    ['secondary', ['Secondary Queue', 'Case Records', 'My Cases'], 10],
    ['data', ['My Cases', 'Screening Intelligence', 'Aggregated Reports'], 12],
    ['district', ['Active Alerts', 'My Cases', 'Screening Intelligence', 'User Management'], 13],
    ['national', ['My Cases', 'POE Registry', 'Aggregated Templates'], 18],
  ])('to a %s are %o first', async (username, pinned, others) => {
    await open(username)
    expect(titles('What you can do')).toEqual(pinned)
    expect(titles('Also available')).toHaveLength(others)
  })

  // The three badges belong to Secondary Queue, Case Records and My Cases, in the order of the
  // table. Unsent records are counted on the sync screen, which is not pinned for this role.
  it.each<[Figures, string[]]>([
    [{ referrals: [7, 3], cases: 4, alerts: [5, 2] }, ['3 CRIT', '4 active', '5']],
    [{ referrals: [7, 0] }, ['7']],
    [{ pending: 9 }, []],
  ])('carry what waits there: %o', async (figures, badges) => {
    keepFigures(figures)
    await open('secondary')
    expect(shown('.card .tag')).toEqual(badges)
  })

  it('open', async () => {
    await open('primary')
    await press(/^Primary Records/)
    await flushPromises()
    // The path speaks of secondary screening although the title says primary; the table of tiles
    // crosses them on purpose.
    expect(router.currentRoute.value.path).toBe('/secondary-screening/records')
  })
})

describe('the guides', () => {
  it('are those for the role, in the latest version', async () => {
    await open('screener')
    expect(titles('Guides')).toEqual(['Monitor active alerts'])
    // Nine guides are closed to SCREENER but open to primary, and the list is cut at six.
    insertRow(server.state, 'help_documents', {
      key: 'welcome-guides',
      text: `---\nversion: 9\n---\n${'## [x] Wash your hands\nnot: SCREENER\nOften.\n'.repeat(9)}`,
    })
    localStorage.clear()
    await open('primary')
    expect(section('Guides')?.get('h2').text()).toBe('Guides & orientation v9')
    expect(titles('Guides')).toHaveLength(6)
  })

  it('open a screen at the part that they are about', async () => {
    // Only the first guide names a route, so only its card gets a button.
    const text = '---\n---\n## Lock\nroute: /settings#lock\n## Nothing to open\n'
    insertRow(server.state, 'help_documents', { key: 'welcome-guides', text })
    await open('primary')
    expect(section('Guides')?.findAll('.card button')).toHaveLength(1)

    // Faked after opening, so that the opening itself runs in real time.
    vi.useFakeTimers()
    const part = document.body.appendChild(document.createElement('p'))
    // The id is what stands after "#" in the route; openGuide looks the element up by it.
    part.id = 'lock'
    part.scrollIntoView = vi.fn()
    await press('Lock')
    // openGuide waits 350 ms after the navigation before it scrolls, so 400 ms is just enough.
    await vi.advanceTimersByTimeAsync(400)
    expect(router.currentRoute.value.path).toBe('/settings')
    expect(part.scrollIntoView).toHaveBeenCalledOnce()
    vi.useRealTimers()
  })
})

it('remembers for each user whether to come back, and leaves no way back', async () => {
  await open('primary')
  await screen.get('input').setValue(true)
  // Set after open, which would otherwise swap the router under the spy.
  const replace = vi.spyOn(router, 'replace')
  await press('Skip')
  expect(localStorage.getItem('welcome.skip_for_user_2')).toBe('1')
  // Replacing takes the welcome screen's place in the history, so going back does not lead to it.
  expect(replace).toHaveBeenCalledWith('/home')

  await open('primary')
  expect(screen.get<HTMLInputElement>('input').element.checked).toBe(true)
  await screen.get('input').setValue(false)
  await press('Continue to dashboard')
  // Clearing the box stores '0' instead of removing the entry.
  expect(localStorage.getItem('welcome.skip_for_user_2')).toBe('0')
})
