/*
 * Drives the scanner screen against a practice server whose line is slow, lossy or silent, and
 * checks that what the officer reads agrees with what the server has stored. A token is typed in
 * as a code, the card or the toasts are read, and the server's rows are counted. Server and router
 * are made anew before each test and shared by the helpers. The clock is faked, so nothing falls
 * due until `pass` moves it on, and the waits are chosen to end just before or just after an
 * answer.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { dbGetAll } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { engineState } from '@/records/sync/engineState'
import { startSyncEngine } from '@/records/sync/flush/schedule'
import { find, goTo, openScreen, press, shown, type } from '@/shell/testing'
import { type Line, layLine } from '@/testingLine'
import type { AppServer } from '../../../app-server/appServer'
import { NAMED_PASSES } from '../../../app-server/practice/data/passes'
import { issueNamedPass } from '../../../app-server/practice/passes'
import { rowsOf } from '../../../app-server/state'
import { referenceOf } from '../passText'
import { type PassName, refOf, startWithPasses, tokenOf } from '../testing'
import { SCANNER_PATH } from './scanState'

const NO_CONNECTION = /^No connection · nothing recorded yet/
const FEVERISH = /^Symptoms reported .* 39\.2 °C .* Close contact with a sick person/
const REFERRED = /^Referred for screening .* Odile Kabongo/

let server: AppServer
let router: Awaited<ReturnType<typeof openScreen>>

beforeEach(async () => {
  server = startWithPasses()
  router = await openScreen(SCANNER_PATH)
  // `setImmediate` is left out of the list on purpose: `pass` awaits it between its steps and
  // would hang if it were faked too.
  vi.useFakeTimers({
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
  })
})
afterEach(async () => {
  // What is due within a second still runs on the faked clock. Timers left on it are dropped once
  // the real ones are back.
  await pass(1)
  vi.useRealTimers()
})

/** Lets time run on while the database and the server get their turns. */
async function pass(seconds: number) {
  // 8.2 s become 82 steps of 100 ms. In one leap, a timer that is set only after an awaited answer
  // would start counting from the end of the leap, and so come too late.
  for (let tenths = 0; tenths < 10 * seconds; tenths += 1) {
    vi.advanceTimersByTime(100)
    for (let turn = 0; turn < 5; turn += 1) await new Promise(resolve => setImmediate(resolve))
  }
}

/**
 * Empty while neither a card nor the connection alert is on the screen, which several tests use as
 * proof that nothing has been shown yet.
 */
const card = () => shown('[data-next-action], [data-state=neterror] [role=alert]').join()
const toasts = () => [...document.querySelectorAll('ion-toast')].map(({ message }) => message)
const address = () => router.currentRoute.value.path
const referrals = () => rowsOf(server.state, 'notifications')
const screenings = () => rowsOf(server.state, 'primary_screenings').map(row => row.public_ref)

/**
 * Without a card, an empty paragraph is searched instead, in which no button can be found.
 */
const shownCard = () => document.querySelector('[data-next-action]') ?? document.createElement('p')

async function enter(token: string) {
  await press('Enter code')
  await type('input[enterkeyhint=go]', token)
  await press('Verify')
}

const scan = (name: PassName) => enter(tokenOf(name))

/** The answer to the preview takes 9 to 12 s, and the officer is told after 8 s that there is none. */
async function scanSlowly(name: PassName) {
  layLine(server, 'slow')
  await scan(name)
  // Just past the 8 s after which the officer is told, and before the 9 s at which the answer can
  // first come. It is therefore still under way when this helper ends.
  await pass(8.2)
  expect(card()).toMatch(NO_CONNECTION)
}

test('on a slow line, a feverish pass tells of its fever and then of its referral', async () => {
  await scanSlowly('feverish')
  // 8.2 s and 4 s make 12.2 s, more than the 12 s that the slowest answer takes.
  await pass(4)
  expect(card()).toMatch(FEVERISH)
  await press('Start secondary screening')
  await pass(8.2)
  expect(card()).toMatch(/^Saved · will sync .* Escort to screening room/)
  await pass(4)
  expect(card()).toMatch(REFERRED)
  // Time enough for a second sending to show itself: there must still be one screening and one
  // referral.
  await pass(20)
  expect([screenings(), referrals().length]).toEqual([[refOf('feverish')], 1])
  // The same words, but another effect: the first press recorded the pass, this one opens the case
  // of the referral that came of it.
  await press('Start secondary screening')
  await pass(1)
  expect(address()).toBe(`/secondary-screening/${referrals()[0]?.client_uuid}`)
})

