// @vitest-environment node
import { expect, test } from 'vitest'
import { DISEASE_IDS } from '../data/diseaseIds'
import { createDiseaseCatalogue } from '../diseaseCatalogue'
import { getWHOCaseDefinition, WHO_CASE_DEFINITIONS } from './caseDefinitions'
import { ENDEMIC_COUNTRIES, endemicCountriesOf } from './endemicCountries'
import { classifyThresholdText, evaluateIDSRThresholds } from './idsrThresholds'

const catalogue = createDiseaseCatalogue()

// The three sources are tried in order: the record's own definition, the WHO table, then one built
// from the guideline fields of the record. An id that finds no record gives null, as flu does.
test('a case definition comes from WHO, else from the record; a retired disease keeps its own', () => {
  // The check is for identity: the table's own object comes back, not a copy, so callers must not
  // change it.
  expect(getWHOCaseDefinition(catalogue, 'cholera')).toBe(WHO_CASE_DEFINITIONS.cholera)
  const covid = catalogue.getDiseaseById('covid_19')
  // This shape appears only when neither the record nor the WHO table has a definition. The
  // guideline words just the suspected case, hence the two nulls.
  expect(getWHOCaseDefinition(catalogue, 'covid_19')).toEqual({
    suspected: covid?.case_definition?.suspected,
    probable: null,
    confirmed: null,
    ihr_category: 'pheic',
    source: `Brennia IDSR Annex 1A (${covid?.idsr_source_ref})`,
  })
  expect(getWHOCaseDefinition(catalogue, 'mpox')?.source).toContain('2024')
  expect(getWHOCaseDefinition(catalogue, 'flu')).toBeNull()
})

test('every definition and every endemic area belongs to a disease of the catalogue', () => {
  // Widened to plain strings, because `includes` on a list of literal ids would not accept the
  // string keys.
  const ids: readonly string[] = DISEASE_IDS
  const keys = [...Object.keys(WHO_CASE_DEFINITIONS), ...Object.keys(ENDEMIC_COUNTRIES)]
  // The compiler lets surplus keys of an imported JSON object pass, so a mistyped id shows up only
  // here. Filtering, rather than a yes or no, makes a failure print the stray ids.
  expect(keys.filter(id => !ids.includes(id))).toEqual([])
  // A list with one CD proves that a code standing twice in the data comes out once.
  expect(endemicCountriesOf('ebola_virus_disease').filter(code => code === 'CD')).toEqual(['CD'])
  expect(endemicCountriesOf('sari')).toEqual([])
})

// Near misses matter here: "suspect" is not "suspected", and "cases confirmed" has the wrong word
// order, so both fall back to narrative. For the rate, 10000 is read as 100 and 00, and 100 000 as
// 100, a space and 000.
test.each([
  ['1 suspected case', 'single_case'],
  ['1  Confirmed cases in the facility', 'single_case'],
  ['1 suspect case', 'narrative'],
  ['2 confirmed case/ District hospital/ week', 'aggregate_per_facility'],
  ['3 confirmed cases/ DH/month', 'aggregate_per_facility'],
  ['Attack rate of 10 cases per 100 000 people', 'population_attack_rate'],
  ['attack rate of 5 cases per 10000', 'population_attack_rate'],
  [
    'Number of reported cases exceeding expected number of cases of previous season (to be calculated)',
    'seasonal_baseline',
  ],
  ['≥ 2 cases confirmed per week in a health facility', 'narrative'],
  [' ', 'unknown'],
])('the threshold "%s" is %s', (text, kind) => {
  expect(classifyThresholdText(text)).toEqual({
    measurable: kind === 'single_case',
    kind,
    text: text.trim(),
  })
})

test('thresholds are known for current diseases only', () => {
  expect(evaluateIDSRThresholds(catalogue, 'cholera')?.alert.measurable).toBe(true)
  // The record is found, so the answer is not null; the kind is unknown because no epidemic
  // wording is left after trimming.
  expect(evaluateIDSRThresholds(catalogue, 'mpox')?.epidemic.kind).toBe('unknown')
  expect(evaluateIDSRThresholds(catalogue, 'flu')).toBeNull()
})
