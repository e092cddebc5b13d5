/*
 * Guards the disease data, which is cast from JSON and so reaches the program without a compiler
 * check of its codes. One catalogue is built when the module loads, and the tests only read it.
 * They compare ids and order with `DISEASE_IDS`, pin the distribution of traits by counting, look
 * for faults inside single records and try the lookup by id. Checks of gates and weights run on
 * the narrower list of scored diseases, while tiers, severity and syndromes are checked across the
 * whole catalogue.
 */
import { expect, test } from 'vitest'
import { DISEASE_IDS } from './data/diseaseIds'
import { EXPOSURE_CATALOG } from './data/exposureCatalog'
import { SYMPTOM_CATALOG } from './data/symptomCatalog'
import { ENGINE_TO_WHO_SYNDROME } from './data/whoSyndromes'
import { createDiseaseCatalogue } from './diseaseCatalogue'
import type { DiseaseRecord, ScoredDiseaseRecord } from './diseaseRecord'

const catalogue = createDiseaseCatalogue()
const records = catalogue.diseases
/**
 * The comparison also narrows the type to records that have gates and weights, which `faultsOf`
 * requires. The counts pinned below add up to 53 such records out of 56.
 */
const diseases = records.filter(record => record.category === 'disease')

/**
 * Only values that occur become keys, so `toEqual` notices a new value as well as a shifted count.
 * Numbers turn into string keys: three rows of severity 5, 5 and 4 give `{ 5: 2, 4: 1 }`.
 */
const countBy = <Row>(rows: readonly Row[], trait: (row: Row) => string | number) =>
  rows.reduce<Record<string, number>>((counts, row) => {
    const key = trait(row)
    counts[key] = (counts[key] ?? 0) + 1
    return counts
  }, {})

/**
 * Keeps the order of the rows, so the expected id lists in these tests must follow the catalogue's
 * order.
 */
const idsWhere = <Row extends DiseaseRecord>(rows: readonly Row[], holds: (row: Row) => unknown) =>
  rows.filter(holds).map(row => row.id)

const isEmpty = (table: object) => Object.keys(table).length === 0

test('lists every disease once, in the order that breaks ties', () => {
  // Equality of arrays covers length, order and duplicates together. The order matters because it
  // is the last tie-break between equal scores.
  expect(records.map(record => record.id)).toEqual(DISEASE_IDS)
  expect(new Set(records.map(record => record.name)).size).toBe(56)
  expect(catalogue.metadata.disease_count).toBe(56)
})

test('keeps the shares of tiers, categories, levels and bonuses', () => {
  // The shares add up to 56, so a new record must raise one of them. `tier_2_ihr_equivalent` is
  // absent because no record carries it.
  expect(countBy(records, row => row.priority_tier)).toEqual({
    tier_1_ihr_critical: 5,
    tier_2_ihr_annex2: 19,
    tier_3_who_notifiable: 28,
    tier_4_syndromic: 4,
  })
  expect(countBy(records, row => row.idsr_category)).toEqual({
    other_major_public_health: 22,
    epidemic_prone: 14,
    pheic: 12,
    eradication_elimination: 8,
  })
  expect(countBy(diseases, row => row.who_category)).toEqual({
    IHR_ANNEX2_EPIDEMIC_PRONE: 17,
    IDSR_OTHER_MAJOR: 14,
    IDSR_ERADICATION: 6,
    WHO_AFRO_IDSR_PRIORITY: 5,
    IHR_TIER1_ALWAYS_NOTIFIABLE: 4,
    WHO_AFRO_PRIORITY_ZOONOTIC: 2,
    IDSR_EPIDEMIC_PRONE: 2,
    WHO_AFRO_PRIORITY_ZOONOTIC_BIOTERRORISM: 1,
    WHO_AFRO_IDSR_SYNDROMIC: 1,
    WHO_GLOBAL_INFLUENZA_PROGRAMME: 1,
  })
  expect(countBy(records, row => row.alert_level_if_top_ranked)).toEqual({
    high: 20,
    critical: 19,
    medium: 17,
  })
  expect(countBy(records, row => row.severity)).toEqual({ 5: 20, 4: 9, 3: 11, 2: 14, 1: 2 })
  expect(countBy(diseases, row => row.outbreak_bonus)).toEqual({
    20: 2,
    18: 7,
    16: 5,
    14: 7,
    12: 4,
    10: 8,
    8: 2,
    6: 2,
    4: 5,
    2: 8,
    0: 3,
  })
})

