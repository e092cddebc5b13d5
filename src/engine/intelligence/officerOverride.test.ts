// @vitest-environment node
import { expect, test } from 'vitest'
import { VHF_BLEEDING_EVIDENCE } from './bleedingSigns'
import { answerFor, codes, engine } from './testingEngine'

/**
 * Both are optional on the nested engine object, hence the optional calls below.
 */
const { getOfficerOverrideEligibility, buildOfficerOverrideExplanation } = engine.engine

const BLEED_GATE = 'cannot be declared without a recorded bleeding sign'

// One row for each test, in the order in which they run. A strong exposure history does not
// replace bleeding for Ebola. In the third row the rash would be a strong signal for measles, but
// the required findings are tested first. In the last, cough meets that requirement and then
// proves too light to be a strong signal.
test.each<[string, string, string, string, object]>([
  ['mpox', 'fever', '', 'Unknown disease ID: mpox.', { symptoms: [], exposures: [] }],
  [
    'ebola_virus_disease',
    'fever bloody_diarrhea',
    'contact_dead_body',
    BLEED_GATE,
    { symptoms: VHF_BLEEDING_EVIDENCE, exposures: [] },
  ],
  [
    'measles',
    'fever rash_maculopapular',
    '',
    'Measles requires at least one of: cough, coryza, conjunctivitis.',
    { symptoms: ['cough', 'coryza', 'conjunctivitis'], exposures: [] },
  ],
  [
    'measles',
    'fever cough',
    'close_contact_case',
    'Expected at least one of: high_fever, rash_maculopapular, contact_with_rash_case.',
    { symptoms: ['high_fever', 'rash_maculopapular'], exposures: ['contact_with_rash_case'] },
  ],
])('an officer cannot declare %s on %s %s', (disease, present, exposures, reason, evidence) => {
  expect(getOfficerOverrideEligibility?.(disease, codes(present), codes(exposures))).toEqual({
    selectable: false,
    reason: expect.stringContaining(reason),
    required_evidence: evidence,
  })
})

test('a declared disease is scored by its signs and explained line by line', () => {
  // Cough carries no weight for Ebola and drops out, and bleeding comes before fever because it is
  // heavier. The score is 16 + 14 + 30 = 60, within the moderate band that starts at 50.
  const present = codes('fever cough bleeding')
  expect(buildOfficerOverrideExplanation?.('ebola_virus_disease', present)).toMatchObject({
    symptom_factors: [
      { symptom: 'bleeding', weight: 16 },
      { symptom: 'fever', weight: 14 },
    ],
    exposure_factors: [],
    final_score: 60,
    confidence_band: 'moderate',
    rationale: [
      'Officer-declared suspicion: Ebola Virus Disease (EVD).',
      'Symptoms scoring for this disease (30 pts total): bleeding +16, fever +14.',
      "No recorded exposures carry weight in this disease's catalog (0 pts).",
      'Officer-override boost: +30 pts.',
      'Final score: 60/100 (band: moderate).',
    ],
  })
  expect(buildOfficerOverrideExplanation?.('mpox', present)).toBeNull()
})

/**
 * Sets the suspicion and the override together, since the override is what asks for the disease to
 * be ranked first.
 */
const declare = (disease: string, present: string) =>
  answerFor(present, {
    options: { officer_declared_suspicion: disease, officer_override: true },
  })

test('an eligible disease leads the answer, with the others below it', () => {
  const present = 'fever bleeding'
  // Shows that Ebola does not lead by itself, so its first place below comes from the declaration.
  expect(answerFor(present).top_disease_id).not.toBe('ebola_virus_disease')

  const answer = declare('ebola_virus_disease', present)
  expect(answer.officer_override_accepted?.disease_id).toBe('ebola_virus_disease')
  expect(answer.top_diagnoses[0]).toMatchObject({
    disease_id: 'ebola_virus_disease',
    final_score: 60,
    confidence_band: 'moderate',
    score_breakdown: { symptom_score: 30, exposure_score: 0, override_boost: 30 },
    _officer_forced: true,
  })
  // Strictly below: a row that tied with the declared disease would fail.
  expect(answer.top_diagnoses.slice(1).every(row => row.final_score < 60)).toBe(true)
})

test('a disease that the engine did not rank gets a row of its own', () => {
  // The 44 points are the boost of 30 and 14 for the one sign, which is just enough to count as a
  // strong signal.
  const answer = declare('perinatal_death', 'altered_consciousness')
  expect(answer.top_diagnoses[0]).toMatchObject({
    disease_id: 'perinatal_death',
    final_score: 44,
    matched_hallmarks: ['altered_consciousness'],
    alert_level: 'critical',
  })
})

test('a refused declaration leaves the ranking and still raises the alarm', () => {
  // Without bleeding the override is refused, but the same option also declares a suspicion, and
  // that still raises the risk and the routing.
  const answer = declare('ebola_virus_disease', 'fever cough')
  expect(answer.top_disease_id).toBe(answerFor('fever cough').top_disease_id)
  expect(answer).toMatchObject({
    officer_override_rejected: { disease_id: 'ebola_virus_disease' },
    suggested_risk_level: 'HIGH',
    suggested_routing: 'PHEOC',
  })
  expect(answer.global_flags).toContain('OFFICER_OVERRIDE_REJECTED_VHF_NO_BLEEDING')
  // Typhoid is refused for lack of evidence, not for lack of bleeding, and so gets the other flag.
  expect(declare('typhoid_fever', 'fever cough').global_flags).toContain(
    'OFFICER_OVERRIDE_REJECTED_INSUFFICIENT_EVIDENCE',
  )
  const unknown = declare('mpox', 'fever cough')
  // An unknown disease is neither accepted nor rejected in the answer, although the eligibility
  // function on its own refuses it with a reason.
  expect(unknown.officer_override_accepted ?? unknown.officer_override_rejected).toBeUndefined()
})
