/*
 * Sets an officer's open form against a server state in which a colleague changes the same
 * traveller's case, and checks what the form shows and what the server ends up holding.
 * `colleagueSaves` writes straight into that state, past the form and the network, and `held`
 * reads it back afresh at every call. In between, the tests send the officer away and back, put
 * the phone to sleep, cut the network or hold up the server's answers. Fixed scenes come first;
 * then a seeded random walk mixes the same moves and compares form and server with its own list of
 * last answers.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { isSent } from '@/records/database/serverCopies'
import { flushAll } from '@/records/sync'
import { randomFrom } from '@/records/testingRandom'
import {
  appears,
  closeScreens,
  find,
  goTo,
  press,
  setOnline,
  shown,
  told,
  type,
} from '@/shell/testing'
import type { AppServer } from '../../../../../app-server/appServer'
import { travellerNamed } from '../../../../../app-server/practice/namedTravellers'
import { type CaseRow, openCase, saveCase } from '../../../../../app-server/rows/cases'
import {
  analyse,
  answerButton,
  atStep,
  decideToIsolate,
  fieldValue,
  file,
  openForm,
  openStep,
  reload,
  startDesk,
  stored,
} from '../testing'

/**
 * Replaced by every `startOver`. The helpers below read it when they are called, so they follow to
 * the new desk.
 */
let server: AppServer
const traveller = () => travellerNamed(server.state, 'Josué Kitenge')
const held = () => traveller().secondaryCase

/**
 * The random walk also calls this between two orders, where no `beforeEach` runs; so it closes the
 * screens of the order before by itself. The network is switched on explicitly, because a test may
 * end with the phone offline.
 */
async function startOver() {
  closeScreens()
  server = startDesk({ practice: true })
  setOnline(true)
  await openForm(traveller().referral.client_uuid)
}
beforeEach(startOver)

/** What a colleague's phone has sent, as the server then holds it. */
function colleagueSaves(changes: Partial<CaseRow>) {
  // Used when the server has no case for the traveller yet; otherwise the colleague goes on with
  // the case that is there. The version then goes one above the stored one, which makes this the
  // later save.
  const opening = { client_uuid: 'colleagues-case', opened_by_user_id: 1, record_version: 1 }
  const opened = held() ?? openCase(server.state, traveller().screening, opening)
  saveCase(server.state, opened, { ...changes, record_version: Number(opened.record_version) + 1 })
}

const sign = (symptom_code: string) =>
  ({ symptom_code, is_present: 1, onset_date: null, details: null }) as const
/**
 * Where the officer's own reading is 36.8 and the own signs are cough and headache, nothing here
 * coincides with them. So a result shows whose answer has survived.
 */
const FOUND: Partial<CaseRow> = {
  temperature_value: 39.6,
  temperature_unit: 'C',
  symptoms: [sign('stiff_neck'), sign('high_fever')],
}

/**
 * `visibilityState` cannot be assigned, hence the spy on its getter. The getter has to be in place
 * before the event goes out, since a listener reads the state while it handles the event.
 */
async function turnScreen(visibility: 'hidden' | 'visible') {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(visibility)
  document.dispatchEvent(new Event('visibilitychange'))
  await nextTick()
}
const fallAsleep = () => turnScreen('hidden')
const wake = () => turnScreen('visible')

/**
 * Leaves the reading unsaved in the form; `saveReading` is the one that brings it to the server.
 */
async function measure(reading: string) {
  await openStep(2)
  await type('Temperature (°C)', reading)
}

/**
 * Waits until the server holds the number, so that a colleague's save made afterwards really comes
 * second. It returns to step 2, because "Next" has left it.
 */
async function saveReading(reading: string) {
  await measure(reading)
  await press('Next')
  await vi.waitFor(() => expect(held()?.temperature_value).toBe(Number(reading)))
  await openStep(2)
}