test('gates, modifiers and syndromes stand in the records that the engine expects', () => {
  // Lists the diseases whose field is missing. An empty array would be truthy and would not appear
  // here.
  const withoutSoftGate = idsWhere(diseases, row => !row.gates.soft_require_any)
  expect(withoutSoftGate).toEqual([
    'meningococcal_meningitis',
    'measles',
    'rubella',
    'pneumonic_plague',
    'bubonic_plague',
    'dengue',
    'covid_19',
    'anthrax_cutaneous',
    'awd_non_cholera',
    'chikungunya',
  ])
  // `String` joins an array with commas, so the order of the required symptoms is part of the key.
  // The key `undefined` counts the 42 diseases that have no such list.
  expect(countBy(diseases, row => String(row.gates.required_all))).toEqual({
    undefined: 42,
    fever: 9,
    'fever,rash_maculopapular': 1,
    rash_maculopapular: 1,
  })
  expect(idsWhere(diseases, row => row.gates.hard_fail_if_absent.length > 0)).toEqual([
    'polio',
    'cholera',
    'shigellosis_dysentery',
  ])
  expect(diseases.filter(row => !isEmpty(row.absent_hallmark_penalties))).toHaveLength(9)
  expect(diseases.filter(row => !isEmpty(row.onset_modifiers))).toHaveLength(30)
  expect(diseases.filter(row => !isEmpty(row.vaccination_modifiers))).toHaveLength(7)
  // `incubation_period_days` and `incubation_days` are separate fields: the first is counted over
  // the whole catalogue, the second only over scored diseases.
  expect(records.filter(row => !row.incubation_period_days)).toHaveLength(9)
  expect(idsWhere(diseases, row => !row.incubation_days)).toEqual([
    'maternal_death',
    'perinatal_death',
    'under_five_death',
  ])
  expect(idsWhere(records, row => row.syndromes.includes('vhf'))).toEqual([
    'ebola_virus_disease',
    'marburg_virus_disease',
    'lassa_fever',
    'cchf',
  ])
  // Matches ids such as `neuropathy` and `encephalitic`. `acute_flaccid_paralysis` and
  // `meningitis` contain neither fragment, so they do not count by themselves.
  const isNeurological = (syndrome: string) => /neuro|encephal/.test(syndrome)
  expect(records.filter(row => row.syndromes.some(isNeurological))).toHaveLength(7)
})

/**
 * Typed as plain strings, because `has` must accept whatever code the JSON holds.
 */
const SYMPTOMS = new Set<string>(SYMPTOM_CATALOG.map(row => row.id))
const EXPOSURES = new Set<string>(EXPOSURE_CATALOG.map(row => row.id))
// The questionnaire's own code for livestock, and a sign that no screen offers yet.
EXPOSURES.add('livestock_raw_dairy_abattoir')
const UNLISTED_SYMPTOM = 'constipation'

/**
 * Both limits are allowed, and a fraction counts as outside: for 2 to 45, the value 45 passes
 * while 45.5 and 46 do not. An empty list has nothing outside.
 */
const outside = (values: readonly number[], least: number, most: number) =>
  values.some(value => !Number.isInteger(value) || value < least || value > most)

