/*
 * Drives the analysis step of the secondary case form through its screens, with the loaded disease
 * engine behind it, and checks what is shown against what is stored. Scenarios refer a traveller,
 * open the form, enter findings with `examine` and read the verdict; some go on to a disposition
 * and file the case. Step 2 takes the temperature and symptoms, step 3 the exposures and step 5
 * the disposition. A result belongs to the findings it was made from, so the order of entering,
 * analysing and reloading is part of each test. Only the high-fever checks call the engine adapter
 * directly, without the form.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import { consoleOutput } from '@/records/logger/consoleOutput'
import { appears, find, press, shown, textOf, type } from '@/shell/testing'
import { engineSymptoms } from '../symptoms/fever'
import {
  analyse,
  answerButton,
  chosenDisposition,
  decideToIsolate,
  file,
  openForm,
  openStep,
  refer,
  reload,
  startDesk,
  stored,
  withChips,
} from '../testing'
import { analyseEvidence, analyseWithSuspicion, overrideEligibility } from './askEngine'
import { syndromeForDisease } from './diseaseNames'

/**
 * Loaded once for the whole run. The test with a failing engine replaces a method on this object,
 * which works only because `askEngine` reaches the same object through `globalThis.DISEASES`.
 */
const engine = await loadDiseaseEngine()

// `void` makes the hook return undefined: Vitest would run a function returned from `beforeEach`
// as a cleanup.
beforeEach(() => void startDesk())
// Without this the engine that is made to throw in one test would stay broken for the tests after
// it.
afterEach(() => void vi.restoreAllMocks())

/**
 * Symptoms are toggles: naming one that the case already has withdraws it. Several tests call this
 * twice with `Bleeding` for just that, so check what is recorded before adding a symptom to a
 * call.
 */
async function examine(celsius: string, ...symptoms: string[]) {
  await openStep(2)
  await type('Temperature (°C)', celsius)
  await press(...symptoms)
  await analyse()
}

/**
 * Needs the screen that `examine` ends on, since the search box is part of the analysis step.
 */
async function declare(search: string, disease: RegExp) {
  await type('Search suspected disease', search)
  await press(disease)
}

/**
 * Covers both wordings of a release, so that the negative checks fail on either.
 */
const RELEASE = /release the traveller|may be released/

/**
 * Undefined while no result is shown.
 */
const risk = () => shown('.figure--hero')[0]
/**
 * The anchor keeps out the `Remove …` buttons and the ranked entries, which begin with a number.
 * Diseases of the haemorrhagic family share one displayed name, so `option('Viral')` relies on the
 * search text to pick the right one.
 */
const option = (name: string) => new RegExp(`^${name}.* T\\d`)

describe('a high fever', () => {
  // Fever is answered "no" while high fever is "yes": the contradiction that `engineSymptoms` has
  // to settle before the engine is asked.
  const evidence = (...codes: string[]) => ({
    ...engineSymptoms([
      { symptom_code: 'fever', is_present: 0 },
      ...['high_fever', ...codes].map(symptom_code => ({ symptom_code, is_present: 1 as const })),
    ]),
    exposures: [],
    visited: [],
    vitals: { temperature_c: 39.5 },
  })

  it('reaches the engine as a fever, once', () => {
    // The arrays must match in full, so `high_fever` may not appear beside `fever`, and the "no"
    // to fever may not end up in `absent`.
    expect(evidence('stiff_neck')).toMatchObject({ present: ['fever', 'stiff_neck'], absent: [] })
    expect(analyseEvidence(evidence('stiff_neck')).overrides_fired).toContain(
      'override_meningitis_triad',
    )
  })

  it('counts for a declared disease that would be refused without it', () => {
    const eligible = (present: string[]) => (id: string) =>
      engine.engine.getOfficerOverrideEligibility?.(id, present, [])?.selectable
    const ids = engine.diseases.map(({ id }) => id)
    // Picks the diseases that the engine accepts with both codes and refuses with `fever` alone.
    // Only for these does the adapter add `high_fever` to the evidence.
    const needIt = ids
      .filter(eligible(['fever', 'high_fever']))
      .filter(id => !eligible(['fever'])(id))
    // An empty list would let the loop below pass without checking anything.
    expect(needIt.length).toBeGreaterThan(0)
    for (const id of needIt) {
      expect(overrideEligibility(id, evidence()).selectable).toBe(true)
      expect(analyseWithSuspicion(id, evidence())?.officer_override_accepted?.disease_id).toBe(id)
    }
  })

  // `examine` is no use here, because it types into the Celsius field. The comma is read as a
  // decimal point and the value is kept unconverted: 103.1 °F, which is 39.5 °C, is stored as
  // 103.1 with unit F and recorded as a high fever.
  it('is stored as it reads, and in Fahrenheit under its own label', async () => {
    await refer({ temperature_value: 98.6, temperature_unit: 'F' })
    await openForm()
    await openStep(2)
    await type('Temperature (°F)', '103,1')
    await press('Stiff Neck')
    await analyse()
    await appears('Emergency referral — do not delay')
    expect(await stored()).toMatchObject({
      presence: { fever: 0, high_fever: 1, stiff_neck: 1 },
      secondaryCase: {
        temperature_value: 103.1,
        temperature_unit: 'F',
        syndrome_classification: 'MENINGITIS_ENCEPHALITIS',
      },
    })
  })
})