/**
 * Every try flushes anew: a save that reaches the phone's store after one flush is picked up by
 * the next.
 */
const everythingSent = () =>
  vi.waitFor(async () => {
    await flushAll()
    expect(isSent((await stored()).secondaryCase)).toBe(true)
  })

/** All that the form shows goes to the server. */
async function saveStep() {
  // Needs the form at the symptoms, from where "Next" leads to the exposures.
  await press('Next')
  await atStep('Exposures')
  await everythingSent()
}

/**
 * Signs answered with No are dropped, and the order of the rows does not count. Without a case the
 * result is undefined, which equals no list.
 */
const present = () =>
  held()
    ?.symptoms?.flatMap(row => (row.is_present ? row.symptom_code : []))
    .sort()

// biome-ignore format: a way a line
it.each([
  ['from another screen', () => goTo('/home'), () => goTo(`/secondary-screening/${traveller().referral.client_uuid}`)],
  ['with a phone that slept', fallAsleep, wake],
  ['into the reach of a network', () => setOnline(false), () => setOnline(true)],
])('an officer who comes back %s goes on from what a colleague has found', async (_, go, comeBack) => {
  await saveReading('36.8')
  await go()
  colleagueSaves(FOUND)
  // The answer is held back for 300 ms, so that the step can be saved while the form still shows
  // 36.8. A save that simply wrote what is in view would put 36.8 over the colleague's 39.6.
  server.fail('/secondary-screenings/by-notification/', { delayMs: 300 })
  await comeBack()
  await saveStep()
  expect(held()).toMatchObject({ temperature_value: 39.6 })
  expect(present()).toEqual(['high_fever', 'stiff_neck'])
})

it('what a slow line brings after a save would have gone on is taken in, too', async () => {
  await saveReading('36.8')
  await fallAsleep()
  colleagueSaves(FOUND)
  // Nothing is saved here: the late answer has to reach the fields of a form that just stays open.
  server.fail('/secondary-screenings/by-notification/', { delayMs: 5500 })
  await wake()
  await vi.waitFor(() => expect(fieldValue('Temperature')).toBe('39.6'))
})

it('what the officer has not saved yet comes on top, at the step in view', async () => {
  await saveReading('36.8')
  await press('Cough', 'Headache')
  await fallAsleep()
  // Phone number and occupation are changed too, though step 2 is in view. They become what the
  // officer knows when the second half of the test starts.
  colleagueSaves({ ...FOUND, phone_number: '0970', traveler_occupation: 'Nurse' })
  await wake()
  await appears('Stiff Neck Yes')
  expect(fieldValue('Temperature')).toBe('39.6')
  await saveStep()
  // Two signs from each side: the unsaved ones are added to the colleague's, and neither list
  // replaces the other.
  expect(present()).toEqual(['cough', 'headache', 'high_fever', 'stiff_neck'])

  await openStep(1)
  await fallAsleep()
  colleagueSaves({ phone_number: '0971', traveler_occupation: 'Doctor' })
  server.fail('/secondary-screenings/by-notification/', { delayMs: 300 })
  await wake()
  // Typed while the colleague's 0971 is still on its way. Once "Doctor" shows that the answer has
  // arrived, the number must still read 0972: the field that was touched stays and the untouched
  // one follows.
  await type('Phone Number', '0972')
  await vi.waitFor(() => expect(fieldValue('Occupation')).toBe('Doctor'))
  expect(fieldValue('Phone Number')).toBe('0972')
})

