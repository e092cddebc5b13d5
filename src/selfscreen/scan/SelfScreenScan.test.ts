/*
 * Drives the scanner through the running app against a test server, with codes typed in place of a
 * camera. A pass is first previewed by a dry run, and a second request records it; the tests tell
 * the two apart by the bodies sent, the rows on the server and what the phone has stored. Server
 * and router are made anew before each test, and the helpers read whichever are current. The
 * groups go from previews and recordings to booth temperatures, the back key and the way to and
 * from primary screening.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { AUTH_KEY } from '@/records/access/session'
import { dbGet, dbGetAll } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { openView } from '@/screening/primary/testing'
import {
  appears,
  goTo,
  openScreen,
  pageHasChanged,
  press,
  pressBackKey,
  setOnline,
  shown,
  textOf,
  told,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import { openCase, saveCase } from '../../../app-server/rows/cases'
import { findPass } from '../../../app-server/rows/passes'
import { reviseRow, rowsOf } from '../../../app-server/state'
import { ask } from '../../../app-server/testing'
import { answerWithPage, type PassName, refOf, startWithPasses, tokenOf } from '../testing'
import { SCANNER_PATH } from './scanState'

const CODE_FIELD = 'input[enterkeyhint=go]'

let server: AppServer
let router: Awaited<ReturnType<typeof openScreen>>

beforeEach(async () => {
  server = startWithPasses()
  router = await openScreen(SCANNER_PATH)
})
// One test moves the date, which must not reach the tests after it.
afterEach(() => void vi.useRealTimers())

/**
 * Empty when no card is up, which is how the tests see that a card has ended.
 */
const card = () => shown('[data-next-action]').join()
const cardReads = (text: string | RegExp) => vi.waitFor(() => expect(card()).toMatch(text))
const address = () => router.currentRoute.value.fullPath
/**
 * In the order of asking, previews and recordings alike, so the length shows whether a step asked
 * the server at all.
 */
const routeBodies = () =>
  server.requests.filter(({ path }) => path.includes('/route')).map(({ body }) => body)
/**
 * Puts a made-up success in place of the server's own answer, to show the card data that the
 * server's rows would not give.
 */
const answerWith = (data: object) =>
  server.fail('/self-screenings', { status: 200, body: { success: true, data } })
const sheetsAreClosed = () => vi.waitFor(() => expect(shown('.sheet-frame')).toEqual([]))
const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))

/**
 * Waits for an earlier sheet to go, so that the presses and the text reach the new one.
 */
async function enter(text: string) {
  await sheetsAreClosed()
  await press('Enter code')
  await appears('Enter the pass code')
  await type(CODE_FIELD, text)
  await press('Verify')
}

/**
 * The usual title ignores case and so fits both "Symptoms reported" and "No symptoms reported".
 * Tests that care which of them comes pass a stricter one.
 */
async function scan(name: PassName, title: string | RegExp = /symptoms reported/i) {
  await enter(tokenOf(name))
  await cardReads(title)
  await sheetsAreClosed()
}

/**
 * Leaves the reading typed but not confirmed, which some tests need; `setBooth` goes on to confirm
 * it.
 */
async function typeBooth(reading: string) {
  await press('Options', /^Booth temperature/)
  await type('Booth temperature', reading)
}

async function setBooth(reading: string) {
  await typeBooth(reading)
  await press('Use')
}

