/*
 * Follows a scanned passport or health pass from the primary screening form through the pass
 * scanner to the row that the practice server keeps. The document scanner is replaced by a
 * component that leaves its callback here, so a test hands in a result without a camera. Tests
 * issue passes on the server, work the page by its button labels, and compare the cards, the form
 * and the server's rows. Many of them check to whom a typed name, temperature or symptom belongs:
 * it should follow its traveller to the pass, and not stay for the next one.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { draftFromTypedMrz } from '@/recognition/fusion/captureSession'
import { passportLines, type TestHolder } from '@/recognition/mrz/testDocuments'
import { startPhone } from '@/records/sync/testing'
import { initCountries } from '@/reference/countries'
import type { DocumentCaptureResult } from '@/screening/primary/documents/documentCapture'
import { toScreeningIntake } from '@/screening/primary/documents/screeningIntake'
import { ROUTES } from '@/shell/routes'
import {
  appears,
  find,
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
  whenIdle,
} from '@/shell/testing'
import type { AppServer } from '../../../app-server/appServer'
import * as answers from '../../../app-server/practice/data/passes'
import { issueNamedPass } from '../../../app-server/practice/passes'
import { AIRPORT } from '../../../app-server/practice/posts'
import { closeReferral } from '../../../app-server/rows/referrals'
import { rowsOf } from '../../../app-server/state'
import { ask } from '../../../app-server/testing'

/** What the document scanner would hand to the capture form. */
let capture: ((result: DocumentCaptureResult) => void) | undefined

vi.mock('@/screening/primary/documents/docScanner', () => ({
  isDocScannerAvailable: async () => true,
  stopScanner: async () => {},
}))
// The component draws nothing; it only takes the place of the real scanner in the form.
vi.mock('@/capture/FolioscanScanner.vue', () => ({
  __esModule: true,
  default: defineComponent({
    emits: ['result', 'update:open'],
    setup(_, { emit }) {
      capture = result => {
        // The sheet is closed before the result goes out, so the form handles the result with the
        // scanner already shut.
        emit('update:open', false)
        emit('result', result)
      }
      return () => null
    },
  }),
}))

const NUMBER = 'AK0512345'
/**
 * Well and without symptoms, so tests that need another outcome only override the fields in
 * question.
 */
const GRACE: answers.NamedPass = {
  token: 'QVT5M8R3KWC6XA.9b0d1c7e52fa8346e0b17d94',
  name: 'Grace Wanjiru',
  sex: 'FEMALE',
  born: '1990-02-14',
  nationality: 'KE',
  document_number: NUMBER,
  answers: answers.WELL,
}

/**
 * The part of the token before the dot, by which the server's address and the officer's message
 * name the pass.
 */
const REFERENCE = GRACE.token.split('.')[0]

let server: AppServer

// Each test gets an empty session, a fresh server and the form as its first screen.
beforeEach(async () => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  sessionStorage.clear()
  initCountries()
  server = startPhone()
  const router = await openScreen('/PrimaryScreening')
  // The form leads on to the pass scanner, so the router has to know that route too.
  const scanner = ROUTES.find(({ name }) => name === 'SelfScreenScan')
  if (scanner) router.addRoute(scanner)
})

async function scanPassport(holder?: TestHolder) {
  const mrz = passportLines(holder)
  // The lines go through the application's own reading of typed passport lines, so the form gets
  // the document in the shape it has in use.
  const intake = toScreeningIntake(draftFromTypedMrz(mrz.join('\n')))
  // Also narrows the type: below this line the intake is known to hold a passport.
  if (!intake.ok || intake.kind !== 'passport') throw new Error('No document')
  await scan({ kind: 'passport', doc: intake.doc, mrz })
}

async function scan(result: DocumentCaptureResult) {
  // The pattern takes either label of the button, as some tests scan twice.
  await press(/^Scan (document|again)/)
  // The callback exists only once the scanner component has been set up.
  await vi.waitFor(() => expect(capture).toBeDefined())
  capture?.(result)
}