/** What is wrong with a record, in words; codes are checked here because JSON has no types. */
function faultsOf(row: ScoredDiseaseRecord): string[] {
  const { gates, hallmarks, symptom_weights: weights, incubation_days: incubation } = row
  const contradictions = Object.keys(row.negative_weights)
  const symptoms = [
    ...(gates.required_all ?? []),
    ...gates.required_any,
    ...gates.hard_fail_if_absent,
    ...Object.keys(weights),
    ...contradictions,
  ]
  // The key `days_since_onset_0_to_3` becomes [0, 3]. An open window such as
  // `days_since_onset_7_or_more` becomes [7, NaN], and since 7 > NaN is false it passes the order
  // check below. A key of another form gives undefined, which counts as a fault.
  const onsetBounds = Object.keys(row.onset_modifiers).map(key =>
    /^days_since_onset_(\d+)_(?:to_(\d+)|or_more)$/.exec(key)?.slice(1).map(Number),
  )
  // Maps the name of each fault to whether it applies. A hallmark with weight 0 counts as having
  // none, and an incubation with equal ends is accepted.
  const faults: Record<string, boolean> = {
    'unknown symptom': symptoms.some(id => !SYMPTOMS.has(id) && id !== UNLISTED_SYMPTOM),
    'unknown exposure': Object.keys(row.exposure_weights).some(id => !EXPOSURES.has(id)),
    'hallmark without weight': hallmarks.some(id => !weights[id]),
    'penalty for what is no hallmark': Object.keys(row.absent_hallmark_penalties).some(
      id => !hallmarks.includes(id),
    ),
    'sign for and against': contradictions.some(id => id in weights),
    'symptom weight': outside(Object.values(weights), 2, 45),
    'exposure weight': outside(Object.values(row.exposure_weights), 4, 32),
    'contradiction weight': outside(Object.values(row.negative_weights), -16, -2),
    'length of a list': outside(
      [gates.required_any.length, row.recommended_tests.length, row.immediate_actions.length],
      1,
      5,
    ),
    'number of distinguishers': outside([row.key_distinguishers.length], 2, 6),
    incubation: incubation !== null && incubation.min > incubation.max,
    'onset window': onsetBounds.some(bounds => !bounds || (bounds[0] ?? 0) > (bounds[1] ?? 0)),
  }
  return Object.keys(faults).filter(fault => faults[fault])
}

test('every record is sound in itself', () => {
  // Pairs each faulty id with its faults, so a failure shows which record to mend and why.
  expect(
    diseases.map(row => [row.id, faultsOf(row)]).filter(([, faults]) => faults?.length),
  ).toEqual([])
  for (const row of records) {
    expect(row.syndromes.filter(id => !(id in ENGINE_TO_WHO_SYNDROME))).toEqual([])
    const period = row.incubation_period_days
    // Null is allowed for records without an incubation period.
    expect(period === null || period.min <= period.max).toBe(true)
  }
})

test('finds a record by its exact id, retired diseases included unless they are refused', () => {
  // Taken off the object on purpose of the call style: the lookup uses the catalogue variable and
  // not `this`, so it works detached.
  const find = catalogue.getDiseaseById
  // `toBe` demands the same object, not an equal one, and the index pins cholera to fifth place.
  expect(find('cholera')).toBe(records[4])
  expect(find('cholera', { includeLegacy: false })).toBe(records[4])
  expect(find('mpox')?.name).toBe('Mpox (Monkeypox) (legacy — historical records only)')
  // Only the value false itself refuses retired diseases. The falsy 0 does not.
  expect(find('mpox', { includeLegacy: 0 })).toBe(catalogue.legacy_diseases[0])
  expect(find('mpox', { includeLegacy: false })).toBeNull()
  // `constructor` would be found by a careless lookup on a plain object, and `Cholera` by one that
  // ignores case.
  for (const unknown of ['Cholera', 'constructor', '', undefined]) expect(find(unknown)).toBeNull()
  // An id in both lists would make the retired record unreachable, since the lookup tries the
  // current diseases first.
  expect(catalogue.legacy_diseases.filter(row => DISEASE_IDS.some(id => id === row.id))).toEqual([])
})