describe('the preview', () => {
  test.each<[PassName, RegExp]>([
    ['flagged', /^No symptoms reported .* Medium risk .* Cleared, with phone check-ins/],
    ['feverish', /^Symptoms reported .* Feels unwell, Fever.* Start secondary screening Cancel/],
    ['revoked', /^Pass cannot be used .* Revoked .* Full record Record by hand/],
    [
      'otherPost',
      /^Screen at Kavelia International Airport .* NORTHGATE LAND POST Distance ≈ \d+ km/,
    ],
    ['otherCountry', /^Pass from another country/],
  ])('of the %s pass records nothing', async (name, text) => {
    await scan(name, text)
    // One dry run and no row: looking at a pass must not count as screening its traveller.
    expect(routeBodies()).toEqual([{ dry_run: true, token: tokenOf(name) }])
    expect(rowsOf(server.state, 'primary_screenings')).toEqual([])
  })

  // The verdict follows `next_action` where there is one, even beside `feels_unwell`. A fever
  // alone makes symptoms, a distance of 0 km is still shown, and fields of the wrong type read as
  // not given instead of breaking the card.
  test.each([
    [{ temperature: { celsius: 38 } }, /^Symptoms reported/],
    [{ next_action: 'CLEARED', feels_unwell: true }, /^No symptoms reported/],
    [{ next_action: 'BLOCKED', blocked_reason: 'used' }, /Used · no record linked/],
    [{ next_action: 'WRONG_POE', distance_km: 0 }, /their declared port.*≈ 0 km/],
    [{ poe_mismatch: true, declared_poe_code: 'A', screening_poe_name: 'B' }, /for A — .* at B/],
    [{ symptoms: 'none', referral: 7, temperature: [] }, /Temperature Not taken/],
  ])('that answers %j', async (data, text) => {
    answerWith(data)
    await scan('well', text)
  })

  // A page or a denial that comes with status 200 is a failure as much as a 429. None may read as
  // cleared, since the traveller of this pass is feverish.
  test.each([
    ['a page', answerWithPage, /did not answer .* Try again/],
    ['429', () => server.fail('/self', { status: 429 }), /did not answer .* Try again/],
    [
      'a denial',
      () => server.fail('/self', { status: 200, body: { success: false, data: {} } }),
      /Try again/,
    ],
    ['401', () => server.fail('/self', { status: 401 }), /refused this write .* Record by hand/],
  ])('that gets %s clears nobody', async (_, fail, text) => {
    fail()
    await scan('feverish', /^Screening not recorded/)
    expect(card()).toMatch(text)
    // A refused sign-in offers no second try, so that case ends here.
    if (!card().includes('Try again')) return
    await press('Try again')
    await cardReads(/^Symptoms reported/)
  })

  // The first code has the right form, so only the server can refuse it. The link yields "..",
  // which leaves no reference before its first dot, and is refused on the phone: one request in
  // all.
  test('of a forged code is invalid, and of a link without a reference without asking', async () => {
    await enter(`${refOf('well')}.${'0'.repeat(24)}`)
    await cardReads(/^Not a valid pass QVB3/)
    await enter('https://health.example/self-screen/verify/..')
    await cardReads(/^Not a valid pass This code/)
    expect(routeBodies()).toHaveLength(1)
  })

  // The first answer is held for 700 ms while the second pass is checked. The further wait lets it
  // arrive, and the card must still show the second traveller.
  test('that is overtaken by another pass is dropped', async () => {
    server.fail('/self-screenings', { delayMs: 700 })
    await enter(tokenOf('feverish'))
    await scan('well')
    await wait(700)
    expect(card()).toContain('Jonas Brandt')
  })

  // With no session the pass is checked by the public way, which shows initials and offers no
  // recording. The 503 must be told as a fault of the server, not of the pass.
  test('without a signed-in user only verifies, and blames no pass for a broken server', async () => {
    sessionStorage.removeItem(AUTH_KEY)
    server.fail('/public', { status: 503 })
    await enter(tokenOf('well'))
    await appears("Couldn't reach the server")
    await press('Try again')
    await cardReads(/^Pass issued .* J\. B\. .* Verification only/)
  })
})

