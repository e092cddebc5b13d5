// @vitest-environment node
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { EXPOSURE_CATALOG } from '../data/exposureCatalog'
import { loadDiseaseEngine } from '../loadDiseaseEngine'
import { type ExposureCatalogue, startExposureCatalogue } from './exposureCatalogue'

/**
 * The spy is set up while the module loads, before beforeAll starts the engine, so the start
 * message stays off the console and is still recorded for the first test to read.
 */
const log = vi.spyOn(console, 'info').mockImplementation(() => {})
let catalogue: ExposureCatalogue

// Loading the engine is what puts EXPOSURES on globalThis. The check stops the run with a clear
// message if that did not happen, and narrows the type so that `catalogue` needs no undefined
// check in the tests.
beforeAll(async () => {
  await loadDiseaseEngine()
  if (!globalThis.EXPOSURES) throw new Error('The engine started without its questions.')
  catalogue = globalThis.EXPOSURES
})
// Both globals are cleared so that nothing set here outlives these tests.
afterAll(() => {
  globalThis.DISEASES = undefined
  globalThis.EXPOSURES = undefined
})

/**
 * Splitting an empty text gives one empty string; the filter drops it, so '' stands for an empty
 * list.
 */
const codes = (text: string) => text.split(' ').filter(Boolean)

/** Answers written as `CODE` for a Yes and `CODE=response` for another. */
const answers = (text: string) =>
  codes(text).map(answer => {
    // The default applies only when there is no equals sign. `VECTOR_MOSQUITO=` splits into the
    // code and an empty string, so its response stays empty and does not become a Yes.
    const [exposure_code = '', response = 'YES'] = answer.split('=')
    return { exposure_code, response }
  })

test('starts with the engine and says so, also when the engine is missing', () => {
  expect(log.mock.calls.flat().at(-1)).toBe(
    '[RIZ-UDE Exposure Catalog] Loaded v2.1.1 — 19 exposures with engine code mapping. Call EXPOSURES.mapToEngineCodes(records) before scoreDiseases().',
  )
  // The engine is taken away for a single call and then put back. The call publishes the same
  // catalogue object again, so `catalogue` stays valid for the tests that follow.
  const warning = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const engine = globalThis.DISEASES
  globalThis.DISEASES = undefined
  startExposureCatalogue()
  globalThis.DISEASES = engine
  expect(warning.mock.calls.flat()).toEqual([
    '[RIZ-UDE Exposure Catalog] WARNING: Ridurodu_zavorazirazu not loaded. Load order: Diseases → Ridurodu_zavorazirazu → exposures',
  ])
  expect(catalogue.getByCode('VECTOR_TICK')?.lookback_days).toBe(14)
})

test.each([
  ['VECTOR_TICK', 'tick_bite flea_or_rodent_exposure'],
  [
    'GEOGRAPHIC_OUTBREAK_EXPOSURE CONTACT_BODY_FLUIDS=yes',
    'travel_from_outbreak_area residence_in_outbreak_area contact_body_fluids close_contact_case funeral_or_burial_exposure healthcare_exposure',
  ],
  [
    'CONTACT_PERSON_INFECTIOUS CONTACT_RASH_CASE',
    'close_contact_case contact_body_fluids affected_healthcare_facility_exposure contact_with_rash_case sexual_contact',
  ],
  ['TRAVEL_OUTBREAK_AREA', 'travel_from_outbreak_area residence_in_outbreak_area'],
  ['DATE_PALM_SAP vector_tick constructor', ''],
  ['VECTOR_TICK=NO VECTOR_FLEA=UNKNOWN VECTOR_MOSQUITO=', ''],
])('answers %s tell the engine: %s', (given, told) => {
  // The comparison is also one of order: codes appear in the order in which the answers first
  // bring them up, each once. The lower-case `yes` in the second row counts as a Yes, while a code
  // in lower case finds nothing.
  expect(catalogue.mapToEngineCodes(answers(given))).toEqual(codes(told))
})

test('a code finds its question, a retired code the one that took its place', () => {
  // The lookup works when detached from the catalogue, because it reads module constants and not
  // `this`.
  const find = catalogue.getByCode
  expect(find('CAMEL_EXPOSURE')).toBe(find('ANIMAL_LIVESTOCK_DOMESTIC'))
  // `toString` is a name that plain objects inherit, so it would lead astray a lookup of retired
  // codes that did not ask for own keys.
  for (const code of ['DATE_PALM_SAP', 'vector_tick', 'toString', '', null, undefined]) {
    expect(find(code)).toBeNull()
  }
  // A retired code may have an empty target, meaning that no question replaced it; any other
  // target has to lead to a question.
  expect(Object.values(catalogue.LEGACY_CODE_SHIMS).filter(code => code && !find(code))).toEqual([])
})

