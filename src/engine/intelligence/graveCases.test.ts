// @vitest-environment node
import { expect, test } from 'vitest'
import { allBut, answerFor, codes, engine, type Findings, FORM_SIGNS } from './testingEngine'

/**
 * Two exposure codes in one string, parted by a space, so that cases below can append a further
 * code.
 */
const CONTACT = 'contact_dead_body funeral_or_burial_exposure'

// Neighbouring rows differ by few facts, so that a failure points at the condition that moved. A
// cold is LOW, for instance, and becomes HIGH once the temperature is 34. In the two UG rows the
// same outbreak travel reaches PHEOC after a funeral but stays LOW after contact_body_fluids.
test.each<[string, string, Findings, string, string]>([
  ['a seizure needs care at once', 'seizures', {}, 'HIGH', 'DISTRICT'],
  [
    'so does a traveller with a cold who is too cold',
    'coryza',
    { vitals: { temperature_c: 34 } },
    'HIGH',
    'DISTRICT',
  ],
  ['a cold alone does not', 'coryza', {}, 'LOW', 'DISTRICT'],
  [
    'a fever after a funeral in an Ebola country may be an early Ebola',
    'fever',
    { exposures: CONTACT, visited: 'CD' },
    'HIGH',
    'PHEOC',
  ],
  [
    'so may a bleeding without a fever',
    'bleeding vomiting',
    { exposures: CONTACT, visited: 'CD', vitals: { temperature_c: 36.8 } },
    'HIGH',
    'PHEOC',
  ],
  [
    'an outbreak that the traveller tells of counts like such a country',
    'fever',
    { exposures: `${CONTACT} travel_from_outbreak_area`, visited: 'UG' },
    'HIGH',
    'PHEOC',
  ],
  [
    'but not after another contact',
    'fever',
    { exposures: 'contact_body_fluids travel_from_outbreak_area', visited: 'UG' },
    'LOW',
    'DISTRICT',
  ],
  [
    'a higher risk stays',
    'fever bleeding',
    { exposures: CONTACT, visited: 'CD' },
    'CRITICAL',
    'NATIONAL',
  ],
])('%s', (_, present, findings, risk, routing) => {
  const answer = answerFor(present, findings)
  // Risk and routing stand in the answer twice, and both places must agree. The last field is
  // compared with the answer's own alert, which checks consistency and not a fixed value.
  expect(answer).toMatchObject({
    ihr_risk: { risk_level: risk, routing_level: routing },
    suggested_risk_level: risk,
    suggested_routing: routing,
    ihr_notification_required: answer.ihr_risk.ihr_alert_required,
  })
})

// The two bleeding rules ask isFebrile in opposite ways, so one traveller cannot trigger both. The
// rows mark the border: bleeding at 37.5 counts as febrile, at 37.4 it does not.
test.each<[string, string, Findings]>([
  ['FEVER_WITH_PUSTULAR_RASH', 'fever rash_vesicular_pustular', {}],
  ['FEVER_WITH_PUSTULAR_RASH', 'rash_vesicular_pustular', { vitals: { temperature_c: 39.5 } }],
  ['FEVER_WITH_BLEEDING', 'fever petechial_or_purpuric_rash', {}],
  ['FEVER_WITH_BLEEDING', 'high_fever bleeding_gums_or_nose', { absent: 'fever' }],
  ['FEVER_WITH_BLEEDING', 'bleeding', { vitals: { temperature_c: 37.5 } }],
  ['BLEEDING_WITHOUT_FEVER', 'bleeding', { visited: 'CD', vitals: { temperature_c: 36.8 } }],
  ['BLEEDING_WITHOUT_FEVER', 'petechial_or_purpuric_rash jaundice', {}],
  ['BLEEDING_WITHOUT_FEVER', 'bleeding severe_dehydration', { vitals: { temperature_c: 37.4 } }],
  ['BLEEDING_WITHOUT_FEVER', 'bleeding', { exposures: 'travel_from_outbreak_area' }],
])('%s makes %s %o a high risk', (rule, present, findings) => {
  // Arrays must match in full length here, so the named rule has to be the sole one triggered.
  expect(answerFor(present, findings).ihr_risk).toMatchObject({
    risk_level: 'HIGH',
    ihr_alert_required: true,
    triggered_rules: [rule],
  })
})

