// @vitest-environment node
import { describe, expect, test } from 'vitest'
import { createDiseaseCatalogue } from '../diseaseCatalogue'
import { ihrEscalationRules, listPheicDiseases } from '../rules/ihrEscalationRules'
import { baseScorer } from './baseScorer'
import { validateClinicalData } from './clinicalValidation'
import type { EngineVitals } from './findings'
import { computeIHRRiskLevel } from './ihrRisk'
import { getNonCaseVerdict } from './nonCaseVerdict'
import type { DiseaseScoreResult, GlobalFlag } from './types'

/**
 * Split at the spaces into the list of signs to rule out. Ruling out all of them gives a non-case
 * one more reason.
 */
const KEY_SYMPTOMS =
  'fever high_fever cough rash_maculopapular diarrhea watery_diarrhea bleeding stiff_neck altered_consciousness'

describe('a traveller without symptoms', () => {
  const NO_SYMPTOMS = 'No symptoms confirmed present by clinical examination.'
  // Expected for an empty string and for 0 as well: neither counts as a reading.
  const NOT_TAKEN = 'No temperature recorded — no fever detected by officer assessment.'

  // At 34 °C the traveller is still a non-case, but no reason speaks of the temperature, as it is
  // neither normal nor missing. The fever of 38.24 is told rounded to one decimal, as 38.2.
  test.each<[unknown, boolean, string[]]>([
    [36.8, true, [NO_SYMPTOMS, 'Temperature 36.8°C — within normal range.']],
    [undefined, true, [NO_SYMPTOMS, NOT_TAKEN]],
    [null, true, [NO_SYMPTOMS, NOT_TAKEN]],
    ['', true, [NO_SYMPTOMS, NOT_TAKEN]],
    [0, true, [NO_SYMPTOMS, NOT_TAKEN]],
    [34, true, [NO_SYMPTOMS]],
    [
      38.24,
      false,
      ['Fever detected (38.2°C) despite no other symptoms — cannot classify as non-case.'],
    ],
  ])('at %s °C: non-case %s', (temperature, isNonCase, reasons) => {
    // The cast lets the rows hand over values that the type forbids, such as an empty string.
    const vitals = { temperature_c: temperature as number }
    expect(getNonCaseVerdict([], [], vitals)).toMatchObject({
      isNonCase,
      reasons,
      recommended_disposition: isNonCase ? 'RELEASED' : null,
    })
    // Ruling out every key symptom adds a reason, but does not outweigh a fever.
    const ruledOut = getNonCaseVerdict([], KEY_SYMPTOMS.split(' '), vitals)
    expect(ruledOut.isNonCase).toBe(isNonCase)
    // At 36.8 °C the two reasons become three, while with a fever the single reason stays alone.
    expect(ruledOut.reasons).toHaveLength(reasons.length + (isNonCase ? 1 : 0))
  })

  test('differs from one with a single symptom, who is always a case', () => {
    // Coryza is not one of the key symptoms, and all of those are ruled out here. One present sign
    // is still enough to make a case, and the verdict then carries no reasons.
    expect(getNonCaseVerdict(['coryza'], KEY_SYMPTOMS.split(' '))).toMatchObject({
      isNonCase: false,
      reasons: [],
      override_warning: null,
    })
  })
})

describe('vital signs', () => {
  // Many rows sit on the edge of a band: 35.99 warns and 36 does not, a pulse of 100 is fine and
  // 101 is mild, 29 breaths are high and 30 critical. Only the critical rows expect emergency
  // triage. The last row holds figures that were not taken, which raise nothing.
  test.each<[EngineVitals, string | undefined, boolean]>([
    [{ temperature_c: 34.9 }, 'CRITICAL', true],
    [{ temperature_c: 35.99 }, 'WARNING', false],
    [{ temperature_c: 36 }, undefined, false],
    [{ temperature_c: 37.5 }, 'MILD', false],
    [{ temperature_c: 38.5 }, 'ELEVATED', false],
    [{ temperature_c: 39.5 }, 'HIGH', false],
    [{ temperature_c: 40.5 }, 'CRITICAL', true],
    [{ pulse_rate: 34 }, 'CRITICAL', true],
    [{ pulse_rate: 100 }, undefined, false],
    [{ pulse_rate: 101 }, 'MILD', false],
    [{ pulse_rate: 161 }, 'CRITICAL', true],
    [{ respiratory_rate: 29 }, 'HIGH', false],
    [{ respiratory_rate: 30 }, 'CRITICAL', true],
    [{ oxygen_saturation: 89 }, 'CRITICAL', true],
    [{ oxygen_saturation: 96 }, undefined, false],
    [{ bp_systolic: 69 }, 'CRITICAL', true],
    [{ bp_systolic: 181 }, 'HIGH', false],
    [{ bp_systolic: null, pulse_rate: undefined }, undefined, false],
  ])('%o: %s', (vitals, level, isEmergency) => {
    const { vital_alerts, needs_emergency_triage } = validateClinicalData([], vitals)
    // A row without a level expects no alert at all, not an alert that lacks a level. Comparing
    // the whole list also proves that no second band answered.
    expect(Object.values(vital_alerts).map(alert => alert.level)).toEqual(level ? [level] : [])
    expect(needs_emergency_triage).toBe(isEmergency)
  })

  test('tell the reading, and stand before the symptoms in flags and warnings', () => {
    // Seizures are given first but bleeding is expected first, because the rule table sets the
    // order and not the input.
    const present = ['seizures', 'bleeding']
    // The two readings show that flag and warning are independent: the pulse adds a flag without a
    // warning, the oxygen a warning without a flag.
    const vitals = { oxygen_saturation: 92.5, pulse_rate: 170 }
    expect(validateClinicalData(present, vitals)).toMatchObject({
      vital_alerts: {
        spo2: {
          msg: 'SpO₂ 92.5% — low. WHO supplemental oxygen recommended. Urgent reassessment.',
        },
      },
      critical_flags: ['SEVERE_TACHYCARDIA', 'HEMORRHAGE_PRESENT'],
      clinical_warnings: [
        'Hypoxia SpO2 <94%',
        'Hemorrhagic manifestations — VHF isolation protocol required immediately.',
        'Active or recent seizures — emergency assessment required.',
      ],
    })
  })

  test('bleeding alone needs no emergency triage, seizures alone do', () => {
    expect(validateClinicalData(['bleeding']).needs_emergency_triage).toBe(false)
    // Seizures carry no flag of their own, so the emergency marker must not be read off the flags.
    expect(validateClinicalData(['seizures'])).toMatchObject({
      needs_emergency_triage: true,
      critical_flags: [],
    })
  })
})

