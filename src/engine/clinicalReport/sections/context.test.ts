// @vitest-environment node
import { expect, test } from 'vitest'
import { diagnosis, engine } from '../../intelligence/testingEngine'
import { sectionOf } from '../testingReport'

/**
 * Gives several questions the same response. The response is passed on unchanged, so the tests can
 * mix 'yes' with 'NO' and show that letter case does not change how an answer is counted.
 */
const answers = (response: string, ...exposureCodes: string[]) =>
  exposureCodes.map(exposure_code => ({ exposure_code, response }))

test('names the diseases of each country and the direction of the journey', () => {
  // Only the declared country and the direction vary here; the score result stays empty, so
  // whatever the section says comes from the traveller's own declaration.
  const travel = (country_code: string, travelerDirection?: string) =>
    sectionOf(
      'travel_context',
      {},
      {
        visitedCountries: [{ country_code, travel_role: 'TRANSIT' }],
        travelerDirection,
      },
    )
  expect(travel('CD')?.paragraphs).toEqual([
    expect.stringMatching(/^The traveller declared 1 country /),
  ])
  expect(travel('CD')?.text).toMatch(
    /^ {2}Democratic Republic of Congo \(TRANSIT\) — Endemic diseases: .*Ebola Virus Disease/,
  )
  // Country codes are matched with their case: 'CD' finds the country and its diseases, while 'cd'
  // finds nothing and is printed as it was entered.
  expect(travel('cd')?.bullets).toEqual([expect.stringContaining('  cd (TRANSIT) — No diseases')])
  // The direction line comes last and starts with a line break, which sets it apart from the list
  // of countries above it.
  expect(travel('CD', 'ARRIVAL')?.bullets.at(-1)).toBe(
    '\n  IHR TRAVELLER DIRECTION CONTEXT: ARRIVAL',
  )
})

test('tells what each exposure answer speaks for', () => {
  const section = sectionOf(
    'exposure_analysis',
    {},
    {
      exposures: [
        ...answers('yes', 'ANIMAL_BITE_SCRATCH', 'SOIL_DUST_AEROSOL'),
        ...answers('NO', 'VECTOR_TICK', 'NOT_A_QUESTION', 'VECTOR_FLEA', 'RODENT_EXPOSURE'),
        ...answers('NO', 'RAW_MEAT_BLOOD', 'VECTOR_MOSQUITO'),
        ...answers('UNKNOWN', 'UNVACCINATED'),
        { exposure_code: 'HEALTHCARE_EXPOSURE' },
      ],
    },
  )
  // Two YES answers stay at 'moderate', because 'high' starts at three.
  expect(section?.severity).toBe('moderate')
  expect(section?.text).toContain('Exposures confirmed YES (2):')
  expect(section?.text).toContain('     CRITICAL: ANY animal bite')
  // The NO heading follows the soil answer directly, which proves that this answer adds no lines
  // about signals, diseases or critical messages.
  expect(section?.text).toContain(
    '  Yes: soil dust aerosol [MODERATE RISK]\nExposures confirmed NO (6):',
  )
  // Only the first five are looked at, and one of them is no question.
  expect(section?.text.match(/ {2}No: /g)).toHaveLength(4)
  // Two answers count as unknown: the explicit UNKNOWN and the healthcare exposure, which has no
  // response at all.
  expect(section?.bullets.at(-1)).toMatch(/^Unknown\/not assessed \(2\): /)
})

test('gives the reason of each escalation rule', () => {
  // The first id has an entry among the escalation rules and so prints its reasoning. The second
  // has none and falls back to the bare id.
  const triggered_rules = ['IDSR_AFP_POLIO', 'OFFICER_DECLARED_SUSPICION']
  const section = sectionOf('international_framework', {
    ihr_risk: { risk_level: 'HIGH', triggered_rules },
  })
  expect(section?.paragraphs).toHaveLength(2)
  expect(section?.bullets.slice(-2)).toEqual([
    expect.stringMatching(/^ {2}Escalation rule "IDSR_AFP_POLIO": AFP detected/),
    '  Escalation rule activated: OFFICER_DECLARED_SUSPICION',
  ])
  // Without a risk level the paragraph on risk determination is left out, and only the fixed
  // introduction remains.
  expect(sectionOf('international_framework')?.paragraphs).toHaveLength(1)
})

// The first and third rows differ only in the tier, so the Annex 2 wording must come from the tier
// and not from the risk level.
test.each([
  [{ risk_level: 'HIGH', ihr_tier: null }, 'within 48 hours.'],
  [{ risk_level: 'CRITICAL', ihr_tier: null }, 'within 24 hours.'],
  [{ risk_level: 'HIGH', ihr_tier: 'TIER_2_ANNEX2' }, 'four-question Annex 2 decision instrument'],
] as const)('tells how to notify %o', (ihr_risk, duty) => {
  const section = sectionOf('required_actions', {
    ihr_risk: { ...ihr_risk, ihr_alert_required: true },
  })
  expect(section?.text).toContain(duty)
})

test('the leading disease brings its own actions, else the risk does', () => {
  const cholera = engine.getDiseaseById('cholera')
  const section = sectionOf('required_actions', { top_diagnoses: [diagnosis('cholera', 50)] })
  expect(section?.text).toContain(`     → ${cholera?.immediate_actions?.[0]}`)
  expect(section?.text).toContain(`     → ${cholera?.recommended_tests?.[0]}`)
  // With neither a diagnosis nor a risk level the section still appears and gives a general
  // referral, so the officer is not left without an action.
  expect(sectionOf('required_actions')).toMatchObject({
    severity: 'moderate',
    text: expect.stringContaining('Refer to health facility for clinical assessment'),
  })
})

// The first row adds 25 for four symptoms, 10 for one YES and 20 for a vital sign, which makes 55.
// The second gets 5 for its single symptom; pregnancy is recorded among the vitals but is not a
// measured sign, so it adds nothing.
test.each([
  [
    ['fever', 'cough', 'chills', 'headache'],
    answers('YES', 'VECTOR_TICK'),
    { pulse_rate: 80 },
    'MODERATE (55/100)',
    'low',
  ],
  [['fever'], [], { clinical_context: { pregnant: true } }, 'WEAK (5/100)', 'high'],
] as const)('grades the data of %o', (presentSymptoms, exposures, vitals, grade, severity) => {
  const section = sectionOf('confidence_limitations', {}, { presentSymptoms, exposures, vitals })
  expect(section).toMatchObject({ severity, text: expect.stringContaining(grade) })
})

test('documents an override, but not a mere note', () => {
  const overrideNote = 'Looks ill'
  // A note alone makes the writer return null, and the section is then not found in the report.
  expect(sectionOf('officer_override', {}, { officerOverride: { overrideNote } })).toBeUndefined()
  const officerOverride = { overrideNonCase: true, overrideNote }
  const section = sectionOf('officer_override', {}, { officerOverride })
  // The four bullets are the introduction, the non-case override, the justification and the
  // closing audit line.
  expect(section?.bullets).toHaveLength(4)
  expect(section?.text).toContain('  • Officer justification: "Looks ill"')
})