describe('a pass that nobody could tell of', () => {
  // The card checks itself once the network is back, without a press. That is still only a
  // preview, so no screening may be on the server.
  test.each<[PassName, RegExp]>([
    ['feverish', /^Symptoms reported .* Start secondary screening/],
    ['revoked', /^Pass cannot be used/],
  ])('for want of a network is checked when that returns: %s', async (name, text) => {
    setOnline(false)
    await scan(name, /^No connection/)
    setOnline(true)
    await cardReads(text)
    expect(rowsOf(server.state, 'primary_screenings')).toEqual([])
  })

  // With one dropped request only the preview fails; the save then reaches the server, its result
  // is shown and nothing stays on the phone. With nine the save fails too, and one entry is kept.
  test.each<[PassName, number, RegExp]>([
    ['feverish', 1, /^Referred for screening/],
    ['revoked', 1, /^Pass cannot be used/],
    ['feverish', 9, /^Saved · will sync/],
  ])(
    'is saved on the phone only when the server is silent again: %s, %i times',
    async (name, times, text) => {
      server.fail('/self-screenings', { drop: true }, times)
      await scan(name, /^No connection/)
      await press('Save · record when online')
      await cardReads(text)
      const saved = await dbGetAll(STORES.SELF_SCREEN_ROUTES)
      expect(saved).toHaveLength(times === 1 ? 0 : 1)
    },
  )
})

describe('a pass whose referral is closed', () => {
  const left = {
    final_disposition: 'OTHER',
    disposition_details: 'Closed without screening: Traveller left',
  }

  /** Another phone has recorded the pass and ended its referral, with a case if `outcome` has one. */
  async function endElsewhere(outcome: object | null, place: { poe_code?: string } = {}) {
    // An empty body, without `dry_run`, records the pass for good, here for another user.
    await ask(server, `/self-screenings/${refOf('feverish')}/route?user_id=2`, {})
    const [screening] = rowsOf(server.state, 'primary_screenings')
    const [referral] = rowsOf(server.state, 'notifications')
    if (!screening || !referral) throw new Error('Nothing recorded')
    // Screening and referral must move together, or the referral would belong to a post where
    // nobody was screened.
    reviseRow(screening, place)
    reviseRow(referral, { status: 'CLOSED', ...place })
    if (!outcome) return
    const opened = openCase(server.state, screening, { client_uuid: 'case', opened_by_user_id: 3 })
    saveCase(server.state, opened, { case_status: 'CLOSED', ...outcome })
  }

  // A closed referral does not mean that somebody has seen the traveller. The card has to say so
  // and offer a new record by hand, whether a case tells the reason or there is none.
  test.each([
    [
      'closed without screening',
      left,
      'Closed without screening: Traveller left Nobody has examined',
    ],
    ['cancelled', null, 'Closed without an examination Nobody has examined'],
  ])('is not one of an examined traveller when it was %s', async (_, outcome, text) => {
    await endElsewhere(outcome)
    await scan('feverish', /^Already presented/)
    expect(card()).toContain(text)
    expect(card()).toMatch(/screen them again .* Record by hand Open case Next traveller$/)
    await press('Record by hand')
    await vi.waitFor(() => expect(address()).toMatch('/PrimaryScreening?byHand'))
  })

  // A case that ended in a release was examined, so no second screening is offered. When the cases
  // cannot be read, the card admits that it does not know and offers both ways on.
  test('leads to the case that was filed, and nobody knows without one', async () => {
    await endElsewhere({ final_disposition: 'RELEASED' })
    await scan('feverish', /^Already presented .* original record shown Open case Next traveller/)
    expect(card()).not.toContain('screen them again')
    await press('Next traveller')
    server.fail('/secondary-screenings', { status: 500 })
    await scan('feverish', /does not know how the referral ended .* Record by hand Open case/)
  })

  test('at another post, whose cases this one may not see, may be one of an examined traveller', async () => {
    await endElsewhere({ final_disposition: 'RELEASED' }, { poe_code: 'Another Post' })
    await scan('feverish', /^Already presented .* Port Another Post/)
    expect(card()).toContain('does not know how the referral ended')
    expect(card()).not.toContain('Nobody has examined')
  })

  // The preview is lost, so the phone knows only the measured 39.2 and offers to refer. Meanwhile
  // the pass is recorded elsewhere, and the server's answer about that has to win over the fever.
  test('refers nobody anew, whatever the officer has measured', async () => {
    server.fail('/self-screenings', { drop: true })
    await setBooth('39.2')
    await scan('feverish', /^No connection/)
    await endElsewhere(left)
    await press('Save · refer when online')
    await cardReads(/^Already presented .* Nobody has examined/)
  })
})