describe('IHR risk', () => {
  const { diseases, engine } = createDiseaseCatalogue()
  const rules = ihrEscalationRules(listPheicDiseases(diseases))
  // Scoring no findings gives a complete result, which serves as the mould for the rankings below.
  const empty = baseScorer({ diseases, engine })([])

  /** A result that ranks these diseases, each with its score and whether an exposure matched. */
  function ranking(...rows: [id: string, score: number, exposed?: boolean][]): DiseaseScoreResult {
    // Each row copies the first row of the empty result and changes just the id, the score and the
    // exposures. The name and the priority tier remain those of the copied disease, so a rule that
    // went by them would be misled here.
    const [template] = empty.top_diagnoses
    // Narrows the type, and stops with a clear message if the scorer returns no rows.
    if (!template) throw new Error('no rows')
    return {
      ...empty,
      global_flags: [],
      top_diagnoses: rows.map(([disease_id, final_score, exposed]) => ({
        ...template,
        disease_id,
        final_score,
        matched_exposures: exposed ? ['travel_from_outbreak_area'] : [],
      })),
    }
  }

  // Four rows with falling scores that push the disease under test into fifth place, outside the
  // first three.
  const fillers: [string, number][] = [
    ['dengue', 30],
    ['dengue', 29],
    ['dengue', 28],
    ['dengue', 27],
  ]

  // The last column joins risk, routing and tier. Yellow fever fires at 25 with an exposure or at
  // 60 without one, but not at 34 without one. Lassa fever at 35 fires two rules, and the graver
  // one sets the outcome. The cluster of similar symptoms fires none, so its score of 50 falls
  // between 35 and 55 and gives a medium risk.
  test.each<[string, DiseaseScoreResult, EngineVitals, string[], string]>([
    [
      'a PHEIC disease with an exposure',
      ranking(['yellow_fever', 25, true]),
      {},
      ['IDSR_PHEIC_TOP3'],
      'CRITICAL NATIONAL TIER_1_ALWAYS_NOTIFIABLE',
    ],
    [
      'a PHEIC disease at 60',
      ranking(['yellow_fever', 60]),
      {},
      ['IDSR_PHEIC_TOP3'],
      'CRITICAL NATIONAL TIER_1_ALWAYS_NOTIFIABLE',
    ],
    ['a PHEIC disease without either', ranking(['yellow_fever', 34]), {}, [], 'LOW DISTRICT null'],
    ['a disease of lesser concern', ranking(['cholera', 25, true]), {}, [], 'LOW DISTRICT null'],
    [
      'a likely haemorrhagic fever',
      ranking(['dengue', 50], ['lassa_fever', 35]),
      {},
      ['IDSR_AHF_HIGH', 'IDSR_AHF_POSSIBLE'],
      'CRITICAL NATIONAL TIER_1_ALWAYS_NOTIFIABLE',
    ],
    [
      'a possible haemorrhagic fever in the fifth place',
      ranking(...fillers, ['lassa_fever', 20, true]),
      {},
      ['IDSR_AHF_POSSIBLE'],
      'HIGH PHEOC TIER_2_ANNEX2',
    ],
    [
      'a respiratory disease with low oxygen',
      ranking(...fillers, ['covid_19', 1]),
      { oxygen_saturation: 89 },
      ['IDSR_SARI_HYPOXIA'],
      'CRITICAL PHEOC TIER_2_ANNEX2',
    ],
    [
      'a respiratory disease with enough oxygen',
      ranking(['covid_19', 1]),
      { oxygen_saturation: 90 },
      [],
      'LOW DISTRICT null',
    ],
    [
      'a reported cluster of deaths',
      ranking(['cluster_of_deaths', 40]),
      {},
      ['IDSR_CLUSTER_EVENT'],
      'CRITICAL NATIONAL TIER_2_ANNEX2',
    ],
    [
      'a cluster of similar symptoms',
      ranking(['cluster_similar_symptoms', 50]),
      {},
      [],
      'MEDIUM DISTRICT null',
    ],
  ])('%s', (_case, result, vitals, fired, outcome) => {
    // The flags are left out and so come from the result, where `ranking` has emptied them. Just
    // the rows and the vital signs can fire a rule.
    const risk = computeIHRRiskLevel(rules, result, vitals)
    expect(risk.triggered_rules).toEqual(fired)
    // A missing tier turns into the word `null` in this string.
    expect(`${risk.risk_level} ${risk.routing_level} ${risk.ihr_tier}`).toBe(outcome)
  })

  // The pairs lie on either side of a limit, except the last, where the pressure was not taken.
  // These limits are not those of the vital sign alerts: an oxygen saturation of 88 fires no rule
  // here, though 89 already gives a critical alert.
  test.each<[EngineVitals, EngineVitals]>([
    [{ oxygen_saturation: 87 }, { oxygen_saturation: 88 }],
    [{ pulse_rate: 39 }, { pulse_rate: 40 }],
    [{ pulse_rate: 151 }, { pulse_rate: 150 }],
    [{ respiratory_rate: 30 }, { respiratory_rate: 29 }],
    [{ temperature_c: 40.5 }, { temperature_c: 40.4 }],
    [{ bp_systolic: 79 }, { bp_systolic: null }],
  ])('%o is life-threatening without any ranked disease, %o is not', (critical, tolerable) => {
    // The risk is high, yet the routing stays at the district and there is no tier: the three are
    // settled independently.
    expect(computeIHRRiskLevel(rules, null, critical)).toMatchObject({
      risk_level: 'HIGH',
      routing_level: 'DISTRICT',
      ihr_tier: null,
      triggered_rules: ['CRITICAL_VITALS'],
    })
    expect(computeIHRRiskLevel(rules, null, tolerable)).toMatchObject({
      risk_level: 'LOW',
      ihr_alert_required: false,
      reasoning: ['Risk assessed from clinical probability scores.'],
    })
  })

  // The haemorrhagic fever flag needs the isolation flag beside it; alone it leaves the risk low.
  test.each<[GlobalFlag[], string, string]>([
    [['VHF_PROTOCOL_ACTIVATED', 'NEEDS_IMMEDIATE_ISOLATION'], 'CRITICAL', 'NATIONAL'],
    [['VHF_PROTOCOL_ACTIVATED'], 'LOW', 'DISTRICT'],
    [['BIOTERRORISM_ASSESSMENT_REQUIRED'], 'CRITICAL', 'NATIONAL'],
    [['AFP_SURVEILLANCE_ACTIVATED'], 'HIGH', 'PHEOC'],
  ])('flags %o alone: %s, %s', (flags, risk, routing) => {
    // With no result and no vital signs, the flags are all that a rule can go by.
    expect(computeIHRRiskLevel(rules, null, {}, flags)).toMatchObject({
      risk_level: risk,
      routing_level: routing,
    })
  })

  test('without a fired rule it follows the highest score, and a flag can still ask for an alert', () => {
    // Returns the risk level and whether an alert is required, for a single dengue row that fires
    // no rule at these scores.
    const riskAt = (score: number, flags: GlobalFlag[] = []) => {
      const risk = computeIHRRiskLevel(rules, ranking(['dengue', score]), {}, flags)
      return [risk.risk_level, risk.ihr_alert_required]
    }
    // No flag is given, so the alert follows from the high risk itself.
    expect(riskAt(55)).toEqual(['HIGH', true])
    expect(riskAt(54)).toEqual(['MEDIUM', false])
    // The same score as in the line before: the flag adds the alert but does not lift the risk.
    expect(riskAt(54, ['NEEDS_PUBLIC_HEALTH_NOTIFICATION'])).toEqual(['MEDIUM', true])
    expect(riskAt(34)).toEqual(['LOW', false])
  })

  test('a rule that fails is passed over', () => {
    // Copies of the real rules, ids included, whose checks throw.
    const failing = rules.map(rule => ({
      ...rule,
      check: () => {
        throw new Error('no rows')
      },
    }))
    // The failing copies go first, so an error that got out would keep the working rules from
    // being asked.
    const risk = computeIHRRiskLevel([...failing, ...rules], ranking(['yellow_fever', 60]))
    // The id stands once. Had the failing copy counted as fired, it would be listed twice.
    expect(risk.triggered_rules).toEqual(['IDSR_PHEIC_TOP3'])
  })
})