/** Another desk has recorded the pass. */
const recordElsewhere = (seen = {}) =>
  ask(server, `/self-screenings/${REFERENCE}/route?user_id=2`, seen)

/**
 * The pass is used and its referral closed, so nothing waits in the screening room any more. With
 * the referral left open, the scanner would send the traveller there.
 */
async function examine() {
  await recordElsewhere()
  for (const referral of rowsOf(server.state, 'notifications')) closeReferral(referral)
}

/** What the server has of the traveller with Grace's passport. */
const records = () =>
  rowsOf(server.state, 'primary_screenings')
    .filter(row => row.travel_document_number === NUMBER)
    .map(row => [row.traveler_direction, row.public_ref ? 'by pass' : row.document_check])

const BY_HAND = ['ENTRY', 'VERIFIED']
const BY_PASS = ['ENTRY', 'by pass']

const JOURNEY = ['Nowhere else', 'On foot']

/**
 * "Not known" and the save button are common to all directions; only the questions on the journey
 * differ.
 */
const save = (...journey: string[]) => press('Not known', ...journey, 'Save · no symptoms')

/**
 * Undefined when the form is not on the page, and an empty string when the field is there without
 * a value.
 */
const temperature = () => document.querySelector<HTMLInputElement>('#ps-temp')?.value

const onForm = () => document.querySelector<HTMLInputElement>('#ps-name')?.value

/** At the pass scanner. */
async function typeCode(token: string) {
  await press('Enter code')
  await type('input[enterkeyhint=go]', token)
  await press('Verify')
}

async function cardReads(text: RegExp) {
  // The labels and text of the card are joined to one string, so a pattern can also check which
  // actions it offers and in what order.
  await vi.waitFor(() => expect(shown('[data-next-action]').join()).toMatch(text))
  // The card can be there while the page is still moving; the next press has to wait for that.
  await pageHasChanged()
}

async function recordByHand() {
  await press('Record by hand')
  await pageHasChanged()
}

describe('on entry, a passport whose pass', () => {
  test.each<[string, Partial<answers.NamedPass>, RegExp, (() => unknown)?]>([
    ['is valid', {}, /^No symptoms reported/],
    ['is flagged', { answers: answers.FROM_OUTBREAK }, /^No symptoms .* phone check-ins/],
  ])('%s is recorded by that pass', async (_, pass, text) => {
    issueNamedPass(server.state, { ...GRACE, ...pass })
    await scanPassport()
    await cardReads(text)
    await press('Record · cleared')
    await cardReads(/^Screening recorded/)
    // Exactly one row: the passport must not leave a second record beside the one of the pass.
    expect(records()).toEqual([BY_PASS])
  })

  // The last column, where there is one, runs on the server after the pass is issued and before
  // the passport is scanned.
  test.each<[string, Partial<answers.NamedPass>, RegExp, (() => unknown)?]>([
    ['has expired', { pass_status: 'EXPIRED' }, /^Pass cannot be used/],
    ['is revoked', { pass_status: 'REVOKED' }, /^Pass cannot be used/],
    ['is for another post', { poe_code: AIRPORT }, /^Screen at Kavelia International Airport/],
    ['was used', {}, /^Already presented/, recordElsewhere],
    ['was used, and who was examined', { answers: answers.FEVERISH }, /^Already.*Open/, examine],
  ])('%s fills the form', async (_, pass, text, prepare) => {
    issueNamedPass(server.state, { ...GRACE, ...pass })
    await prepare?.()
    // Taken after the preparation, because a pass that was used already has its own row. For an
    // expired one the list is empty.
    const before = records()
    await press('→ Entry')
    await scanPassport()
    await cardReads(text)
    await recordByHand()
    await save(...JOURNEY)
    // The record by hand is added, and what another desk recorded stays as it was.
    await vi.waitFor(() => expect(records()).toEqual([...before, BY_HAND]))
  })

  test('led to a referral that waits is taken to the screening room', async () => {
    issueNamedPass(server.state, { ...GRACE, answers: answers.FEVERISH })
    // A feverish answer makes this a referral, and unlike in `examine` it is left open.
    await recordElsewhere()
    await scanPassport()
    await cardReads(/^Referred for screening .* Escort to screening room Open case/)
    // Still the one row of the other desk: bringing the traveller to the room records nothing new.
    expect(records()).toEqual([BY_PASS])
  })
})

