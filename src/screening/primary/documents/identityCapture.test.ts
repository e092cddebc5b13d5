/*
 * Drives a whole capture desk against a practice server and checks what pasted texts, passports,
 * cards and boarding passes do to the form and the journey. Scans enter through `onScanResult`;
 * pasted text is set on the state, read, and then applied in a second step. Lookups of returning
 * travellers go on after a scan has been handled, so tests wait for the state to change before
 * they judge it. Each test gets a desk of its own, and visits that must be known later are made by
 * saving real screenings on it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { draftFromTypedMrz } from '@/recognition/fusion/captureSession'
import { emptyIdentityDraft, type IdentityDraft } from '@/recognition/identityDraft'
import { passportLines } from '@/recognition/mrz/testDocuments'
import { dbGetAll, dbPut } from '@/records/database/operations'
import { initCountries } from '@/reference/countries'
import { setOnline, told } from '@/shell/testing'
import { seedPasses } from '../../../../app-server/practice/passes'
import { seedReturningTravellers } from '../../../../app-server/practice/returningTravellers'
import { autofillSources } from '../saving/autofillSources'
import { boardingPass, type Desk, fillTraveller, openDesk } from '../testing'
import type { DocumentCaptureResult } from './documentCapture'
import { ageFromDob } from './documentOnForm'
import { toScreeningIntake } from './screeningIntake'

const LOOKUP = '/travellers/lookup'
/**
 * The default lines, which the first test below spells out: Grace Njeri Wanjiru, AK0512345, born
 * on 1990-02-14. No pass is made out for her.
 */
const GRACE = passportLines()
/** Known to the server: from earlier screenings, from a self-screening pass, and from two. */
const AMINA = passportLines({ issuer: 'SEN', number: 'VS7730041', birth: '920817' })
const WITH_PASS = passportLines({ issuer: 'FRA', number: 'QP4410027', birth: '871103' })
const WITH_TWO_PASSES = passportLines({ issuer: 'DEU', number: 'QP5520038', birth: '790421' })

let desk: Desk

beforeEach(async () => {
  // Warnings and errors still show.
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  // `countryAlpha2Of` looks in the global country list; without it the nationality would stay
  // empty on the form.
  initCountries()
  desk = await openDesk()
  seedPasses(desk.server.state)
  seedReturningTravellers(desk.server.state)
})
// Toasts hang on the document and would outlive the desk: one left over would break the next check
// that there is none. The real clock returns for the tests that do not set their own.
afterEach(() => {
  desk.close()
  for (const toast of document.querySelectorAll('ion-toast')) toast.remove()
  vi.useRealTimers()
})

/**
 * Takes the draft through the same intake as the application, and fails at once for a draft that
 * is no identity document, so that a wrong fixture does not pass for a wrong result.
 */
function scanned(draft: IdentityDraft | null, mrz: string[] | null = null): DocumentCaptureResult {
  const intake = toScreeningIntake(draft)
  if (!intake.ok || intake.kind !== 'passport') throw new Error('No document')
  return { kind: 'passport', doc: intake.doc, mrz }
}

const scan = (lines: [string, string]) => scanned(draftFromTypedMrz(lines.join('\n')), lines)

/** Waits until the server has been asked so often. */
const asked = (times: number) =>
  vi.waitFor(() => {
    // Other requests of the desk do not count. The length must match exactly, so one lookup too
    // many fails as well.
    const lookups = desk.server.requests.filter(({ path }) => path === LOOKUP)
    expect(lookups).toHaveLength(times)
  })

describe('pasted text', () => {
  it('fills the form after a look at what was read', () => {
    // The document says female, but `putDocumentOnForm` sets a sex only where none is chosen, so
    // the officer's choice must survive.
    desk.state.form.gender = 'MALE'
    desk.state.pasteOpen = true
    desk.state.pasteText = GRACE.join('\n')
    desk.readPastedText()
    // Reading only sets `pendingDocument`; nothing reaches the form until the officer applies it.
    expect(desk.state.form.name).toBe('')
    desk.applyScannedDocument()
    expect(desk.state.form).toMatchObject({
      name: 'Grace Njeri Wanjiru',
      gender: 'MALE',
      _passport_nationality: 'KE',
      _passport_doc_number: 'AK0512345',
      _passport_doc_type: 'PASSPORT',
      _passport_dob_iso: '1990-02-14',
      _capture_method: 'PASTE',
    })
    expect([desk.state.pasteOpen, desk.state.pendingDocument]).toEqual([false, null])
  })

  // Blank text is refused before any parsing. `12` gets as far as the parser, which finds no name
  // in it.
  it.each([
    ['  ', /^Paste an MRZ line/],
    ['12', /^Could not find a name/],
  ])('%j is refused', (text, error) => {
    desk.state.pasteText = text
    desk.readPastedText()
    expect(desk.state.pasteError).toMatch(error)
  })

  it('of a pass link leads to the pass scanner', async () => {
    desk.state.pasteText = 'https://pass.example/self-screen/verify/AB.0123456789abcdef'
    desk.readPastedText()
    // `readPastedText` starts the navigation without waiting for it, so the route has to be
    // polled.
    await vi.waitFor(() =>
      expect(desk.router.currentRoute.value.fullPath).toBe(
        '/self-screening/scan?token=AB.0123456789abcdef&from=primary',
      ),
    )
    expect(desk.derived.isBlank).toBe(true)
  })
})