describe('each answer is whose who gave it last, knowing the one before', () => {
  const AGE = 'input[placeholder="Age, e.g. 34"]'
  const home = async (answer: 'Keep draft' | 'Discard edits') => {
    // Started without waiting, since leaving ends only when the question about the edits is
    // answered. An `await` here would keep the button from ever being pressed.
    const leaving = goTo('/home')
    await press(answer)
    await leaving
  }
  const back = () => goTo(`/secondary-screening/${traveller().referral.client_uuid}`)

  it('an unsaved correction outlasts a look at the queue without a network', async () => {
    await type(AGE, '34')
    await press('Save & continue')
    await atStep('Symptoms')
    await everythingSent()
    await openStep(1)
    // From here on the stored case says 34 and the form 51. Reading the case again on return, or
    // after waking, must not bring back 34.
    await type('Full Name *', 'Josephine Kitenge')
    await type(AGE, '51')
    setOnline(false)
    await home('Keep draft')
    await back()
    await fallAsleep()
    setOnline(true)
    await wake()
    await everythingSent()
    await openStep(1)
    expect([fieldValue('Full Name'), fieldValue('Age')]).toEqual(['Josephine Kitenge', '51'])
  })

  it('a measured temperature outlasts a colleague who only went past the screener’s', async () => {
    await openStep(2)
    const temperature_value = Number(fieldValue('Temperature'))
    // An empty field would give 0. This stops the test there, as the colleague's save below is to
    // repeat a real reading.
    expect(temperature_value).toBeGreaterThan(30)
    await measure('39.6')
    await fallAsleep()
    // The colleague sends back the value that the officer had already seen and replaced. It tells
    // nothing new, so 39.6 stands.
    colleagueSaves({ temperature_value, temperature_unit: 'C', traveler_occupation: 'Nurse' })
    await wake()
    await openStep(1)
    // The occupation proves that the colleague's save has arrived. Checked earlier, the
    // temperature would be right merely because nothing had come in yet.
    await vi.waitFor(() => expect(fieldValue('Occupation')).toBe('Nurse'))
    await openStep(2)
    expect(fieldValue('Temperature')).toBe('39.6')
  })

  it('what a colleague has found outlasts a save that knew nothing of it', async () => {
    await saveReading('36.8')
    await everythingSent()
    // The step with the cough is saved on the phone alone, beside a temperature of 36.8 that the
    // officer has not touched since. When it is sent later, the cough has to be added while 36.8
    // must not undo the 39.6 found meanwhile.
    setOnline(false)
    await press('Cough')
    await press('Next')
    await atStep('Exposures')
    colleagueSaves({ ...FOUND, risk_level: 'CRITICAL' })
    setOnline(true)
    await everythingSent()
    expect(held()).toMatchObject({ temperature_value: 39.6, risk_level: 'CRITICAL' })
    expect(present()).toEqual(['cough', 'high_fever', 'stiff_neck'])
    await openStep(2)
    await vi.waitFor(() => expect(fieldValue('Temperature')).toBe('39.6'))
  })
})

it('an analysis rests also on what came in while the save before it was on its way', async () => {
  await press('Nationality', /Angola/)
  await saveReading('36.8')
  await everythingSent()
  colleagueSaves({
    ...FOUND,
    symptoms: [sign('bleeding'), sign('high_fever')],
    risk_level: 'CRITICAL',
  })
  // Slows the officer's own save down, which leaves time for the colleague's findings to come in
  // around it.
  server.fail(`/secondary-screenings/${held()?.id}`, { delayMs: 1500 })
  await press('Cough', 'Next')
  // The analysis may start only when the phone's record has the bleeding; before that it would
  // judge the cough without it.
  await vi.waitFor(async () => expect((await stored()).presence).toHaveProperty('bleeding'))
  await analyse()
  await everythingSent()
  expect(held()).toMatchObject({ risk_level: 'CRITICAL' })
  expect(present()).toEqual(['bleeding', 'cough', 'high_fever'])
})

