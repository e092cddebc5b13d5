// @vitest-environment node
import { expect, test } from 'vitest'
import type { EngineOptions } from '../scorer/findings'
import type {
  CalibrationAdjustments,
  EnhancedScoreResult,
  IHRRiskAssessment,
  ScoredDiagnosis,
} from '../scorer/types'
import { answerWithFloorCases } from './floorDiagnoses'
import { applyNoMatchAndSuspicion } from './noMatchAndSuspicion'
import { codes, diagnosis, engine } from './testingEngine'

/**
 * The quiet starting point for each case, unless the case brings a risk of its own.
 */
const LOW_RISK: IHRRiskAssessment = {
  risk_level: 'LOW',
  routing_level: 'DISTRICT',
  ihr_alert_required: false,
  ihr_tier: null,
  triggered_rules: [],
  reasoning: [],
}
/**
 * A grave risk found by the layers inside, for the cases where suspicion or a verdict of no match
 * must not lower it.
 */
const NATIONAL_ALARM: IHRRiskAssessment = {
  risk_level: 'CRITICAL',
  routing_level: 'NATIONAL',
  ihr_alert_required: true,
  ihr_tier: 'TIER_1_ALWAYS_NOTIFIABLE',
  triggered_rules: ['IDSR_PHEIC_TOP3'],
  reasoning: ['Immediate national notification.'],
}

/**
 * Builds a row in which only the score and the number of supports vary. The layer reads
 * supports.total; the hallmarks carry the same number so that the parts still add up to it.
 */
function supported(disease: string, score: number, total: number): ScoredDiagnosis {
  const calibration_adjustments: CalibrationAdjustments = {
    absent_symptom_extra: 0,
    nonspecific_hemorrhage: 0,
    outbreak_plausibility: 0,
    syndrome_other: 0,
    incubation_cap_applied: false,
    incubation_cap_before: null,
    promotion_cap_applied: null,
    promotion_cap_before: null,
    supports: {
      hallmarks: total,
      specific_exposures: 0,
      syndrome_hi_spec: 0,
      override_with_exposure: 0,
      incubation_ok: 0,
      total,
    },
    notes: [],
    override_boost_scale_delta: 0,
  }
  return diagnosis(disease, score, { calibration_adjustments })
}

/**
 * The findings are written as codes with spaces between them, and inner replaces parts of the
 * answer that the layer receives.
 */
interface Case {
  row: ScoredDiagnosis
  present?: string
  exposures?: string
  suspicion?: EngineOptions['officer_declared_suspicion']
  inner?: Partial<EnhancedScoreResult>
}

/** What the layer makes of an answer that ranks one disease. */
function judge({ row, present, exposures, suspicion, inner }: Case) {
  // The floor answer supplies a complete result. Its flags are cleared so that those found later
  // come from the layer, and inner is spread last so that a case can replace any field.
  const assessed = {
    ...answerWithFloorCases(codes(present)),
    global_flags: [],
    top_diagnoses: [row],
    ihr_risk: LOW_RISK,
    ...inner,
  }
  // The function inside ignores the findings and returns the prepared answer, so the test sees the
  // work of this layer alone.
  const layer = applyNoMatchAndSuspicion(engine, () => assessed)
  const options = { officer_declared_suspicion: suspicion }
  return layer(codes(present), [], codes(exposures), [], {}, options)
}

// The first four rows stand on either side of both limits: 39 points are too few and 40 enough,
// one support is too few and two enough. A row without calibration counts as having no support.
// The last two have 18 points and no support, so only the override together with a matching
// exposure can prevent the verdict.
test.each<[string, Case, boolean]>([
  ['a weak disease with one support', { row: supported('dengue', 39, 1) }, true],
  ['a weak disease that was not calibrated', { row: diagnosis('dengue', 39) }, true],
  ['a disease with enough points', { row: supported('dengue', 40, 1) }, false],
  ['a disease with a second support', { row: supported('dengue', 39, 2) }, false],
  [
    'a red flag with an exposure to match',
    {
      row: supported('cchf', 18, 0),
      exposures: 'contact_body_fluids',
      inner: { overrides_fired: ['override_vhf_red_flag'] },
    },
    false,
  ],
  [
    'a red flag alone',
    { row: supported('cchf', 18, 0), inner: { overrides_fired: ['override_vhf_red_flag'] } },
    true,
  ],
])('%s: no current match %s', (_what, clinicalCase, isNoMatch) => {
  const answer = judge(clinicalCase)
  // The flag and the field must change together, while the calibration version is stamped on
  // either outcome.
  expect(answer.is_non_case).toBe(isNoMatch)
  expect(answer.global_flags.includes('NO_CURRENT_MATCH')).toBe(isNoMatch)
  expect(answer.calibration_version).toBe('3.2.0')
})