describe('a scanned passport', () => {
  it('made for exactly one self-screening pass opens that pass', async () => {
    // With one pass there is no doubt which is meant: it is opened by its reference, and the form
    // stays blank.
    await desk.onScanResult(scan(WITH_PASS))
    await vi.waitFor(() =>
      expect(desk.router.currentRoute.value.fullPath).toBe(
        '/self-screening/scan?ref=QVH7K2M9PXT4RC&from=primary',
      ),
    )
    expect(desk.derived.isBlank).toBe(true)
  })

  it('otherwise fills the form and opens what is left to answer', async () => {
    // Two passes leave open which one is meant, so the passport is used as a document. With
    // direction and identity settled, the journey is the first step that still has gaps.
    desk.chooseDirection('ENTRY')
    await desk.onScanResult(scan(WITH_TWO_PASSES))
    await nextTick()
    expect(desk.state.form).toMatchObject({ gender: 'FEMALE', _capture_method: 'SCAN' })
    expect(desk.derived.identityReady).toBe(true)
    expect(desk.state.activeStep).toBe('journey')
  })

  it.each([
    ['a pass', WITH_PASS],
    ['no pass', GRACE],
  ])('with %s leaves the next traveller alone when the server is slow', async (_, lines) => {
    // Deliberately not awaited: the form must be cleared while the scan is still being handled.
    // What it finds afterwards may neither fill the new form nor lead away from the page.
    const scanned = desk.onScanResult(scan(lines))
    desk.clearForNextTraveller()
    await scanned
    expect(desk.derived.isBlank).toBe(true)
    expect(desk.router.currentRoute.value.path).toBe('/PrimaryScreening')
  })
})

it('takes flight, origin and name from a boarding pass, but never over what was typed', async () => {
  const leg = {
    pnr: '',
    from_iata: 'NBO',
    to_iata: 'LUN',
    carrier: 'KQ',
    flight_number: '706',
    flight_date: null,
    compartment: '',
    seat: '',
    sequence: '',
    pax_status: '',
    cond_field_len: 0,
  }
  // Typed before the scan. The pass would give `KQ 706`, but may only fill the origin and the
  // name, which are still empty.
  desk.state.journey.conveyanceId = 'ET 871'
  await desk.onScanResult({
    kind: 'bcbp',
    name: 'JOHN DOE',
    origin_country: 'KE',
    data: { pax_name: 'JOHN DOE', pax_name_raw: 'DOE/JOHN', n_legs: 1, e_ticket: true },
    legs: [leg],
    first_leg: leg,
    scan: { source: 'FOLIOSCAN', format: null, flight_date_status: 'year-unverified' },
  })
  const { form, journey } = desk.state
  expect([form.name, journey.origin, journey.conveyanceId]).toEqual(['JOHN DOE', 'KE', 'ET 871'])

  desk.chooseDirection('ENTRY')
  Object.assign(form, { gender: 'MALE' })
  // Answers what the pass leaves open, so that the screening can be saved.
  Object.assign(journey, {
    conveyanceType: 'AIR',
    visitedNone: true,
    noContact: true,
    address: 'Hill Road 5',
  })
  await desk.submitCapture()
  // The flight has no source in the JSON because the officer typed it, though the same pass gave
  // the origin.
  expect(await dbGetAll('primary_screenings')).toMatchObject([
    {
      departure_airport: 'NBO',
      autofill_json: '{"origin":"BOARDING_PASS"}',
      followup_required: 1,
    },
  ])
})