// The exit row has no journey, as the form is saved there without those answers.
test.each([
  ['on exit', '← Exit', [], 'EXIT'],
  ['in transit', '⇌ Transit', JOURNEY, 'TRANSIT'],
  ['without a network', '→ Entry', JOURNEY, 'ENTRY'],
])('%s a passport fills the form at once', async (when, choice, journey, direction) => {
  issueNamedPass(server.state, GRACE)
  // On entry with a network this used pass would bring up the card "Already presented". Here no
  // card may come between the scan and the form.
  await recordElsewhere()
  setOnline(when !== 'without a network')
  await press(choice)
  await scanPassport()
  await save(...journey)
  // Looked for before the network is back, so the officer is told of the save even while the
  // server cannot be reached.
  await appears('Saved · cleared')
  // Lets the record that was saved offline go to the server; the other two rows are online
  // already.
  setOnline(true)
  await vi.waitFor(() => expect(records()).toEqual([BY_PASS, [direction, 'VERIFIED']]))
})

test('who could not be recorded is told of on the form, to which the officer has gone back', async () => {
  issueNamedPass(server.state, GRACE)
  await scan({ kind: 'health_pass', token: GRACE.token })
  await cardReads(/^No symptoms reported/)
  // The failure comes after half a second, which leaves time to go back to the form while the
  // request is still under way.
  server.fail('/self-screenings', { status: 500, delayMs: 500 })
  await press('Record · cleared')
  await pressBackKey()
  // The message names the pass by its reference, since the card it belonged to is no longer in
  // view.
  await told(`Screening not recorded · ${REFERENCE}`)
  expect(records()).toEqual([])
})

test('a form that was begun without a network does not keep who is then recorded by a pass', async () => {
  issueNamedPass(server.state, GRACE)
  await press('→ Entry')
  setOnline(false)
  // Without a network no pass can be looked up, so the passport's name goes into the form.
  await scanPassport()
  await appears('WANJIRU GRACE NJERI')
  setOnline(true)
  // Goes back to the step with the scan button.
  await press('Step 1')
  await scanPassport()
  await cardReads(/^No symptoms reported/)
  await press('Record · cleared')
  await cardReads(/^Screening recorded/)
  // The name came from the first scan. Now that its owner is recorded by the pass, it would
  // otherwise greet the next traveller.
  expect(textOf()).not.toContain('WANJIRU GRACE NJERI')
  expect(records()).toEqual([BY_PASS])
})

test('a passport that is scanned again does not lead back to the pass that was given up', async () => {
  issueNamedPass(server.state, { ...GRACE, pass_status: 'EXPIRED' })
  await scanPassport()
  await cardReads(/^Pass cannot be used/)
  await recordByHand()
  await press('Step 1')
  // This time no card is waited for: the scan has to stay on the form, where the next two lines go
  // on.
  await scanPassport()
  await press('→ Entry')
  await save(...JOURNEY)
  await vi.waitFor(() => expect(records()).toEqual([BY_HAND]))
})