describe('what a colleague has found while the form was in view', () => {
  beforeEach(async () => {
    await press('Nationality', /Angola/)
    await analyse()
    await decideToIsolate()
    await everythingSent()
    // Comes after the decision and after everything was sent, and nothing wakes the form. So the
    // officer is about to sign on findings that are out of date.
    colleagueSaves({ ...FOUND, traveler_occupation: 'Nurse' })
  })

  it('shows before the decision is signed', async () => {
    await press('Save & Disposition')
    await told('This case was not filed. Another officer has found more · Check your decision.')
    await openStep(2)
    expect(fieldValue('Temperature')).toBe('39.6')
  })

  it('goes along with a filing for which the server answered too late', async () => {
    // Here the filing goes ahead without the answer. The closed case on the server must then hold
    // both the officer's disposition and the colleague's findings.
    server.fail('/secondary-screenings/by-notification/', { delayMs: 5000 })
    await file()
    await everythingSent()
    expect(held()).toMatchObject({
      case_status: 'CLOSED',
      final_disposition: 'ISOLATED',
      temperature_value: 39.6,
      traveler_occupation: 'Nurse',
    })
    expect(present()).toEqual(['high_fever', 'stiff_neck'])
  })
})

it('what the officer adds while the server is asked before a filing is no colleague’s', async () => {
  await press('Nationality', /Angola/)
  await analyse()
  await decideToIsolate()
  await everythingSent()
  // Gives the officer a second in which to press the consent while the question to the server is
  // open. That answer differs from what the form held when it asked, yet must not be taken for
  // somebody else's.
  server.fail('/secondary-screenings/by-notification/', { delayMs: 1000 })
  await press('Save & Disposition', /^Traveller consents/, 'File disposition')
  await appears('Share case summary (PDF)')
  // Looked at after the summary has appeared, when the filing is through: a filing that had been
  // stopped would have left a message.
  expect(shown('ion-toast')).toEqual([])
})

describe('a referral that had no case when it was opened', () => {
  it('shows the one that a colleague has opened since', async () => {
    await openStep(2)
    await fallAsleep()
    // The server has no case at this point, so this opens one under a uuid of its own. The
    // officer's save must land on that case, as the uuid below shows.
    colleagueSaves(FOUND)
    await wake()
    await appears('Stiff Neck Yes')
    await saveStep()
    expect(held()).toMatchObject({ client_uuid: 'colleagues-case', temperature_value: 39.6 })
    expect(present()).toEqual(['high_fever', 'stiff_neck'])
  })

  it('gets the colleague’s findings also when the first save joins the two', async () => {
    // The form is not woken afterwards, so it is the first save that meets the colleague's case.
    colleagueSaves(FOUND)
    await openStep(3)
    answerButton('Flea bites', 'No')?.click()
    await openStep(1)
    await press('Save & continue')
    await appears('Stiff Neck Yes')
    await saveStep()
    expect(present()).toEqual(expect.arrayContaining(['high_fever', 'stiff_neck']))
    await openStep(3)
    // The answer of step 3 was not part of the save of step 1. It has to outlive the exchange of
    // the case beneath the form.
    expect(answerButton('Flea bites', 'No')?.getAttribute('aria-pressed')).toBe('true')
  })
})

describe('a case that a colleague has ended', () => {
  // Both endings are closed with a time. They differ in the disposition and in the reason that a
  // close without screening leaves in the details.
  const ended = { case_status: 'CLOSED', dispositioned_at: '2026-03-01 08:00:00' } as const
  const filed = { ...ended, final_disposition: 'ISOLATED', risk_level: 'CRITICAL' } as const
  const closed = {
    ...ended,
    final_disposition: 'OTHER',
    disposition_details: 'Closed without screening: Duplicate',
  } as const

  it.each([
    ['filed', filed, 'Case already closed'],
    ['closed', closed, 'Closed without screening: Duplicate Nobody has examined this traveller'],
  ])('shows as closed when it was %s', async (_, ending, told) => {
    await saveReading('36.8')
    await fallAsleep()
    colleagueSaves(ending)
    await wake()
    await appears(told)
  })

  it('stays open for findings that are not saved yet, when nobody was examined', async () => {
    await saveReading('36.8')
    // Not saved, unlike 36.8. This one open finding is what keeps the form from showing the case
    // as closed.
    await measure('39.6')
    await fallAsleep()
    colleagueSaves(closed)
    await wake()
    await press('Next')
    await told(
      'Josué Kitenge · Another officer has ended this case · Your findings are kept on this phone · Go on and file them',
    )
    expect(shown('[aria-current=step]')[0]).toContain('Exposures')
  })
})