it('takes the name of a boarding pass without a readable code only where none stands', async () => {
  // Such a pass was read from its print, so it brings a name but no legs. The name is put together
  // with the given name first and without the title: `PAUL OKELLO`.
  const pass = (surname: string) => {
    const intake = toScreeningIntake({ category: 'boarding_pass', surname, givenNames: 'PAUL MR' })
    return intake.ok && intake.kind === 'bcbp' ? intake.payload : null
  }
  await desk.onScanResult(pass('OKELLO'))
  expect(document.querySelector('ion-toast')).toBe(null)
  // The first pass has filled the name, so this one has nothing left to give, and the officer must
  // be told.
  await desk.onScanResult(pass('OTIENO'))
  expect(desk.state.form.name).toBe('PAUL OKELLO')
  await told('Nothing could be taken over from this document. Please type the details.')
})

it('says so when it takes nothing of a boarding pass for another part of the journey', async () => {
  // Gives `KQ 706` from Nairobi. Scanning it twice changes nothing but is no reason for a message,
  // as the journey already agrees with it.
  const lastLeg = boardingPass({ route: 'NBOLUN', flight: '0706' })
  await desk.onScanResult(lastLeg)
  await desk.onScanResult(lastLeg)
  expect(document.querySelector('ion-toast')).toBe(null)
  // Another origin and another flight: neither may replace what the first pass filled in, so this
  // time there is a message.
  await desk.onScanResult(boardingPass({ route: 'FIHNBO', flight: '0555' }))
  expect(desk.state.journey).toMatchObject({ origin: 'KE', conveyanceId: 'KQ 706' })
  await told('Nothing could be taken over from this document. Please type the details.')
})

// Each row gives the last traveller's flight, the route of the pass, an origin typed for this
// traveller, the origin expected, and the expected sources of origin and flight. The pass is for
// `KQ 762`. After `AF 990` the carried origin `TZ` belongs to another flight and has to go, even
// when the airport of the pass is unknown; after `KQ 762` it still holds and remains carried.
it.each([
  [
    'another flight replaces both',
    'AF 990',
    'FIHNBO',
    null,
    'CD',
    'BOARDING_PASS',
    'BOARDING_PASS',
  ],
  ['the same flight changes nothing', 'KQ 762', 'FIHNBO', null, 'TZ', 'CARRY', 'CARRY'],
  ['an unknown airport leaves no origin', 'AF 990', 'QQQNBO', null, '', undefined, 'BOARDING_PASS'],
  ['a typed origin stays', 'AF 990', 'FIHNBO', 'ZM', 'ZM', undefined, 'BOARDING_PASS'],
])(
  'a boarding pass meets a carried journey: %s',
  async (_, last, route, typed, origin, ...from) => {
    fillTraveller(desk)
    Object.assign(desk.state.journey, { conveyanceType: 'AIR', conveyanceId: last })
    // Saving is what carries the journey over to the next traveller. An origin typed after it is
    // the officer's own and no longer a carried one.
    await desk.submitCapture()
    if (typed) desk.state.journey.origin = typed
    await nextTick()

    await desk.onScanResult(boardingPass({ route }))
    expect(desk.state.journey).toMatchObject({ origin, conveyanceId: 'KQ 762' })
    const sources = autofillSources(desk.state)
    // A missing source is null, but the table has undefined for it.
    expect([sources.origin ?? undefined, sources.conveyance]).toEqual(from)
  },
)

it('offers typing where documents cannot be scanned', async () => {
  // There is no camera and no native scanner in the test, so the paste box opens in the step where
  // the name is asked, and neither scanner flag may stay set.
  await desk.openDocumentScanner()
  expect([desk.state.pasteOpen, desk.state.activeStep]).toEqual([true, 'who'])
  expect([desk.state.scannerOpen, desk.state.scannerStarting]).toEqual([false, false])
})