describe('the country where the journey began', () => {
  // The nationality is cleared so that no result below can be owed to it instead of the journey's
  // origin.
  beforeEach(async () => {
    await refer({ traveler_nationality_country_code: null })
    await openForm()
    await press('Journey origin country', /^DR Congo/)
  })

  it('counts as visited, without a row of its own', async () => {
    await openStep(3)
    answerButton('dead body', 'Yes')?.click()
    await examine('38.6', 'Vomiting')
    expect(risk()).toBe('High')
    await appears('Isolate the traveller now')
    // The origin reaches the engine as a visited country, but must not be saved as a travel record
    // that nobody entered.
    expect((await stored()).travel).toEqual([])
  })

  // The country is an input of the analysis, so changing it on step 1 has to discard the result
  // that step 4 would otherwise still show.
  it('makes nobody ill, and asks for another analysis once it changes', async () => {
    await examine('36.8')
    await appears('Recommended: no syndrome · release the traveller')
    await openStep(1)
    await press('Journey origin country', /Angola/)
    await openStep(4)
    await appears('Analysis not yet run')
  })
})

describe('a traveller who is no case', () => {
  beforeEach(async () => {
    await refer()
    await openForm()
  })

  it('is proposed for release, and leaves without an alert', async () => {
    await examine('36.8')
    await appears('Recommended: no syndrome · release the traveller')
    await openStep(5)
    // The proposal is recorded by pressing it; the stored disposition below comes from this press.
    await press(/^Tap to record: No public-health action/)
    await file()
    expect(await stored()).toMatchObject({
      secondaryCase: { risk_level: 'LOW', final_disposition: 'RELEASED_NO_CONDITION' },
      alerts: [],
    })
  })

  // Run with and without a reload, since the first proposal must be withdrawn both from a form
  // that is still open and from one rebuilt from the store.
  it.each([false, true])(
    'loses the proposal when the case turns grave (after a reload: %s)',
    async reloads => {
      await examine('36.8')
      if (reloads) await reload()
      await examine('38.2', 'Bleeding')
      expect(risk()).toBe('Critical')
      await openStep(5)
      expect(chosenDisposition()).toBeUndefined()
    },
  )

  // 34 °C is no fever, so the absence of illness alone must not lead to a release.
  it('is not proposed for release with a temperature that is an emergency', async () => {
    await examine('34')
    expect(shown('[role=alert]').join()).toMatch(/hypotherm/i)
    await openStep(5)
    expect(textOf()).not.toMatch(RELEASE)
    expect(chosenDisposition()).toBeUndefined()
  })

  // Unlike a proposal, a choice made by the officer survives being analysed again.
  it('keeps the disposition that the officer chose, over a reload and another analysis', async () => {
    await examine('36.8')
    await decideToIsolate()
    await reload()
    await analyse()
    await openStep(5)
    expect(chosenDisposition()).toContain('Isolated')
  })

  it('is not proposed for release once the officer disagrees, whose reason is filed', async () => {
    await examine('36.8')
    await press('Officer Override — I disagree')
    await openStep(5)
    expect(chosenDisposition()).toBeUndefined()
    await analyse()
    await type(
      'Mandatory: Document clinical justification for overriding the non-case classification:',
      'A rash\non the back',
    )
    await decideToIsolate()
    await type('Officer notes', 'Seen at noon')
    await file()
    // The line break typed in the reason becomes a space, while the reason itself goes on a new
    // line after the notes.
    expect((await stored()).secondaryCase.officer_notes).toBe(
      'Seen at noon\nNon-case overridden: A rash on the back',
    )
  })

  // The verdict stays "not a case", yet the exposure alone calls for advice and a referral, so the
  // verdict by itself must not decide the release.
  it('is told of wound washing and vaccine after a bite, and referred', async () => {
    await openStep(3)
    answerButton('Bite, scratch', 'Yes')?.click()
    await examine('36.8')
    await appears('Not a case — no clinical signs')
    expect(shown('ul.bullets li').join()).toMatch(/[Ww]ash.*vaccin/)
    await openStep(5)
    await appears(/Referred to health facility for further assessment or care Now/)
    expect(textOf()).not.toMatch(RELEASE)
    expect(chosenDisposition()).toBeUndefined()
  })

  // Two cases with the same verdict: one with no temperature taken, one with a normal temperature
  // after contact with a dead body in DR Congo. Neither may show a release or have a disposition
  // chosen.
  it('is not proposed for release unexamined, nor after a funeral where Ebola is endemic', async () => {
    await analyse()
    await appears('Not a case — no clinical signs')
    expect([textOf(), chosenDisposition()]).toEqual([expect.not.stringMatching(RELEASE), undefined])
    await openStep(1)
    await press('Journey origin country', /^DR Congo/)
    await openStep(3)
    answerButton('dead body', 'Yes')?.click()
    await examine('36.8')
    await appears('Not a case — no clinical signs')
    await openStep(5)
    expect([textOf(), chosenDisposition()]).toEqual([expect.not.stringMatching(RELEASE), undefined])
  })
})