// Two passes are issued, and only the first belongs to the passport.
test('only the pass that a passport led to brings it back, with the temperature taken there', async () => {
  issueNamedPass(server.state, { ...GRACE, pass_status: 'EXPIRED' })
  issueNamedPass(server.state, answers.NAMED_PASSES.revoked)
  await scanPassport()
  await cardReads(/^Pass cannot be used .* Grace/)
  // The officer turns to another pass by its code, so the passport in hand no longer fits the
  // card.
  await typeCode(answers.NAMED_PASSES.revoked.token)
  await cardReads(/^Pass cannot be used .* Lydia/)
  await press('Options', /^Booth temperature/)
  // Typed with a comma, and expected on the form with a point.
  await type('Booth temperature', '39,2')
  await recordByHand()
  // Recording by hand now concerns Lydia, so Grace's name must stay away while the temperature
  // just taken comes along.
  expect([textOf().includes('WANJIRU'), temperature()]).toEqual([false, '39.2'])
})

// "Clear" empties the name and takes the booth's temperature, "Same traveller" keeps the name and
// takes it too. With no answer, which is the null, the form keeps both its name and its own 39.4.
test.each([
  ['Clear · next traveller', '', '36.5'],
  ['Same traveller', 'Anna Bell', '36.5'],
  [null, 'Anna Bell', '39.4'],
])('a begun form, asked whose it is: %s', async (answer, name, celsius) => {
  const { revoked } = answers.NAMED_PASSES
  issueNamedPass(server.state, revoked)
  await press('→ Entry', /^Type/)
  await type('#ps-name', 'Anna Bell')
  await press('Female')
  await type('#ps-temp', '39.4')
  await goTo('/self-screening/scan')
  await typeCode(revoked.token)
  await cardReads(/^Pass cannot be used .* Lydia/)
  await press('Options', /^Booth temperature/)
  await type('Booth temperature', '36,5')
  await recordByHand()
  await vi.waitFor(() => expect(shown('ion-alert').join()).toMatch(/^Same traveller\? Anna Bell/))
  // As long as the question is open, the form must not have been touched.
  expect(temperature()).toBe('39.4')
  const question = document.querySelector('ion-alert')
  // Searched within the alert, so that a button of the same name on the page is not pressed
  // instead.
  if (answer) find(answer, question ?? undefined)?.click()
  else void question?.dismiss()
  // The form changes only after the answer, so it is read when the alert has gone and the page has
  // settled.
  await vi.waitFor(() => expect(shown('ion-alert')).toEqual([]))
  await pageHasChanged()
  expect([onForm(), temperature()]).toEqual([name, celsius])
})