/**
 * Serves both as the present signs and as the first argument of allBut, which keeps the two in
 * step.
 */
const DEHYDRATED = 'diarrhea severe_dehydration dark_urine'

// biome-ignore format: a traveller a line
test.each<[string, Findings, string]>([
  ['fever vomiting', { exposures: CONTACT, visited: 'UG' }, 'Ill after contact with body fluids or the dead'],
  ['fever', { exposures: CONTACT, visited: 'FR' }, 'Ill after contact with body fluids or the dead'],
  ['bleeding', { exposures: CONTACT }, 'Ill after contact with body fluids or the dead'],
  ['headache', { exposures: CONTACT, visited: 'CD' }, 'Ill after contact with body fluids or the dead'],
  ['headache', { exposures: CONTACT, visited: 'FR' }, ''],
  ['fever rash_maculopapular', { absent: 'cough coryza conjunctivitis' }, 'Fever with a maculopapular rash'],
  ['rash_maculopapular', {}, ''],
  ['rash_vesicular_pustular', {}, 'Vesicular or pustular rash'],
  ['bleeding', { visited: 'FR' }, 'Unexplained bleeding'],
  [DEHYDRATED, { absent: allBut(DEHYDRATED, FORM_SIGNS) }, 'Diarrhoea with severe dehydration'],
])('a suspect by definition is no low risk, and the reason is told: %s %o: %s', (present, findings, reason) => {
  // An empty reason marks a traveller who should stay LOW. The headache rows show why place
  // matters: after the same contact, CD gives MEDIUM and FR gives LOW, while a fever is MEDIUM
  // even from FR.
  const { ihr_risk, suggested_risk_level } = answerFor(present, findings)
  expect([ihr_risk.risk_level, suggested_risk_level]).toEqual(
    reason ? ['MEDIUM', 'MEDIUM'] : ['LOW', 'LOW'],
  )
  // Every string contains the empty one, so for the LOW rows this line proves nothing and the risk
  // levels above carry the test.
  expect(ihr_risk.reasoning.join()).toContain(reason)
})

test.each<[string, string, Findings]>([
  ['HIGH', 'fever vomiting', {}],
  ['CRITICAL', 'fever jaundice', { exposures: `${CONTACT} mosquito_exposure` }],
  ['HIGH', 'fever seizures', { options: { officer_declared_suspicion: 'malaria_severe' } }],
])('fever after contact is isolated at a %s risk: %s %o', (risk, present, findings) => {
  // The row's findings are spread last and replace the exposures as a whole, which is why the
  // jaundice row has to repeat CONTACT.
  const answer = answerFor(present, { exposures: CONTACT, visited: 'CD', ...findings })
  expect(answer.suggested_risk_level).toBe(risk)
  // Other rules may fire beside this one at the higher risks, so the list is searched and not
  // compared whole.
  expect(answer.ihr_risk.triggered_rules).toContain('FEVER_AFTER_CONTACT')

  // A higher risk from another rule must not push the isolation advice out of the report, neither
  // from the printed text nor from the head of the action list.
  const { printable_text } = engine.generateClinicalReport(answer)
  expect(printable_text).toContain('isolate until examined')
  expect(printable_text).toContain('IMMEDIATE — FULL PPE AND ISOLATION')
  const actions = engine
    .buildClinicalReport(answer)
    .sections.find(({ id }) => id === 'recommended_actions')
  expect(actions?.bullets?.[0]).toContain('IMMEDIATE ISOLATION')
})

test('a haemorrhagic fever that the bleeding gate hides raises no alert', () => {
  const findings = { exposures: 'healthcare_exposure close_contact_case' }
  const present = ['fever', 'bloody_diarrhea', 'vomiting']
  // Shows first that the bare ranking does reach tier 1. Without this step, the missing tier in
  // the full answer could simply mean that no such disease had scored.
  const ranked = engine.scoreDiseases(present, [], codes(findings.exposures))
  expect(engine.computeIHRRiskLevel(ranked).ihr_tier).toBe('TIER_1_ALWAYS_NOTIFIABLE')
  expect(answerFor(present.join(' '), findings).ihr_risk.ihr_tier).toBeNull()
})