describe('the late answer to a preview leaves alone', () => {
  beforeEach(() => scanSlowly('feverish'))

  test('the next traveller', async () => {
    await press('Cancel · nothing recorded')
    await scan('well')
    // The feverish answer is in by now, 12.2 s after its scan, whereas the new preview needs at
    // least 9 s. An empty card shows that the old answer was not taken for the new traveller's.
    await pass(4)
    expect(card()).toBe('')
    await pass(9)
    expect(card()).toMatch(/^No symptoms reported .* Jonas Brandt/)
  })

  test('the form on which the traveller is recorded by hand', async () => {
    await press('Record by hand')
    await pass(4)
    expect([address(), card()]).toEqual(['/PrimaryScreening', ''])
  })

  test('a code that is being typed', async () => {
    await press('Enter code')
    await type('input[enterkeyhint=go]', 'QVB3')
    await pass(4)
    expect(card()).toMatch(FEVERISH)
    // The card may change behind the sheet, but the sheet must stay open with the half-typed code.
    expect(find('Verify')).toBeDefined()
  })

  test('a recording, which then clears nobody', async () => {
    await press('Save · record when online')
    // The preview's answer arrives during this wait, at most 3.8 s after the press. The card must
    // nevertheless speak of the saved recording and not offer the previewed route.
    await pass(8.2)
    expect(card()).toMatch(/^Saved · will sync .* Escort to screening room/)
    await pass(4)
    expect(card()).toMatch(REFERRED)
  })
})

test.each<[PassName, RegExp]>([
  ['otherPost', /^Screen at Kavelia International Airport/],
  ['revoked', /^Pass cannot be used/],
])(
  'a pass that is refused while it is being recorded is not called saved: %s',
  async (name, refused) => {
    await scanSlowly(name)
    await press('Save · record when online')
    // 16.4 s after the scan the late preview has long brought its refusal, which must win over the
    // card that says saved.
    await pass(8.2)
    expect(card()).toMatch(refused)
    // Nothing may stay on the phone to be sent later for a refused pass.
    expect(await dbGetAll(STORES.SELF_SCREEN_ROUTES)).toEqual([])
  },
)

/** The preview finds nobody, so that the pass is saved as one of whom nothing is known. */
async function saveUnknown() {
  layLine(server, 'silent')
  await scan('feverish')
  await pass(8.2)
  // Changed only after the preview has been given up, so that the recording does get an answer,
  // but later than the 8.2 s waited below.
  layLine(server, 'slow')
  await press('Save · record when online')
  await pass(8.2)
  expect(card()).toMatch(/^Saved · will sync .* auto-returns/)
}

test('symptoms that were marked on the capture form go along when the answer is late', async () => {
  layLine(server, 'slow')
  // The scanner is already open, and it takes a pass from the address only on being entered. Hence
  // the detour.
  await goTo('/PrimaryScreening')
  await goTo(`${SCANNER_PATH}?token=${tokenOf('well')}&symptoms=respiratory&from=primary`)
  await pass(8.2)
  expect(card()).toMatch(/^No connection .* with the symptoms that you see/)
  await pass(4)
  expect(card()).toMatch(/^Symptoms reported .* Jonas Brandt/)
  await press('Refer · start secondary')
  await pass(13)
  expect(rowsOf(server.state, 'primary_screenings')).toMatchObject([
    { public_ref: refOf('well'), quick_symptoms_json: '["respiratory"]' },
  ])
})

test('a referral that comes after the traveller has gone on is told beside the next one', async () => {
  await saveUnknown()
  await press('Options', /^Booth temperature/)
  await type('Booth temperature', '36.9')
  await scan('well')
  // The first traveller's recording is answered within these 4 s, the second one's preview not
  // before 9 s. So the toast has to appear while the second pass is still being checked.
  await pass(4)
  expect(toasts()).toEqual([`Referred for screening · Odile Kabongo · ${refOf('feverish')}`])
  expect(shown('[data-state]').join()).toMatch(/Checking pass/)
  await pass(9)
  expect(card()).toMatch(/^No symptoms reported .* Jonas Brandt/)
  await press('Record · cleared')
  // The reading typed for the second traveller must survive the news about the first.
  expect(server.requests.at(-1)?.body).toMatchObject({ observed_temperature_value: 36.9 })
})

test('a referral of a saved pass is told after the officer has gone back for good', async () => {
  engineState.started = false
  // Started after the clock was faked, so that the timers it sets move on with `pass`.
  startSyncEngine()
  await goTo('/PrimaryScreening')
  await goTo(SCANNER_PATH)
  layLine(server, 'silent')
  await scan('feverish')
  await pass(8.2)
  await press('Save · record when online')
  await pass(8.2)
  router.back()
  await pass(1)
  expect([address(), document.querySelector('[data-state]')]).toEqual(['/PrimaryScreening', null])
  server.recover()
  // Looks once a second, for at most 60 s, because the moment of the next sending is not fixed
  // here.
  for (let seconds = 0; seconds < 60 && toasts().length === 0; seconds += 1) await pass(1)
  expect(toasts()).toEqual([`Referred for screening · Odile Kabongo · ${refOf('feverish')}`])
})

/** Leaves in the moment in which the card comes, before anybody can read it. */
function leaveWithCard() {
  const watcher = new MutationObserver(() => {
    if (!shown('[data-state]').join().includes('Referred')) return
    // Stops watching before going back, since the change of screen alters the document again and
    // would lead one step further back.
    watcher.disconnect()
    router.back()
  })
  watcher.observe(document.body, { subtree: true, childList: true, characterData: true })
}