describe('diseases that the officer declares', () => {
  beforeEach(async () => {
    // Rash and cough are on the case from the start; passing them to `examine` would take them
    // off.
    await refer(withChips('skin_rash', 'cough'))
    await openForm()
  })

  it('keep their effect through another analysis, and are filed as theirs', async () => {
    await examine('38.2')
    // Read before the declaration, to prove that the later `High` comes from the officer's disease
    // and not from the findings.
    const own = risk()
    await declare('measles', option('Measles'))
    expect([own, risk()]).toEqual([expect.stringMatching(/Low|Medium/), 'High'])
    await examine('38.2', 'Headache')
    expect(risk()).toBe('High')
    await decideToIsolate()
    await file()
    expect(await stored()).toMatchObject({
      secondaryCase: { risk_level: 'HIGH', syndrome_classification: 'RASH_ILLNESS_FEVER' },
      suspected: [
        { disease_code: 'measles', source: 'OFFICER', reasoning: 'OFFICER_CLINICAL_OVERRIDE' },
      ],
      alerts: [{ routed_to_level: 'PHEOC' }],
    })
  })

  it('give way to the engine again when the last is removed', async () => {
    await examine('38.2')
    // The ranked list is compared along with the risk, so removal must restore the whole result.
    const own = [risk(), shown('ol button')]
    await declare('measles', option('Measles'))
    await press(/^Remove Measles/)
    expect([risk(), shown('ol button')]).toEqual(own)
  })

  // Three stages: refused without bleeding, accepted with it, then dropped when the second press
  // on `Bleeding` withdraws the sign.
  it('need their evidence, and are dropped with a reason when it is withdrawn', async () => {
    await examine('38.2')
    await declare('ebola', option('Viral'))
    await appears('cannot be declared without a recorded bleeding sign')
    await examine('38.2', 'Bleeding')
    await declare('ebola', option('Viral'))
    await appears('Suspected VHF — critical alert.')
    await examine('38.2', 'Bleeding')
    await appears(/Override rejected — Ebola/)
    expect(find(/^Remove Viral/)).toBeUndefined()
  })

  it('show the risk and the syndrome that are filed, and no bleeding that was not seen', async () => {
    await examine('38.2', 'Jaundice (Yellow Eyes/Skin)')
    await declare('yellow fever', option('Yellow'))
    await appears('officer override active')
    expect([risk(), shown('dl')[0]]).toEqual([
      'Critical',
      expect.stringContaining('Acute jaundice syndrome'),
    ])
    // Yellow fever was accepted on jaundice, so the text must not claim a sign that nobody
    // recorded.
    expect(textOf()).not.toContain('Bleeding evidence confirmed')
    await decideToIsolate()
    await file()
    expect((await stored()).secondaryCase).toMatchObject({
      risk_level: 'CRITICAL',
      syndrome_classification: 'ACUTE_JAUNDICE_SYNDROME',
    })
  })

  it('never lower the level that hears of the case', async () => {
    await examine('39.6', 'Vesicular / Pustular Rash', 'Rash Starting on Face')
    await declare('smallpox', option('Smallpox'))
    await appears('officer override active')
    await decideToIsolate()
    await file()
    // Matching the array also fixes its length: one alert, sent to the national level.
    expect((await stored()).alerts).toMatchObject([{ routed_to_level: 'NATIONAL' }])
  })

  it('are each dropped for themselves', async () => {
    await examine('39.6', 'Bleeding')
    await declare('measles', option('Measles'))
    await declare('ebola', option('Viral'))
    await examine('39.6', 'Bleeding')
    await appears(/Override rejected — Ebola/)
    // Withdrawing the bleeding removes Ebola only; measles still has its evidence from the rash.
    expect([find(/^Remove Viral/), find(/^Remove Measles/)]).toEqual([undefined, expect.anything()])
    expect(textOf()).not.toContain('Suspected VHF — critical alert.')
  })

  it('are three at most', async () => {
    await examine('38.2', 'Bleeding')
    // Declared one after another, so that the fourth is the one refused.
    for (const search of ['ebola', 'marburg', 'cchf', 'lassa'])
      await declare(search, option('Viral'))
    await appears('limited to three suspected diseases')
    expect(shown('[aria-label^="Remove Viral"]')).toHaveLength(3)
  })
})