// The return of the network would otherwise check the waiting pass again. The half second gives
// such a request time to show itself, and neither card nor request may come.
test.each([
  ['without a network', () => setOnline(false), /^No connection/],
  ['after a failure', () => server.fail('/self', { status: 500 }), /^Screening not recorded/],
])('who is recorded by hand %s does not wait at the scanner again', async (_, fail, text) => {
  fail()
  await scan('well', text)
  await press('Record by hand')
  await pageHasChanged()
  setOnline(true)
  const asked = routeBodies().length
  await goTo(SCANNER_PATH)
  await wait(500)
  expect([card(), routeBodies().length]).toEqual(['', asked])
})

describe('a recording', () => {
  // The bare reference is typed, so no token stands in either body. The card goes by itself after
  // a clearance, and the second scan is counted without a second row on the server.
  test('clears a traveller, goes on by itself, and knows the pass when it comes again', async () => {
    await enter(refOf('well').toLowerCase())
    await press('Record · cleared')
    await cardReads(/^Screening recorded .* Jonas B\./)
    expect(routeBodies()).toEqual([{ dry_run: true }, {}])
    await cardReads(/^$/)

    // Only the date is moved, by 61 seconds; the timers that the app and the helpers wait on keep
    // running.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 })
    await scan('well', /^Already presented .* You scanned this pass at .* — Screening recorded/)
    expect(textOf()).toContain('2 scans')
    expect(rowsOf(server.state, 'primary_screenings')).toHaveLength(1)
  })

  // The comma is read as a decimal point. The referral has to be in the phone's store, with the
  // server's id and the declaration, when the case opens from it. Back at the scanner the result
  // is shown, and the temperature no longer stands beside the options.
  test('refers on the booth temperature and opens the case with the declaration', async () => {
    await setBooth('39,2')
    await scan('well', /^Symptoms reported .* 39\.2 °C/)
    await press('Start secondary screening')
    await vi.waitFor(() => expect(address()).toMatch(/^\/secondary-screening\//))
    const [referral] = rowsOf(server.state, 'notifications')
    expect(await dbGet(STORES.NOTIFICATIONS, address().split('/')[2] ?? '')).toMatchObject({
      id: referral?.id,
      sync_status: 'SYNCED',
      priority: 'NORMAL',
      self_screen: { traveller_full_name: 'Jonas Brandt', temperature: { source: 'observed' } },
    })
    await cardReads(/^$/)
    await goTo(SCANNER_PATH)
    await cardReads(/^Referred for screening/)
    expect(textOf()).not.toContain('Options ·')
  })

  // With no symptom picked the phone itself refuses, so the count stays at the one preview.
  // Another phone then clears the pass, and the card must not pass that clearance on. The reading
  // of 37.25 is sent as 37.3.
  test('of what the officer sees needs a symptom, and is never shown as cleared', async () => {
    await setBooth('37.25')
    await scan('well')
    await press('Officer sees symptoms', 'Refer · start secondary')
    await appears('No symptom picked')
    expect(routeBodies()).toHaveLength(1)

    await ask(server, `/self-screenings/${refOf('well')}/route?user_id=2`, {})
    await press('Pain', 'Bleeding', 'Refer · start secondary')
    await cardReads(/Do not treat this as cleared Next traveller Record by hand$/)
    expect(routeBodies().at(-1)).toMatchObject({
      force_refer: true,
      observed_symptom_codes: ['pain', 'bleeding'],
      observed_temperature_value: 37.3,
    })
    await scan('flagged')
    // The reading went with the pass before and must not reach this one.
    expect(routeBodies().at(-1)).not.toHaveProperty('observed_temperature_value')
  })

  // The server's refusal brings the choice back, and a broken line leaves nothing in the queue,
  // since the officer has to know that no referral was made. What was picked outlasts both:
  // "Other" from the first try is sent along with "Fever".
  test('of observed symptoms is asked again when refused, and neither queued nor forgotten when cut off', async () => {
    await scan('well')
    const body = { data: { reason: 'SYMPTOM_REQUIRED' } }
    server.fail('/self-screenings', { status: 422, body, delayMs: 200 })
    await press('Officer sees symptoms', 'Other', 'Refer · start secondary')
    await appears('No symptom picked')
    server.fail('/self-screenings', { drop: true }, 2)
    await press('Fever', 'Refer · start secondary')
    await appears('Not referred · No connection')
    expect(await dbGetAll(STORES.SELF_SCREEN_ROUTES)).toEqual([])

    await press('Try again')
    await cardReads(/^Symptoms reported .* Nothing recorded yet Start secondary screening Cancel/)
    await press('Refer · start secondary')
    await vi.waitFor(() => expect(rowsOf(server.state, 'primary_screenings')).toHaveLength(1))
    expect(routeBodies().at(-1)).toMatchObject({ observed_symptom_codes: ['other', 'fever'] })
  })

  // The preview was true when it came and is outdated at the press, so the answer to the recording
  // decides what the card says.
  test('that another phone was quicker with says so', async () => {
    await scan('well')
    await ask(server, `/self-screenings/${refOf('well')}/route?user_id=2`, {})
    await press('Record · cleared')
    await cardReads(/^Already presented/)
  })

  // The recording hangs for 800 ms before it breaks, and the second code is typed in that time.
  // Its sheet stays open and the card remains that of the first pass, whose token alone is queued.
  test('lets no other pass in, and queues its own when the connection breaks', async () => {
    await scan('well')
    server.fail('/self-screenings', { delayMs: 800, drop: true })
    server.fail('/self-screenings', { drop: true }, 9)
    await press('Record · cleared')
    await enter(tokenOf('feverish'))
    await cardReads(/^Saved · will sync/)
    await appears('1 waiting')
    expect(textOf()).toContain('Enter the pass code')
    expect(await dbGetAll(STORES.SELF_SCREEN_ROUTES)).toMatchObject([{ token: tokenOf('well') }])
  })

  test('that is answered after leaving stages its referral, and leads nowhere', async () => {
    await scan('feverish')
    server.fail('/self-screenings', { delayMs: 300 })
    await press('Start secondary screening')
    await goTo('/home')
    await vi.waitFor(async () => expect(await dbGetAll(STORES.NOTIFICATIONS)).toHaveLength(1))
    // Time for a late change of screen, which must not come: the referral is stored, but the
    // officer has gone elsewhere.
    await wait(50)
    expect(address()).toBe('/home')
  })
})

describe('a temperature that is measured with a card up', () => {
  beforeEach(() => scan('well', /^No symptoms reported .* 36\.6 °C/))

  // The measured 39.2 stands before the declared 36.6 and changes the verdict on the card;
  // clearing it brings the declared one back.
  test('tells of a referral, until it is cleared', async () => {
    await setBooth('39,2')
    await cardReads(/^Symptoms reported .* 39\.2 °C .* Start secondary screening Cancel/)
    await press(/^Options/, /^Booth temperature/, 'Clear')
    await cardReads(/^No symptoms reported .* 36\.6 °C/)
  })

  // A reading that is typed but not confirmed still counts when the recording is pressed. "warm"
  // is no number and stops it, so only the preview has been sent.
  test('goes with the recording as soon as it is typed, and only if it is one', async () => {
    await typeBooth('warm')
    await press('Record · cleared')
    await told('Enter a number, e.g. 36.8')
    expect(routeBodies()).toHaveLength(1)
    await type('Booth temperature', '39.2')
    await press('Record · cleared')
    await vi.waitFor(() => expect(address()).toMatch(/^\/secondary-screening\//))
    expect(routeBodies().at(-1)).toMatchObject({ observed_temperature_value: 39.2 })
  })

  // As °C, 102.6 is out of range; with the unit switched it is a fever. The queue keeps value and
  // unit as they were entered, without converting.
  test('sends a feverish traveller to the screening room without a network, too', async () => {
    setOnline(false)
    await setBooth('102.6')
    await told('Outside 30–45 °C — check the thermometer.')
    await press('°C', 'Use')
    await cardReads(/^Symptoms reported .* 102\.6 °F .* Start secondary screening/)
    server.fail('/self-screenings', { drop: true }, 9)
    await press('Start secondary screening')
    await cardReads(/^Saved · will sync .* Escort to screening room Next traveller$/)
    // A card that sends somebody to the screening room may not go by itself, as one of a cleared
    // traveller does.
    await wait(3000)
    expect(card()).toMatch(/^Saved/)
    expect(await dbGetAll(STORES.SELF_SCREEN_ROUTES)).toMatchObject([
      { observed_temperature_value: 102.6, observed_temperature_unit: 'F' },
    ])

    // Nothing is known of the next one but the temperature.
    await press('Next traveller')
    // Not confirmed before the scan, and the unit is still °F from the traveller before.
    // Confirming it with the card up has to change that card's offer.
    await typeBooth('101')
    await scan('flagged', /^No connection/)
    await press('Use')
    await cardReads(/^No connection .* 101.0 °F .* Save · refer when online/)
  })

  // A reading belongs to the pass it was taken for. Cancelling and scanning the same pass keeps
  // it, while another pass starts with none.
  test('is none of the next traveller’s', async () => {
    await setBooth('39.2')
    await cardReads(/^Symptoms reported/)
    await press('Cancel · nothing recorded')
    await scan('well', /^Symptoms reported .* 39\.2 °C/)
    await press('Cancel · nothing recorded')
    await scan('flagged', /^No symptoms reported .* Not taken/)
  })

  // The phone expects a referral at 39.2, so an answer of cleared is shown as unconfirmed and not
  // as a clearance.
  test('is not cleared by a server that refers nobody', async () => {
    await setBooth('39.2')
    answerWith({ next_action: 'CLEARED', primary_screening_id: 7 })
    await press('Start secondary screening')
    await cardReads(/^Referral not confirmed/)
  })
})

describe('a booth temperature', () => {
  // `Object` turns a missing body into an empty object, so the lookup gives undefined instead of
  // throwing.
  const sent = () => Object(routeBodies().at(-1)).observed_temperature_value
  const scanNext = () => scan('well', /^No symptoms reported .* 36\.6 °C/)

  // The same pass scanned twice sends 39.2 both times, and the next pass sends none. The last case
  // presses nothing in between, so there the next scan itself replaces the card.
  test.each<[PassName, RegExp, string[]]>([
    ['revoked', /^Pass cannot be used/, ['Cancel · nothing recorded']],
    ['otherPost', /^Screen at/, ['Cancel · nothing recorded']],
    ['flagged', /symptoms reported/i, ['Cancel · nothing recorded']],
    ['revoked', /^Pass cannot be used/, []],
  ])('that went with the %s pass is none of the next traveller’s', async (name, title, end) => {
    await setBooth('39.2')
    await scan(name, title)
    await press(...end)
    await scan(name, title)
    expect(sent()).toBe(39.2)
    await press(...end)
    await scanNext()
    expect(sent()).toBeUndefined()
  })

  // A refused code is taken for a slip in typing, so the reading waits for the code that follows,
  // even one with another reference. "Next traveller" ends that wait.
  test('stays for the code that is typed in place of an invalid one, and for nobody else', async () => {
    const forged = `${refOf('flagged')}.${'0'.repeat(24)}`
    const scanForged = async () => {
      await setBooth('39.2')
      await enter(forged)
      await cardReads(/^Not a valid pass/)
    }
    await scanForged()
    await scan('feverish')
    expect(sent()).toBe(39.2)
    await press('Cancel · nothing recorded')
    await scanForged()
    await press('Next traveller')
    await scanNext()
  })

  // A reading without a pass goes when the screen is left. Once a card holds it, both are still
  // there on return, and it is sent with the recording.
  test('that no pass has followed ends when the screen is left', async () => {
    await setBooth('36.5')
    await goTo('/home')
    await goTo(SCANNER_PATH)
    await scanNext()
    await setBooth('36.5')
    await cardReads(/36\.5 °C/)
    await goTo('/home')
    await goTo(SCANNER_PATH)
    expect(card()).toMatch(/36\.5 °C/)
    await press('Record · cleared')
    await cardReads(/^Screening recorded/)
    expect(sent()).toBe(36.5)
  })
})

// Each press undoes one layer: the sheet, then the card, then the screen. The sheet must not take
// the card with it. With no network no request is made at all.
test('the back key closes a sheet, cancels a scan, and then leaves', async () => {
  setOnline(false)
  await scan('well', /^No connection · nothing recorded yet/)
  await press('Options')
  await pressBackKey()
  await sheetsAreClosed()
  expect(card()).not.toBe('')
  await pressBackKey()
  expect(card()).toBe('')
  await pressBackKey()
  await vi.waitFor(() => expect(address()).toBe('/self-screening'))
  expect(routeBodies()).toEqual([])
})

test('a pass from primary screening is checked at once, and leads back there', async () => {
  await goTo('/PrimaryScreening')
  await goTo(`${SCANNER_PATH}?token=${tokenOf('revoked')}&from=primary`)
  await cardReads(/^Pass cannot be used/)
  // The token is taken out of the address once it is read, but the way back is remembered until
  // the card ends.
  expect(address()).toBe(SCANNER_PATH)
  await press('Next traveller')
  await vi.waitFor(() => expect(address()).toBe('/PrimaryScreening?scan=1'))
})

test.each([
  ['recorded', /^Screening recorded/],
  ['saved', /^Saved · will sync/],
])(
  'a %s pass takes its traveller, and nobody else, off the form of primary screening',
  async (how, text) => {
    // Two open forms, one with the name of this traveller in capitals and turned round. The match
    // has to see through both and leave the other form alone.
    const [own, other] = [await openView(), await openView()]
    own.state.form.name = 'BRANDT JONAS'
    other.state.form.name = 'ANNA BELL'
    await scan('well')
    // A preview records nothing, so the form must still be full here.
    expect(own.state.form.name).toBe('BRANDT JONAS')
    if (how === 'saved') server.fail('/self-screenings', { drop: true }, 9)
    await press('Record · cleared')
    await cardReads(text)
    expect([own.derived.isBlank, other.state.form.name]).toEqual([true, 'ANNA BELL'])
    own.close()
    other.close()
  },
)

describe('a pass from primary screening, while the one before is still recorded,', () => {
  beforeEach(async () => {
    await scan('well')
    server.fail('/self-screenings', { delayMs: 600 })
    await press('Record · cleared')
    await goTo('/PrimaryScreening')
    await goTo(`${SCANNER_PATH}?token=${tokenOf('revoked')}&from=primary`)
    // The preview and the recording of the first pass; the second waits unasked, so that it cannot
    // push out a result still to come.
    expect(routeBodies()).toHaveLength(2)
  })

  test('is checked when that one’s card ends, and then leads back', async () => {
    await cardReads(/^Screening recorded .* Jonas B\./)
    await cardReads(/^Pass cannot be used/)
    await press('Next traveller')
    await vi.waitFor(() => expect(address()).toBe('/PrimaryScreening?scan=1'))
  })

  // Leaving gives up the waiting pass and its way back. The first result is still shown on return,
  // and after it no third request and no change of screen may follow.
  test('is forgotten when the officer leaves first', async () => {
    await goTo('/home')
    await goTo(SCANNER_PATH)
    await cardReads(/^Screening recorded/)
    await cardReads(/^$/)
    await wait(50)
    expect([routeBodies().length, address()]).toEqual([2, SCANNER_PATH])
  })
})

// The pass is typed once. After the revocation the new verdict has to come up without another
// entry, and the server's own row must agree with it.
test('a pass that is revoked in its record is checked again', async () => {
  await enter(tokenOf('well'))
  await press('Record · cleared')
  await cardReads(/^Screening recorded/)
  document.querySelector<HTMLElement>('[data-next-action]')?.click()
  await press(/^Last scan this shift/, 'Revoke pass', 'Revoke')
  await cardReads(/^Pass cannot be used/)
  expect(findPass(server.state, refOf('well'))?.pass_status).toBe('REVOKED')
})