describe('a traveller who was here before', () => {
  // Saves one screening of Grace with this email, then lifts the cooldown after the save so that
  // the next visit can follow at once.
  async function visit(email: string) {
    await desk.onScanResult(scan(GRACE))
    fillTraveller(desk, desk.state.form.name)
    Object.assign(desk.state.journey, { noContact: false, email })
    await desk.submitCapture()
    desk.state.saveCooldown = false
  }

  it('is known on this device, with the newest contact details', async () => {
    // Only the date is faked: the timers behind `waitFor` must go on running. The hour between the
    // visits gives them different times of capture, by which the newest contact details can be
    // told.
    vi.useFakeTimers({ toFake: ['Date'] })
    setOnline(false)
    await visit('old@example.org')
    vi.setSystemTime(Date.now() + 60 * 60_000)
    await visit('new@example.org')

    await desk.onScanResult(scan(GRACE))
    await vi.waitFor(() => expect(desk.state.returningTraveller?.visit_count).toBe(2))
    expect(desk.state.journey.email).toBe('new@example.org')
    expect(desk.state.recentJourney.addresses).toEqual(['Hill Road 5'])

    // Another screen may bring older visits from the server.
    const [stored] = await dbGetAll('primary_screenings')
    // The new `client_uuid` makes the copy a record of its own instead of replacing the stored
    // one, so the count goes from 2 to 3.
    await dbPut('primary_screenings', {
      ...stored,
      client_uuid: 'older',
      captured_at: '2020-01-01 08:00:00',
    })
    await desk.lookupReturningTraveller()
    expect(desk.state.returningTraveller?.visit_count).toBe(3)
  })

  describe('whose document is followed by', () => {
    // A card without a machine-readable zone: only the fields given here are read, and the rest
    // are empty.
    const card = (read: Partial<IdentityDraft>) =>
      scanned({ ...emptyIdentityDraft(), source: 'viz', category: 'other', ...read })
    const husband = { surname: 'OTIENO', givenNames: 'JOHN' }
    const unknown = {
      _passport_nationality: '',
      _passport_doc_number: '',
      _passport_dob_iso: '',
      _passport_age_years: null,
    }

    // Grace has one saved visit and has been scanned again. Waiting for the email makes sure that
    // the lookup has filled it in before the next document comes; temperature and phone are then
    // typed, and have to outlast a change of traveller.
    beforeEach(async () => {
      setOnline(false)
      await visit('grace@example.org')
      await desk.onScanResult(scan(GRACE))
      await vi.waitFor(() => expect(desk.state.journey.email).toBe('grace@example.org'))
      desk.state.form.temp = '37.1'
      desk.state.journey.phone = '+260971234567'
    })

    it("another traveller's card leaves only what the officer typed", async () => {
      // Without a name, `isOfOther` takes the card for the back of the last document, so nothing
      // is dropped. The next card is then compared with the name on the form, as the last document
      // has none, and the sex remembered from the passport can still be taken off.
      await desk.onScanResult(card({ documentNumber: 'AK0512345' })) // Her own, without a name.
      await desk.onScanResult(card(husband))
      const { form, journey, returningTraveller } = desk.state
      expect(form).toMatchObject({ ...unknown, name: 'OTIENO JOHN', gender: null, temp: '37.1' })
      expect(journey).toMatchObject({ email: '', phone: '+260971234567' })
      expect(returningTraveller).toBe(null)
    })

    it("another traveller's card leaves the sex that the officer has corrected", async () => {
      // It no longer equals the sex that the passport gave, so `takeDocumentOffForm` leaves it.
      desk.state.form.gender = 'MALE'
      await desk.onScanResult(card(husband))
      expect(desk.state.form).toMatchObject({ ...unknown, gender: 'MALE' })
    })

    it('another card of the same traveller keeps all that is known', async () => {
      // The names agree although order and accent differ, so number, nationality and birth date
      // stay, which the card does not tell. Only the name as written and the document type are
      // taken from it.
      const known = { ...desk.state.form, _passport_doc_type: 'OTHER', name: 'Njeri Grace Wanjirú' }
      await desk.onScanResult(card({ surname: 'Njeri', givenNames: 'Grace Wanjirú' }))
      expect(desk.state.form).toEqual(known)
      expect(desk.state.journey.email).toBe('grace@example.org')
    })

    // The last column holds what must differ from before; the rest has to stay. A sex beside the
    // name makes the text a document of its own, which drops Grace's number and email. A name
    // alone corrects the spelling and leaves her documents in place.
    it.each([
      [
        "another traveller's zone",
        passportLines({ surname: 'OTIENO', givenNames: 'JOHN', number: 'BK7730041' }).join('\n'),
        { number: 'BK7730041', email: '' },
      ],
      [
        'a text with a name and a sex',
        'Name: JOHN OTIENO; Sex: M',
        { number: '', email: '', issuer: undefined },
      ],
      ['a name alone, which only renames', 'John Otieno', {}],
    ])('%s', async (_, text, changed) => {
      const shown = () => ({
        number: desk.state.form._passport_doc_number,
        email: desk.state.journey.email,
        type: desk.state.form._passport_doc_type,
        issuer: desk.state.scannedDocument?.issuing_country,
      })
      const before = shown()
      desk.state.pasteText = text
      desk.readPastedText()
      desk.applyScannedDocument()
      expect(desk.state.form.name).toMatch(/john/i)
      expect(shown()).toMatchObject({ ...before, ...changed })
    })
  })

  // Only the passport differs. The name on Grace's does not match the typed one, so the phone and
  // the address from earlier visits go. Anna Bell's matches despite capitals and order, and keeps
  // them.
  it.each([
    ["another traveller's passport takes back", GRACE, { phone: '', addresses: [] }],
    [
      'their own passport keeps',
      passportLines({ surname: 'BELL', givenNames: 'ANNA', number: 'BK7730041' }),
      { phone: '+260971234567', addresses: ['Hill Road 5'] },
    ],
  ])('and was typed: %s what earlier visits told', async (_, passport, left) => {
    vi.useFakeTimers({ toFake: ['Date'] })
    setOnline(false)
    const email = 'anna@example.org'
    fillTraveller(desk)
    Object.assign(desk.state.journey, { noContact: false, email, phone: '+260971234567' })
    await desk.submitCapture()
    vi.setSystemTime(Date.now() + 24 * 60 * 60_000)
    desk.clearForNextTraveller()
    desk.state.form.name = 'Anna Bell'
    // No document has been scanned yet, so the lookup has only what was typed to go by. The phone
    // number it brings is filled in, not typed, and may be taken back later.
    desk.state.journey.email = email
    await desk.lookupReturningTraveller()
    expect(desk.state.journey.phone).toBe('+260971234567')

    await desk.onScanResult(scan(passport))
    const { journey, recentJourney } = desk.state
    // The officer typed the email, so it stays in both cases, even though an earlier visit holds
    // the same one.
    expect(journey.email).toBe(email)
    expect({ phone: journey.phone, addresses: recentJourney.addresses }).toEqual(left)
  })

  it('is a stranger again, offline, once the only visit is voided', async () => {
    setOnline(false)
    await visit('old@example.org')
    await desk.onScanResult(scan(GRACE))
    await vi.waitFor(() => expect(desk.state.returningTraveller?.visit_count).toBe(1))
    // The second scan was not saved, so the last saved screening is still the only visit.
    desk.voidLastSaved()
    desk.state.voidReason = 'Entered twice'
    await desk.confirmVoid()
    await desk.lookupReturningTraveller()
    expect(desk.state.returningTraveller).toBe(null)
  })

  it('brings a phone number that the server gives as a number', async () => {
    const traveller = { visit_count: 1, phone_number: 260971234567 }
    const body = { success: true, data: { found: true, traveller } }
    // Replaces the server's answer by a successful one with a numeric phone number; the journey
    // has to hold it as text.
    desk.server.fail(LOOKUP, { status: 200, body })
    await desk.onScanResult(scan(GRACE))
    await vi.waitFor(() => expect(desk.state.journey.phone).toBe('260971234567'))
  })

  it('is asked of the server, whose answer only counts for the latest question', async () => {
    desk.server.fail(LOOKUP, { delayMs: 50 })
    void desk.onScanResult(scan(AMINA))
    // The first question must be on its way before the number changes; otherwise both lookups
    // would ask for the same document.
    await asked(1)
    desk.state.form._passport_doc_number = 'AK0512345'
    await desk.lookupReturningTraveller()
    // Outlasts the delay of 50 ms, so that the late answer about Amina has arrived and was
    // ignored, not merely awaited.
    await new Promise(resolve => setTimeout(resolve, 60))
    expect(desk.state.returningTraveller).toBe(null)
    expect(desk.state.journey.email).toBe('')
  })

  it('stays known when the server cannot be asked again, but only on the same form', async () => {
    await desk.onScanResult(scan(AMINA))
    await vi.waitFor(() => expect(desk.state.journey.email).toBe('amina.diallo@travel.example'))
    // Covers both lookups that follow: the repeated one, which must leave the known traveller in
    // place, and the one after Grace's passport, where Amina's details must go although no answer
    // comes.
    desk.server.fail(LOOKUP, { drop: true }, 2)
    await desk.lookupReturningTraveller()
    expect(desk.state.returningTraveller?.visit_count).toBe(1)

    desk.state.journey.phone = '+260 97 1234567'
    await desk.onScanResult(scan(GRACE))
    await vi.waitFor(() => expect(desk.state.returningTraveller).toBe(null))
    expect(desk.state.journey).toMatchObject({ email: '', phone: '+260 97 1234567' })
  })
})

// Today is 14 February 2026, as months count from 0. Born on that day in 1990 makes 36; one day
// later the birthday is still to come, so 2026 - 1990 - 1 = 35. A birth tomorrow would give -1,
// and 30 February does not exist: both are null.
it.each([
  ['1990-02-14', 36],
  ['1990-02-15', 35],
  ['2026-02-15', null],
  ['', null],
  ['1990-02-30', null],
])('born on %j is %j years old', (born, age) => {
  expect(ageFromDob(born, new Date(2026, 1, 14))).toBe(age)
})