it('shows the syndrome that the case is filed under', async () => {
  await refer()
  await openForm()
  await examine('36.7', 'Chills / Rigors', 'Vomiting')
  await appears('Acute foodborne illness')
  const { secondaryCase } = await stored()
  expect(secondaryCase.syndrome_classification).toBe('FOODBORNE_ILLNESS')
})

// At 36.8 °C there is no fever, but `caseSyndrome` still files a bleeding traveller as
// haemorrhagic when the rule `BLEEDING_WITHOUT_FEVER` has fired.
it('isolates and files whoever bleeds without a fever where Ebola is endemic', async () => {
  await refer()
  await openForm()
  await press('Journey origin country', /^DR Congo/)
  await examine('36.8', 'Bleeding')
  expect(risk()).toBe('High')
  await appears('Isolate the traveller now')
  await openStep(5)
  await appears(/Referred to health facility for further assessment or care Now/)
  expect(textOf()).not.toMatch(RELEASE)
  await decideToIsolate()
  await file()
  expect(await stored()).toMatchObject({
    secondaryCase: { risk_level: 'HIGH', syndrome_classification: 'ACUTE_HAEMORRHAGIC_FEVER' },
    alerts: [{ alert_code: 'BLEEDING_WITHOUT_FEVER', routed_to_level: 'DISTRICT' }],
  })
})

it('says so when the engine fails, and keeps a grave stored verdict from its substitute', async () => {
  await refer({ temperature_value: 38.7, ...withChips('bleeding') })
  await openForm()
  await analyse()
  vi.spyOn(consoleOutput, 'warn').mockImplementation(() => {})
  // Set only after the first analysis, so that the stored `CRITICAL` is a real verdict. From here
  // on `analyseEvidence` catches the error and returns its substitute.
  vi.spyOn(engine, 'getEnhancedScoreResult').mockImplementation(() => {
    throw new Error('broken')
  })
  await reload()
  await openStep(4)
  await appears('Analysis not yet run')
  // Checked before the next analysis, whose substitute shows `Medium` on the screen.
  expect((await stored()).secondaryCase.risk_level).toBe('CRITICAL')
  await analyse()
  await appears('The analysis could not be run · Use your own judgement · Analyse again')
  expect(risk()).toBe('Medium')
})

it('explains a score in numbers only, with the case definition', async () => {
  await refer({ temperature_value: 38.7, ...withChips('bleeding') })
  await openForm()
  await analyse()
  await press(/^1 Viral Haemorrhagic Fever/)
  await appears(
    /Final score: \d+\/100 \([\d.]+% probability\)\..*Matched 2 symptom\(s\) totalling \+\d+ pts.*SUSPECTED CASE/,
  )
  const cells = [...document.querySelectorAll('td:last-child')].map(cell => textOf(cell))
  // Lists the cells that are neither a number, `hallmark` nor the total, so a failure prints the
  // stray text.
  expect(cells.filter(cell => !/^([+-]?\d+|hallmark|\d+ \/ 100 pts)$/.test(cell))).toEqual([])
  const [modifiers = []] = [...document.querySelectorAll('tbody')]
    .filter(group => textOf(group).startsWith('Modifiers'))
    .map(group => [...group.querySelectorAll('td:last-child')].map(cell => Number(textOf(cell))))
  // The points under Modifiers must add up to the total in the last cell. With no such rows
  // `reduce` throws, so a missing group fails too.
  expect(`${modifiers.reduce((sum, points) => sum + points)} / 100 pts`).toBe(cells.at(-1))
})

it('knows a syndrome for every disease of the catalogue', () => {
  const ids = [...engine.diseases, ...engine.legacy_diseases].map(({ id }) => id)
  // A disease without an entry would make `caseSyndrome` fall back to the engine's own syndrome.
  // Comparing lists names the missing ids.
  expect(ids.filter(id => !syndromeForDisease(id))).toEqual([])
})