test('the verdict tells the score, and still sends an emergency on', () => {
  const row = supported('dengue', 18, 0)
  const calm = judge({ row })
  expect(calm.suggested_risk_level).toBe('LOW')
  expect(calm.non_case.reasons).toEqual([
    'No disease cleared its WHO specificity gate. Top candidate score 18 below fallback threshold 40.',
  ])
  // The verdict clears the top disease but leaves the ranked rows for the reader.
  expect(calm.top_diagnoses).toEqual([row])
  // Emergency triage lifts the risk to HIGH, yet the routing stays at the district and no alert is
  // required.
  const emergency = judge({ row, inner: { clinical_validation: { needs_emergency_triage: true } } })
  expect(emergency).toMatchObject({
    suggested_risk_level: 'HIGH',
    ihr_risk: { risk_level: 'HIGH', routing_level: 'DISTRICT', ihr_alert_required: false },
  })
})

/**
 * With 60 points and two supports this row stays clear of the no-match verdict, so a case using it
 * shows the effect of the suspicion alone.
 */
const strong = supported('dengue', 60, 2)

// The covid_19 case passes through both halves of the layer. Its 36 points and single support
// bring the no-match verdict, which sets the risk to LOW and empties the triggered rules. The
// graver risk from before the verdict is then restored, so CRITICAL and IDSR_PHEIC_TOP3 survive
// and the officer's rule is added behind them.
test.each<[string, Case, Partial<IHRRiskAssessment>]>([
  [
    'raises a low risk',
    { row: strong, suspicion: 'cholera' },
    { risk_level: 'HIGH', routing_level: 'PHEOC', triggered_rules: ['OFFICER_DECLARED_SUSPICION'] },
  ],
  [
    'asks for no more than the officer does',
    { row: strong, suspicion: { disease_id: 'measles', min_risk_level: 'MEDIUM' } },
    { risk_level: 'MEDIUM', routing_level: 'DISTRICT' },
  ],
  [
    'keeps a higher risk',
    { row: strong, suspicion: 'cholera', inner: { ihr_risk: NATIONAL_ALARM } },
    { risk_level: 'CRITICAL', routing_level: 'PHEOC' },
  ],
  [
    'keeps the risk that a verdict of no match played down',
    {
      row: supported('covid_19', 36, 1),
      present: 'cough',
      suspicion: 'covid_19',
      inner: { ihr_risk: NATIONAL_ALARM },
    },
    {
      risk_level: 'CRITICAL',
      ihr_tier: 'TIER_1_ALWAYS_NOTIFIABLE',
      triggered_rules: ['IDSR_PHEIC_TOP3', 'OFFICER_DECLARED_SUSPICION'],
    },
  ],
  [
    'alarms the nation for a haemorrhagic fever with bleeding, whatever level is asked for',
    {
      row: strong,
      present: 'fever bleeding',
      suspicion: { disease_id: 'ebola_virus_disease', min_risk_level: 'MEDIUM' },
    },
    {
      risk_level: 'CRITICAL',
      routing_level: 'NATIONAL',
      ihr_tier: 'TIER_1_ALWAYS_NOTIFIABLE',
    },
  ],
  [
    'does not without bleeding',
    { row: strong, present: 'fever', suspicion: 'ebola_virus_disease' },
    { risk_level: 'HIGH', routing_level: 'PHEOC', ihr_tier: null },
  ],
])("an officer's suspicion %s", (_what, clinicalCase, risk) => {
  const answer = judge(clinicalCase)
  // Holds for every row: a suspicion requires an alert even at MEDIUM, and it undoes is_non_case
  // where the verdict had set it.
  expect(answer.ihr_risk).toMatchObject({ ...risk, ihr_alert_required: true })
  // The risk and routing stand in the answer twice, and the two copies must agree.
  expect(answer).toMatchObject({
    suggested_risk_level: answer.ihr_risk.risk_level,
    suggested_routing: answer.ihr_risk.routing_level,
    ihr_notification_required: true,
    is_non_case: false,
    officer_declared_suspicion: clinicalCase.suspicion,
  })
})

test('a suspected haemorrhagic fever starts the protocol only with bleeding', () => {
  const flagsFor = (present: string) =>
    judge({ row: strong, present, suspicion: 'ebola_virus_disease' }).global_flags
  // The whole list is compared, so an extra flag or another order fails. The code bloody_diarrhea
  // is enough here without the code bleeding.
  expect(flagsFor('fever bloody_diarrhea')).toEqual([
    'OFFICER_DECLARED_SUSPICION',
    'VHF_PROTOCOL_ACTIVATED',
    'NEEDS_IMMEDIATE_ISOLATION',
    'NEEDS_IHR_NOTIFICATION',
  ])
  expect(flagsFor('fever')).toEqual([
    'OFFICER_DECLARED_SUSPICION',
    'VHF_DECLARED_BUT_BLEED_GATE_CLOSED',
  ])
})
