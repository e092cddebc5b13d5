// @vitest-environment node
import { expect, test } from 'vitest'
import { answerFor, codes, engine, type Findings } from './testingEngine'

const CONTACT = 'contact_dead_body funeral_or_burial_exposure'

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
  ['elsewhere it is a fever', 'fever', { exposures: CONTACT, visited: 'FR' }, 'LOW', 'DISTRICT'],
  [
    'a higher risk stays',
    'fever bleeding',
    { exposures: CONTACT, visited: 'CD' },
    'CRITICAL',
    'NATIONAL',
  ],
])('%s', (_, present, findings, risk, routing) => {
  const answer = answerFor(present, findings)
  expect(answer).toMatchObject({
    ihr_risk: { risk_level: risk, routing_level: routing },
    suggested_risk_level: risk,
    suggested_routing: routing,
    ihr_notification_required: answer.ihr_risk.ihr_alert_required,
  })
})

test.each<[string, string, Findings]>([
  ['FEVER_WITH_PUSTULAR_RASH', 'fever rash_vesicular_pustular', {}],
  ['FEVER_WITH_PUSTULAR_RASH', 'rash_vesicular_pustular', { vitals: { temperature_c: 39.5 } }],
  ['FEVER_WITH_BLEEDING', 'fever petechial_or_purpuric_rash', {}],
  ['FEVER_WITH_BLEEDING', 'high_fever bleeding_gums_or_nose', { absent: 'fever' }],
])('%s makes %s %o a high risk', (rule, present, findings) => {
  expect(answerFor(present, findings).ihr_risk).toMatchObject({
    risk_level: 'HIGH',
    ihr_alert_required: true,
    triggered_rules: [rule],
  })
})

test.each<[string, string, Findings]>([
  ['HIGH', 'fever vomiting', {}],
  ['CRITICAL', 'fever jaundice', { exposures: `${CONTACT} mosquito_exposure` }],
  ['HIGH', 'fever seizures', { options: { officer_declared_suspicion: 'malaria_severe' } }],
])('fever after contact is isolated at a %s risk: %s %o', (risk, present, findings) => {
  const answer = answerFor(present, { exposures: CONTACT, visited: 'CD', ...findings })
  expect(answer.suggested_risk_level).toBe(risk)
  expect(answer.ihr_risk.triggered_rules).toContain('FEVER_AFTER_CONTACT')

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
  const ranked = engine.scoreDiseases(present, [], codes(findings.exposures))
  expect(engine.computeIHRRiskLevel(ranked).ihr_tier).toBe('TIER_1_ALWAYS_NOTIFIABLE')
  expect(answerFor(present.join(' '), findings).ihr_risk.ihr_tier).toBeNull()
})