describe('a traveller who is already examined on the form', () => {
  // The temperature of 39.4 is a fever that Grace's own answers do not mention. The last press
  // leads back to where a document can be scanned.
  beforeEach(async () => {
    issueNamedPass(server.state, GRACE)
    await press('→ Entry', /^Type/, 'Female')
    await type('#ps-temp', '39.4')
    await press('Step 1')
  })

  test('is not cleared by the earlier declaration that a passport leads to', async () => {
    await scanPassport()
    await appears('WANJIRU GRACE NJERI')
    // The same valid pass is used at once when the form is empty. Here the empty list shows that
    // no card came up, and the measured fever is still there.
    expect([temperature(), shown('[data-next-action]')]).toEqual(['39.4', []])
  })

  test('takes the temperature along to the pass, and leaves none to the next one', async () => {
    await scan({ kind: 'health_pass', token: GRACE.token })
    // The card of the pass has to show the temperature that was typed on the form.
    await cardReads(/39\.4 °C/)
    await press('Start secondary screening')
    await vi.waitFor(() => expect(records()).toEqual([BY_PASS]))
    await goTo('/PrimaryScreening')
    // Empty and not undefined: the form is there, but its value went with the recorded traveller.
    expect(temperature()).toBe('')
  })

  // The first name holds both words of the pass's name in another order, so it goes with the
  // traveller. "Grace" alone could be someone else and stays.
  test.each([
    ['WANJIRU GRACE NJERI', ''],
    ['Grace', 'Grace'],
  ])('under the name "%s" leaves "%s" on the form', async (name, left) => {
    await press('Step 1')
    await type('#ps-name', name)
    await scan({ kind: 'health_pass', token: GRACE.token })
    await cardReads(/^Symptoms/)
    await press('Start secondary screening')
    await vi.waitFor(() => expect(records()).toEqual([BY_PASS]))
    await goTo('/PrimaryScreening')
    expect(onForm()).toBe(left)
  })

  test.each([
    ['was used', GRACE, /^Already presented/],
    ['has expired', answers.NAMED_PASSES.expired, /^Pass cannot be used/],
    ['is for another post', answers.NAMED_PASSES.otherPost, /^Screen at/],
    ['is from another country', answers.NAMED_PASSES.otherCountry, /^Pass from another country/],
  ])('and feverish is to be recorded by hand first when the pass %s', async (_, pass, text) => {
    issueNamedPass(server.state, pass)
    // The address names Grace's reference, which in this table only the first row issues; the
    // other passes are unusable by themselves.
    await recordElsewhere()
    await scan({ kind: 'health_pass', token: pass.token })
    await cardReads(text)
    // The `$` at the end makes sure that nothing comes after "Cancel", and the pattern as a whole
    // that recording by hand is offered before it.
    await cardReads(/ Record by hand (Full record )?Cancel · nothing recorded$/)
    await press('Cancel · nothing recorded')
    await pageHasChanged()
    // Cancelling gives up the pass but not the examination, so the traveller can still be recorded
    // with the fever.
    expect(temperature()).toBe('39.4')
  })

  // "Next traveller" ends with this person and clears the value, "Record by hand" goes on with
  // them and keeps it.
  test.each([
    ['Next traveller', ''],
    ['Record by hand', '36.6'],
  ])(
    'and has a pass for another post: "%s" leaves "%s" as the temperature on the form',
    async (way, celsius) => {
      // Takes the place of the 39.4 from the set-up, so this traveller has no fever.
      await type('#ps-temp', '36.6')
      issueNamedPass(server.state, answers.NAMED_PASSES.otherPost)
      await scan({ kind: 'health_pass', token: answers.NAMED_PASSES.otherPost.token })
      await cardReads(/^Screen at/)
      await press(way)
      await pageHasChanged()
      // The click is optional, because a row in which no question is asked has to go on as well.
      find('Same traveller')?.click()
      await vi.waitFor(() => expect(temperature()).toBe(celsius))
    },
  )

  // The empty answer stands for the same pass scanned again, where no question is expected. For
  // another pass the fever is carried over only when the officer says that it is the same
  // traveller.
  test.each([
    ['Same traveller', answers.NAMED_PASSES.well, /^Symptoms reported .* 39\.4 °C/],
    ['Clear · next traveller', answers.NAMED_PASSES.well, /^No symptoms reported .* Jonas/],
    ['', GRACE, /^Symptoms reported .* 39\.4 °C/],
  ])('and not recorded: a further pass asks who is on the form ("%s")', async (is, pass, text) => {
    issueNamedPass(server.state, answers.NAMED_PASSES.well)
    await scan({ kind: 'health_pass', token: GRACE.token })
    await cardReads(/^Symptoms reported/)
    // Nothing is recorded, so the form still holds the temperature when the second pass is
    // scanned.
    await press('Cancel · nothing recorded')
    await pageHasChanged()
    await scan({ kind: 'health_pass', token: pass.token })
    if (is) {
      await vi.waitFor(() => expect(shown('ion-alert').join()).toMatch(/^Same traveller\?/))
      find(is, document.querySelector('ion-alert') ?? undefined)?.click()
    }
    await cardReads(text)
  })

  test('leaves the form for the case that another desk has referred them to', async () => {
    // The other desk refers the traveller although the answers on the pass are those of someone
    // well.
    await recordElsewhere({ force_refer: true, observed_symptom_codes: ['pain'] })
    await scan({ kind: 'health_pass', token: GRACE.token })
    await cardReads(/^Referred for screening/)
    await press('Open case')
    await vi.waitFor(() => expect(shown('[data-next-action]')).toEqual([]))
    await goTo('/PrimaryScreening')
    // The open case now has this traveller, so the form has to be free for the next one.
    expect(temperature()).toBe('')
  })

  // At 36.6 only the marked symptom is sent. At 39.4 the fever is added to it, although nobody
  // marked it.
  test.each([
    ['by a pass without symptoms', '36.6', ['respiratory']],
    ['with a fever, also', '39.4', ['fever', 'respiratory']],
  ])('is referred %s for those that the officer has marked', async (_, celsius, codes) => {
    await type('#ps-temp', celsius)
    await press('Step 4', 'Symptomatic', 'Respiratory', 'Step 1')
    // This pass was not issued in this test, so the server does not know it. The symptoms marked
    // on the form have to outlast the failed attempt and reach the pass typed after it.
    await scan({ kind: 'health_pass', token: answers.NAMED_PASSES.well.token })
    await cardReads(/^Not a valid pass/)
    await typeCode(GRACE.token)
    await cardReads(/^Symptoms reported/)
    await press('Refer · start secondary')
    await vi.waitFor(() => expect(records()).toEqual([BY_PASS]))
    // The codes are stored as JSON text, so their order counts too: the fever comes first.
    expect(rowsOf(server.state, 'primary_screenings')).toMatchObject([
      { symptoms_present: 1, quick_symptoms_json: JSON.stringify(codes) },
    ])
  })

  describe('leaves no symptoms to the next one when the answer comes after the officer has gone', () => {
    const { well } = answers.NAMED_PASSES
    const ANSWER_MS = 500

    beforeEach(async () => {
      issueNamedPass(server.state, well)
      await type('#ps-temp', '36.6')
      await press('Step 4', 'Symptomatic', 'Respiratory', 'Step 1')
      // The answer is only held back, not made to fail, so it arrives when the officer has already
      // left the scanner.
      server.fail('/self-screenings', { delayMs: ANSWER_MS })
      await scan({ kind: 'health_pass', token: GRACE.token })
      // Leaving before this state would test nothing, as no answer would be awaited yet.
      await vi.waitFor(() => expect(shown('[data-state=verifying]')).toHaveLength(1))
      await pageHasChanged()
    })

    test('to another screen', async () => {
      await goTo('/PrimaryScreening')
      // The late answer still brings up Grace's symptoms, now over the form.
      await appears(/Symptoms reported .* Grace/)
      // Opens the scanner for the next traveller as if the form had led there.
      await goTo(`/self-screening/scan?token=${well.token}&from=primary`)
      await cardReads(/^No symptoms reported .* Jonas/)
      await whenIdle()
      // A sheet that is still open here would put Grace's symptoms before the officer while Jonas
      // is being handled.
      expect(document.querySelector('ion-modal.show-modal')).toBeNull()
    })

    test('back to the form', async () => {
      await pressBackKey()
      await pageHasChanged()
      // Twice the delay, 1000 ms, so the late answer has surely been due before the scanner is
      // opened again.
      await new Promise(done => setTimeout(done, 2 * ANSWER_MS))
      await goTo('/self-screening/scan')
      expect(shown('[data-next-action]')).toEqual([])
    })
  })

  test('is not cleared when the officer closes the sheet with the symptoms', async () => {
    await type('#ps-temp', '36.6')
    await press('Step 4', 'Symptomatic', 'Respiratory', 'Step 1')
    await scan({ kind: 'health_pass', token: GRACE.token })
    await cardReads(/^Symptoms reported/)
    // Closes the sheet only; the card of the pass stays behind it.
    await press('Cancel')
    await vi.waitFor(() => expect(shown('.sheet-frame')).toEqual([]))
    // The card says that nothing is recorded and still offers the secondary screening first, with
    // no button that clears the traveller in between.
    await cardReads(/Nothing recorded yet Start secondary screening Cancel/)
    // The sheet is opened a second time, and the symptom marked on the form has to be in it still.
    await press('Start secondary screening', 'Refer · start secondary')
    await vi.waitFor(() => expect(records()).toEqual([BY_PASS]))
    expect(rowsOf(server.state, 'primary_screenings')).toMatchObject([
      { symptoms_present: 1, quick_symptoms_json: '["respiratory"]' },
    ])
  })

  test('is to be recorded by hand while nobody can be told of the symptoms', async () => {
    await type('#ps-temp', '36.6')
    await press('Step 4', 'Symptomatic', 'Respiratory', 'Step 1')
    // Cut off only after the form is filled in, so that just the scan of the pass meets the
    // missing network.
    setOnline(false)
    await scan({ kind: 'health_pass', token: GRACE.token })
    await cardReads(/Nothing recorded yet Record by hand Cancel/)
    await press('Record by hand')
    // The form already holds a temperature and symptoms, so the officer is asked whose they are
    // before it is used.
    await vi.waitFor(() => expect(shown('ion-alert').join()).toMatch(/^Same traveller\?/))
    find('Same traveller', document.querySelector('ion-alert') ?? undefined)?.click()
    await vi.waitFor(() => expect(shown('ion-alert')).toEqual([]))
    await press('Step 4')
    // The symptom is still marked on the form after the way to the scanner and back.
    expect(shown('[aria-pressed=true]').join()).toContain('Respiratory')
  })
})