test.each<[string, PassName, () => unknown, string[]]>([
  ['when its card has just come', 'feverish', leaveWithCard, ['Odile Kabongo']],
  ['on another screen', 'feverish', () => goTo('/home'), ['Odile Kabongo']],
  ['on the screen before', 'feverish', () => router.back(), ['Odile Kabongo']],
  ['but of nobody who may go on', 'well', () => goTo('/home'), []],
])(
  'whoever leaves during a recording hears of its referral %s',
  async (_, name, leave, referred) => {
    // Puts the home screen beneath the scanner, so that going back and going home both end at the
    // same address.
    await goTo('/home')
    await goTo(SCANNER_PATH)
    await scan(name)
    await pass(1)
    server.fail('/self-screenings', { answerMs: 4000 })
    await press(/^(Start secondary|Record · cleared)/)
    await pass(1)
    expect(shown('[data-state]').join()).toMatch(/Recording…/)
    await leave()
    // With the second before leaving this makes 5 s, past the 4 s for which the answer is held.
    await pass(4)
    expect([address(), screenings()]).toEqual(['/home', [refOf(name)]])
    expect(toasts()).toEqual(
      referred.map(who => `Referred for screening · ${who} · ${refOf(name)}`),
    )
  },
)

describe('a referral that the officer asks for', () => {
  const NOT_REFERRED = /Not referred · No connection/

  async function refer() {
    await scan('well')
    await pass(1)
    await press('Officer sees symptoms', 'Bleeding')
  }

  test('is made once, however slow the line', async () => {
    await refer()
    // Slowed only now, so that the preview is answered at once and the referral alone has to wait.
    layLine(server, 'slow')
    await press('Refer · start secondary')
    await pass(13)
    expect(address()).toMatch('/secondary-screening/')
    expect([screenings(), referrals().length]).toEqual([[refOf('well')], 1])
  })

  test('is said to have failed only after a second time, and then no more when it has not', async () => {
    await refer()
    server.fail('/self-screenings', { answerMs: 20_000 }, 2)
    await press('Refer · start secondary')
    // Two tries of 8 s each end at 16 s. At 15 s the second is still running, and nothing may be
    // said of a failure; 1.2 s later it must be.
    await pass(15)
    expect(card()).toBe('')
    await pass(1.2)
    expect(card()).toMatch(NOT_REFERRED)
    // Now at 20.2 s, when the first try's answer arrives after 20 s and has to replace the message
    // of failure.
    await pass(4)
    expect(card()).toMatch(/^Referred for screening .* Jonas Brandt/)
  })

  test('is told on the form to which the officer has gone on', async () => {
    await refer()
    server.fail('/self-screenings', { answerMs: 20_000 }, 2)
    await press('Refer · start secondary')
    await pass(16.2)
    await press('Record by hand')
    await pass(4)
    expect(address()).toBe('/PrimaryScreening')
    expect(toasts()).toEqual([`Referred for screening · Jonas Brandt · ${refOf('well')}`])
  })
})

/** The first, third and fifth have a fever, and have been with somebody who is sick. */
const TRAVELLERS = [...'ABCDEF'].map((letter, place) => ({
  ...NAMED_PASSES[place % 2 ? 'well' : 'feverish'],
  token: `QVW${letter}5M8R3KWC6X.5f0c9a7e41d2b863a05c7f19`,
  name: `Traveller${letter}`,
}))

// On a silent line the officer hears of nobody, yet the server must end up with all six screenings
// and three referrals, as on the other lines.
test.each<[Line, string[]]>([
  ['slow', ['TravellerA', 'TravellerC', 'TravellerE']],
  ['lossy', ['TravellerA', 'TravellerC', 'TravellerE']],
  ['silent', []],
])('an officer who goes on as the scanner offers hears who is referred: %s', async (line, told) => {
  engineState.started = false
  startSyncEngine()
  layLine(server, line)
  const heard = new Set<unknown>()
  for (const traveller of TRAVELLERS) {
    issueNamedPass(server.state, traveller)
    await enter(traveller.token)
    for (let seconds = 0; seconds < 30; seconds += 1) {
      await pass(1)
      // Gathered every second, because a card or toast may be gone again before the traveller's 30
      // s are over.
      for (const text of [card(), ...toasts()]) heard.add(text)
      // Presses whatever the card offers at seconds 0, 4, 8 and so on up to 28, at most eight
      // times for each traveller.
      if (seconds % 4 === 0) find(/^(Save|Record|Start|Next)/, shownCard())?.click()
      // Starting a secondary screening opens the case form, from which the next code could not be
      // entered.
      if (address() !== SCANNER_PATH) await goTo(SCANNER_PATH)
    }
  }
  const referred = [...heard].filter(text => /^Referred for screening/.test(String(text))).join()
  expect([...new Set(referred.match(/Traveller[A-F]/g))]).toEqual(told)
  // Compared as a whole list: each pass once, in the order of scanning, so a doubled sending would
  // fail here.
  expect(screenings()).toEqual(TRAVELLERS.map(({ token }) => referenceOf(token)))
  expect(referrals()).toHaveLength(3)
})
