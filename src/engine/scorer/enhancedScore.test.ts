// @vitest-environment node
import { expect, test } from 'vitest'
import { createDiseaseCatalogue } from '../diseaseCatalogue'
import { endemicCountriesOf } from '../rules/endemicCountries'
import { ihrEscalationRules, listPheicDiseases } from '../rules/ihrEscalationRules'
import { baseScorer } from './baseScorer'
import { enhancedScorer } from './enhancedScore'
import type { EngineOptions, EngineVitals } from './findings'
import { computeIHRRiskLevel } from './ihrRisk'
import { buildOutbreakContext } from './outbreakContext'
import { applySyndromeBonus } from './syndromeBonus'

const catalogue = createDiseaseCatalogue()
/**
 * The records are copied with their endemic countries added. The scorer, the outbreak context and
 * the IHR rules below all work from these copies, so they speak of the same diseases.
 */
const diseases = catalogue.diseases.map(record => ({
  ...record,
  endemic_countries: endemicCountriesOf(record.id),
}))
const rules = ihrEscalationRules(listPheicDiseases(diseases))
const scored = { ...catalogue, diseases }

/**
 * Puts the three operations together by hand, with the syndrome bonus wrapped around the base
 * scorer.
 */
const getEnhancedScoreResult = enhancedScorer({
  scoreDiseases: applySyndromeBonus(scored, baseScorer(scored)),
  buildOutbreakContext: visited => buildOutbreakContext(diseases, visited),
  // `scoreCase` passes the signs and exposures as a fourth argument. This wrapper takes three, so
  // the rules run here with the default, empty picture.
  computeIHRRiskLevel: (result, vitals, flags) => computeIHRRiskLevel(rules, result, vitals, flags),
})

test('the outbreak context holds what is endemic in the visited countries, each disease once', () => {
  // The comparison covers the order as well, so moving a disease in the catalogue changes this
  // expectation.
  const inHomeCountry = buildOutbreakContext(diseases, ['QV'])
  expect(inHomeCountry).toEqual([
    'polio',
    'cholera',
    'marburg_virus_disease',
    'rift_valley_fever',
    'measles',
    'rubella',
    'pneumonic_plague',
    'bubonic_plague',
    'malaria_uncomplicated',
    'malaria_severe',
    'typhoid_fever',
    'rabies',
    'shigellosis_dysentery',
    'awd_non_cholera',
  ])
  // A lower-case code and an object with the same code are one country, so its diseases are not
  // listed twice.
  const inTwoForms = buildOutbreakContext(diseases, ['cd', { country_code: 'CD' }])
  expect(inTwoForms).toEqual(buildOutbreakContext(diseases, ['CD']))
  expect(inTwoForms).toContain('ebola_virus_disease')
  for (const nowhere of [undefined, [], ['', null, 7, {}]]) {
    expect(buildOutbreakContext(diseases, nowhere)).toEqual([])
  }
})

test('a traveller without symptoms or fever is answered without scoring', () => {
  // Without symptoms or a temperature this is a non-case, yet a pulse of 170 lies in a critical
  // band. The banner is therefore shown and the disposition withheld.
  const answer = getEnhancedScoreResult([], [], [], ['CD'], { pulse_rate: 170 })
  expect(answer).toMatchObject({
    is_non_case: true,
    non_case: { recommended_disposition: null },
    top_diagnoses: [],
    global_flags: ['NON_CASE_VERDICT'],
    input_summary: { symptoms_count: 0, confidence_baseline: 'non_case' },
    suggested_risk_level: 'LOW',
    suggested_routing: 'DISTRICT',
    show_emergency_banner: true,
    top_disease_id: null,
  })
  expect(answer.outbreak_context_used).toContain('ebola_virus_disease')
})

test('a fever without symptoms is scored', () => {
  const answer = getEnhancedScoreResult([], [], [], [], { temperature_c: 38.6 })
  expect(answer).toMatchObject({
    is_non_case: false,
    syndrome: { syndrome: 'NONE' },
    clinical_validation: { vital_alerts: { temperature: { level: 'ELEVATED' } } },
  })
  // The ranking still has its five rows although there is no symptom to match.
  expect(answer.top_diagnoses).toHaveLength(5)
})

test('a suspected haemorrhagic fever from an outbreak area alarms the national level', () => {
  const present = ['fever', 'bleeding']
  const answer = getEnhancedScoreResult(present, [], ['contact_body_fluids'], ['CD'])
  expect(answer).toMatchObject({
    top_disease_id: 'ebola_virus_disease',
    top_disease_confidence: 'very_high',
    syndrome: { syndrome: 'VHF' },
    ihr_risk: { ihr_tier: 'TIER_1_ALWAYS_NOTIFIABLE' },
    ihr_notification_required: true,
    suggested_risk_level: 'CRITICAL',
    suggested_routing: 'NATIONAL',
  })
  // Shows that the visited country reached the score by way of the outbreak context.
  expect(answer.top_diagnoses[0]?.score_breakdown.outbreak_bonus).toBe(18)
})

// Day 8 earns malaria 5 points and day 1 none, so the points tell which source won. The nested
// context in the vitals beats the flat figure, and the options beat both.
test.each<[EngineVitals, EngineOptions, number]>([
  [{ days_since_onset: 8 }, {}, 5],
  [{ days_since_onset: 8, clinical_context: { days_since_onset: 1 } }, {}, 0],
  [{ clinical_context: { days_since_onset: 1 } }, { clinical_context: { days_since_onset: 8 } }, 5],
])('the nearest case fact counts: vitals %o, options %o', (vitals, options, onsetPoints) => {
  const answer = getEnhancedScoreResult(
    ['fever', 'chills', 'headache'],
    [],
    [],
    [],
    vitals,
    options,
  )
  // Malaria has to be among the top rows; otherwise the value below is undefined and the test
  // fails.
  const malaria = answer.top_diagnoses.find(row => row.disease_id === 'malaria_uncomplicated')
  expect(malaria?.score_breakdown.onset_modifier).toBe(onsetPoints)
})