test('the gravest signals come first, the rest as answered, repeats included', () => {
  // Five answers give four signals. CONTACT_DEAD_BODY was answered third but is VERY_HIGH and
  // moves to the front, VECTOR_MOSQUITO ranks below HIGH and drops out, and SEXUAL_CONTACT comes
  // back as the question that replaced it.
  const signals = catalogue.getHighRiskSignals(
    answers('RAW_MEAT_BLOOD SEXUAL_CONTACT CONTACT_DEAD_BODY VECTOR_MOSQUITO RAW_MEAT_BLOOD'),
  )
  expect(signals.map(record => record.code)).toEqual([
    'CONTACT_DEAD_BODY',
    'RAW_MEAT_BLOOD',
    'CONTACT_PERSON_INFECTIOUS',
    'RAW_MEAT_BLOOD',
  ])
})

test('a summary counts the answers and names what needs attention', () => {
  // Expected texts are read from the record itself, so its wording can change without breaking
  // this test.
  const bite = catalogue.getByCode('ANIMAL_BITE_SCRATCH')
  expect(
    catalogue.buildExposureSummary(answers('ANIMAL_BITE_SCRATCH UNSAFE_FOOD_WATER=NO')),
  ).toEqual({
    yes_count: 1,
    no_count: 1,
    unknown_count: 0,
    high_risk_exposures: [bite?.label],
    engine_codes_activated: bite?.engine_codes,
    critical_flags: [bite?.critical_message],
    clinical_narrative: `1 exposure(s) confirmed (YES). HIGH RISK: ${bite?.label}. CRITICAL FLAGS: ${bite?.critical_message}`,
  })
  const narrativeOf = (given: string) =>
    catalogue.buildExposureSummary(answers(given)).clinical_narrative
  expect(narrativeOf('VECTOR_MOSQUITO')).toBe('1 exposure(s) confirmed (YES).')
  // An empty list means that questions were put and none confirmed; a missing list, as below,
  // means that nothing was recorded. The two sentences must stay distinct.
  expect(narrativeOf('')).toBe('No exposures confirmed by officer assessment.')
  expect(catalogue.buildExposureSummary(undefined).clinical_narrative).toBe(
    'No exposures recorded.',
  )
})

test('damaged answers are passed over', () => {
  // JSON.parse returns `any`, which lets entries of the wrong shape past the type checker, as
  // stored data would.
  const stored = JSON.parse(
    '[null, 7, "YES", [], {"response": "YES"}, {"exposure_code": 5, "response": "YES"}, {"exposure_code": "VECTOR_TICK"}, {"exposure_code": "VECTOR_FLEA", "response": "YES"}]',
  )
  expect(catalogue.mapToEngineCodes(stored)).toEqual(['flea_or_rodent_exposure', 'rodent_exposure'])
  expect(catalogue.getHighRiskSignals(stored)).toEqual([])
  // The count looks at responses alone, so the answer without a code and the one with code 5 count
  // beside VECTOR_FLEA, although only VECTOR_FLEA finds a question.
  expect(catalogue.buildExposureSummary(stored).yes_count).toBe(3)
  expect(catalogue.mapToEngineCodes(JSON.parse('{"exposure_code": "VECTOR_TICK"}'))).toEqual([])
})

test('the questionnaire keeps its order, groups and number of questions', () => {
  const records = catalogue.getAll()
  expect(records).toBe(catalogue.exposures)
  expect(Object.keys(catalogue.getCategoryGroups())).toEqual([
    'travel_geographic',
    'person_contact',
    'healthcare',
    'animal_zoonotic',
    'food_water',
    'vector',
    'occupational',
    'community',
    'vaccination_status',
  ])
  // This holds only while the questions of a group stand next to each other in the list. A
  // question added away from its group would change the flattened order.
  expect(Object.values(catalogue.getCategoryGroups()).flat()).toEqual(records)
  expect(records.map(record => record.screening_questions.length)).toEqual([
    4, 7, 3, 4, 4, 4, 3, 6, 4, 5, 4, 3, 3, 3, 4, 3, 3, 7, 3,
  ])
  expect(records.filter(record => record.who_info_modal)).toHaveLength(9)
  expect(records.filter(record => record.critical_flag && record.critical_message)).toHaveLength(2)
  expect(catalogue.getByCode('UNVACCINATED')?.description).toContain('not vaccinated')
})

test('every Yes reaches a code that the engine weighs', () => {
  const weighed = new Set<string>(EXPOSURE_CATALOG.map(row => row.id))
  // One weighed code is enough for a question to pass, since some activated codes belong to the
  // questionnaire alone and need not appear in the engine's catalogue.
  const deaf = catalogue
    .getAll()
    .filter(({ engine_codes }) => !engine_codes.some(id => weighed.has(id)))
  expect(deaf).toEqual([])
})