it('without a network the form shows the phone’s own copy and asks nobody', async () => {
  await saveReading('36.8')
  setOnline(false)
  await fallAsleep()
  colleagueSaves(FOUND)
  // Emptied just before the waking, so that the requests of the first save do not count.
  server.requests.length = 0
  await wake()
  await goTo('/home')
  await goTo(`/secondary-screening/${traveller().referral.client_uuid}`)
  expect(fieldValue('Temperature')).toBe('36.8')
  expect(server.requests).toEqual([])
})

/** The answers that both officers change, by the step of the officer's form. */
const TEXTS = [
  { field: 'phone_number', label: 'Phone Number' },
  { field: 'traveler_occupation', label: 'Occupation' },
  { field: 'residence_address_text', label: 'Residential Address / Nearest Landmark' },
] as const
/**
 * "Fatigue", which the walk presses first, is in neither list and therefore not followed up.
 */
const SIGNS = [
  { code: 'cough', label: 'Cough' },
  { code: 'headache', label: 'Headache' },
  { code: 'nausea', label: 'Nausea' },
] as const

/** Another or a longer walk: `SEED=7 ORDERS=50 npx vitest run colleagues`. */
const SEED = Number(process.env.SEED ?? 1)
/**
 * Each order is one walk on a fresh desk. The time limit grows with their number: 3 orders give 30
 * + 3 × 20 = 90 seconds.
 */
const ORDERS = Number(process.env.ORDERS ?? 3)

it(
  `nothing that either has found is undone, in any order (seed ${SEED})`,
  async () => {
    // One sequence runs through all orders, so a failure in the third needs the same seed and at
    // least three orders to come back.
    const random = randomFrom(SEED)
    for (let order = 0; order < ORDERS; order += 1) {
      // Made outside the walk, because the steps taken up to a failure become the message of the
      // error.
      const steps: string[] = []
      if (order > 0) await startOver()
      await walk(random, steps).catch(error => {
        throw new Error(steps.join(', '), { cause: error })
      })
    }
  },
  30_000 + ORDERS * 20_000,
)

/** Both kinds of answers as the form shows them; undefined where there is none. */
function answersShown() {
  const presence = new Map([
    ['Yes', 1],
    ['No', 0],
  ])
  // All six keys are present even without an answer: a sign that was taken back is expected as
  // undefined, and an empty text counts as none.
  return Object.fromEntries([
    ...TEXTS.map(({ field, label }) => [field, fieldValue(label) || undefined]),
    ...SIGNS.map(({ code, label }) => {
      const answer = document.querySelector(`li > [aria-label="${label}"] > :last-child`)
      return [code, presence.get(answer?.textContent ?? '')]
    }),
  ])
}