describe('whose temperature is taken on the form while the scanner still holds another pass', () => {
  const { revoked, well } = answers.NAMED_PASSES

  async function scanBefore({ token }: answers.NamedPass, text: RegExp) {
    // All three are issued each time, so the order in which a test turns to them is free.
    for (const pass of [GRACE, revoked, well]) issueNamedPass(server.state, pass)
    await goTo('/self-screening/scan')
    await typeCode(token)
    await cardReads(text)
  }

  // Goes back to the form and examines the next traveller there, while the scanner keeps the pass
  // it had.
  async function measure() {
    await goTo('/PrimaryScreening')
    await press('→ Entry', /^Type/, 'Female')
    await type('#ps-temp', '39.4')
    await press('Step 1')
  }

  // The last column is what the officer does before leaving the scanner: nothing, or starting a
  // record that is still being sent.
  test.each([
    ['that cannot be used', revoked, /^Pass cannot be used/, () => {}],
    ['that is being recorded', well, /^No symptoms/, () => press('Record · cleared')],
  ])('%s takes it along to their own pass', async (_, pass, text, leave) => {
    await scanBefore(pass, text)
    // Two seconds leave time to measure the next traveller while the earlier record is under way.
    server.fail('/self-screenings', { delayMs: 2000 })
    await leave()
    await measure()
    await scan({ kind: 'health_pass', token: GRACE.token })
    // The fever belongs to Grace, who is measured after the other pass, and so it has to show on
    // her card.
    await cardReads(/39\.4 °C/)
  })

  test('keeps it when that pass is recorded', async () => {
    await scanBefore(well, /^No symptoms/)
    server.fail('/self-screenings', { delayMs: 2000 })
    await press('Record · cleared')
    await measure()
    // Proves the order that the test needs: the temperature is typed while the earlier pass is not
    // yet recorded.
    expect(rowsOf(server.state, 'primary_screenings')).toEqual([])
    await vi.waitFor(() => expect(rowsOf(server.state, 'primary_screenings')).toHaveLength(1))
    await pageHasChanged()
    // A recorded pass clears its own traveller's values from the form, but this one was measured
    // for somebody else.
    expect(temperature()).toBe('39.4')
  })
})