/** An officer at the form and a colleague elsewhere, who works while the first is away. */
async function walk(random: () => number, steps: string[]) {
  // With three choices 0.7 gives 2.1 and so the last one. The check also catches an empty list.
  const pick = <Choice>(choices: readonly Choice[]) => {
    const choice = choices[Math.floor(random() * choices.length)]
    if (choice === undefined) throw new Error('Nothing to choose from')
    return choice
  }
  const uuid = traveller().referral.client_uuid
  /** What the form is to show: the last word on each answer. */
  const last = new Map<string, unknown>()

  async function answer() {
    if (random() < 0.5) {
      const { field, label } = pick(TEXTS)
      await openStep(1)
      // The number of steps makes each text new: "Own 4" cannot be mistaken for an earlier answer
      // or a colleague's.
      await type(label, `Own ${steps.length}`)
      last.set(field, `Own ${steps.length}`)
      steps.push(`own ${field}`)
      return
    }
    const { code, label } = pick(SIGNS)
    await openStep(2)
    await press(new RegExp(`^${label}( Yes| No)?$`))
    const before = last.get(code)
    // A press leads from no answer to Yes, to No and back to none. It starts from the last word of
    // either officer, so after a colleague's No the officer's press clears the sign. This holds
    // because each round ends only when the form shows all of `last`.
    last.set(code, before === undefined ? 1 : before === 1 ? 0 : undefined)
    steps.push(`own ${code}`)
  }

  async function save(n: 1 | 2) {
    await openStep(n)
    await press(n === 1 ? 'Save & continue' : 'Next')
    await atStep(n === 1 ? 'Symptoms' : 'Exposures')
    await everythingSent()
    steps.push(`saves ${n}`)
  }
  const saveAny = () => save(pick([1, 2]))

  function colleague() {
    if (random() < 0.5) {
      const { field } = pick(TEXTS)
      last.set(field, `Colleague ${steps.length}`)
      colleagueSaves({ [field]: last.get(field) })
      steps.push(`colleague ${field}`)
      return
    }
    const { code } = pick(SIGNS)
    const is_present = pick([1, 0] as const)
    const signs = held()?.symptoms ?? []
    // The other signs go along as the server holds them; the colleague changes just this one.
    const others = signs.filter(row => row.symptom_code !== code)
    // What was answered so before is no news to the officer.
    if (signs.some(row => row.symptom_code === code && row.is_present === is_present)) return
    last.set(code, is_present)
    colleagueSaves({ symptoms: [...others, { ...sign(code), is_present }] })
    steps.push(`colleague ${code}=${is_present}`)
  }

  const ways = {
    async home(work: () => void) {
      const leaving = goTo('/home')
      // The question comes up only with unsaved edits, so either the navigation ends or the button
      // appears. `Promise.race` also handles the later rejection of this wait when no question
      // comes.
      const asked = vi.waitFor(() => expect(find('Keep draft')).toBeDefined())
      await Promise.race([leaving, asked])
      if (find('Keep draft')) await press('Keep draft')
      await leaving
      work()
      await goTo(`/secondary-screening/${uuid}`)
    },
    async sleep(work: () => void) {
      await fallAsleep()
      work()
      await wake()
    },
    async offline(work: () => void) {
      setOnline(false)
      await nextTick()
      work()
      setOnline(true)
      await nextTick()
    },
    async restart(work: () => void) {
      work()
      await reload(uuid)
    },
  }

  await openStep(2)
  await press('Fatigue')
  for (let round = 0; round < 4; round += 1) {
    // Two of the three choices are answers, so about one move in three is a save.
    for (let n = 0; n < 3; n += 1) await pick([answer, answer, saveAny])()
    const way = pick(['home', 'sleep', 'offline', 'restart'] as const)
    steps.push(way)
    await ways[way](() => {
      // Between none and two changes by the colleague, all before the officer is back.
      for (let n = 0; n < 2; n += 1) pick([colleague, () => {}])()
    })
    steps.push('back')
    // Both steps are opened, since the comparison reads the texts of one and the signs of the
    // other together.
    await openStep(2)
    await openStep(1)
    await vi.waitFor(() => expect(answersShown()).toMatchObject(Object.fromEntries(last)))
  }
  await save(1)
  await save(2)
  const kept = held()
  const signs = kept?.symptoms?.map(row => [row.symptom_code, row.is_present] as const)
  const onServer = new Map<string, unknown>([...Object.entries(kept ?? {}), ...(signs ?? [])])
  // A sign that was cleared stands as undefined in `last`, so its row must be gone from the
  // server. The key is compared too, to name the answer in a failure.
  for (const [key, value] of last) expect([key, onServer.get(key)]).toEqual([key, value])
}
