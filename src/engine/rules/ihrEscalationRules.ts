/*
 * Turns a scored case into yes-or-no escalation rules, each with a fixed risk level, routing and
 * reasoning. `listPheicDiseases` takes the ids from the catalogue, and `ihrEscalationRules` builds
 * the rule list around them. A check reads the ranked rows, the vital signs, the flags or the
 * clinical picture, and changes none of them. Rules about diseases are built from row selectors,
 * so that the rows that fire a rule can also be named as its causes. The rows must arrive sorted
 * best first, because the selectors count places from the top.
 */
import type { RiskLevel } from '@/records/kinds/codes'
import { CALIBRATION } from '../data/calibration'
import type { DiseaseRecord } from '../diseaseRecord'
import type { EngineVitals } from '../scorer/findings'
import type { DiseaseScoreResult, GlobalFlag, ScoredDiagnosis } from '../scorer/types'
import { isEverydayAilment } from './everydayAilment'
import { type Bounds, isWithin } from './figures'
import type { EngineRouting } from './levels'

/** What was found in the traveller, whatever diseases rank. */
export interface ClinicalPicture {
  /**
   * Sign codes. An empty list means that no signs were told, which `isEverydayAilment` does not
   * take for a mild case.
   */
  present: readonly string[]
  /**
   * Exposures in the engine's own codes, such as `contact_body_fluids`; a code in another spelling
   * would not count as grave.
   */
  exposures: readonly string[]
}

/** Picks from the top rows. */
type RowsOf = (topRows: readonly ScoredDiagnosis[]) => ScoredDiagnosis[]

/**
 * Several rules can hold for one case, each with its own level, so a caller that wants one answer
 * has to compare them by rank, as `higherRisk` and `higherRouting` do.
 */
export interface IHREscalationRule {
  /**
   * Also the key into `IHR_TIER_BY_RULE`. That table takes any string, so renaming an id in one
   * place only loses the tier without a compile error.
   */
  id: string
  description: string
  /** `result` is null for a case whose diseases were not scored. */
  check: (
    result: DiseaseScoreResult | null,
    vitals: EngineVitals,
    flags: readonly GlobalFlag[],
    picture: ClinicalPicture,
  ) => boolean
  /** The diseases that make the rule fire; missing for a rule that rests on findings alone. */
  causes?: RowsOf
  /** What the case calls for while the rule holds, whichever diseases are shown. */
  demands?: GlobalFlag
  risk_level: RiskLevel
  routing: EngineRouting
  reasoning: string
}

/** The IHR tier that a fired rule gives the case; critical vital signs alone give none. */
export const IHR_TIER_BY_RULE: Readonly<Partial<Record<string, 1 | 2>>> = Object.freeze({
  IDSR_PHEIC_TOP3: 1,
  IDSR_AHF_HIGH: 1,
  IDSR_HEMORRHAGE_EMERGENCY: 1,
  IDSR_AHF_POSSIBLE: 2,
  IDSR_SARI_HYPOXIA: 2,
  IDSR_BIOTERRORISM: 2,
  IDSR_AFP_POLIO: 2,
  IDSR_CLUSTER_EVENT: 2,
})

/** The acute haemorrhagic fevers. */
export const IDSR_AHF_DISEASES = [
  'ebola_virus_disease',
  'marburg_virus_disease',
  'lassa_fever',
  'cchf',
]

/**
 * Ranking is not enough for these: the one rule that uses them also asks for low oxygen.
 */
const SEVERE_RESPIRATORY_DISEASES = ['sari', 'influenza_new_subtype_zoonotic', 'sars', 'covid_19']

/**
 * Events rather than diseases. An event scores by its flag, and `cluster_of_deaths` with its flag
 * set reaches 50, above the 40 that its rule asks for.
 */
const NOTIFIABLE_EVENTS = ['cluster_of_deaths', 'public_health_event_unknown']

/** Life-threatening figures; the bands shown to the officer are wider. */
const CRITICAL_VITALS: [keyof EngineVitals, Bounds][] = [
  ['oxygen_saturation', { below: 88 }],
  ['pulse_rate', { below: 40, above: 150 }],
  ['respiratory_rate', { from: 30 }],
  ['temperature_c', { from: 40.5 }],
  ['bp_systolic', { below: 80 }],
]

/** The diseases that may be a public health emergency of international concern. */
export function listPheicDiseases(diseases: readonly DiseaseRecord[]): string[] {
  // Events are left out even when their category is pheic, so they cannot fire the disease rule;
  // the two notifiable ones have `IDSR_CLUSTER_EVENT`.
  return diseases
    .filter(({ category, idsr_category }) => category !== 'event' && idsr_category === 'pheic')
    .map(({ id }) => id)
}

/** Those of the `places` first rows that are among the diseases and pass the test. */
function among(
  places: number,
  diseases: readonly string[],
  test: (row: ScoredDiagnosis) => boolean = () => true,
): RowsOf {
  // The cut comes before the filter, so places are counted among all rows, not among the listed
  // diseases. With two places, a listed disease in third place is missed however high it scores.
  // `Infinity` keeps every row.
  return rows => rows.slice(0, places).filter(row => diseases.includes(row.disease_id) && test(row))
}

/**
 * A case that was not scored counts as having no rows, so these rules stay silent for it, while
 * rules on flags or vital signs can still fire.
 */
const ranks = (rowsOf: RowsOf) => (result: DiseaseScoreResult | null) =>
  rowsOf(result?.top_diagnoses ?? []).length > 0

/**
 * With rows of 60, 50 and 40 points, lassa_fever in third place is not likely, only possible,
 * because the place and the score must both fit.
 */
const likelyAhf = among(2, IDSR_AHF_DISEASES, row => row.final_score >= 35)
/**
 * Any row that is likely is possible too, so both rules hold together. The limit of five places
 * comes from the length of the scorer's list, not from this selector.
 */
const possibleAhf = among(Infinity, IDSR_AHF_DISEASES, row => row.final_score >= 20)
/**
 * No score is asked for: a row of any score counts, and the oxygen reading decides.
 */
const severeRespiratory = among(Infinity, SEVERE_RESPIRATORY_DISEASES)

/**
 * The ids are bound into the rules here, so a catalogue with other diseases needs a new list.
 */
export function ihrEscalationRules(pheicDiseases: readonly string[]): IHREscalationRule[] {
  // Two ways in, both within the first three places: 60 points alone, or 20 with a matched
  // exposure. A score of 45 without exposure fails, while 25 with one passes.
  const likelyPheic = among(
    3,
    pheicDiseases,
    ({ final_score, matched_exposures }) =>
      final_score >= 60 || (final_score >= 20 && matched_exposures.length > 0),
  )
  return [
    {
      id: 'IDSR_PHEIC_TOP3',
      description:
        'IDSR PHEIC disease in top 3 with score ≥ 20 AND exposure evidence — OR isolated score ≥ 60',
      // Such a disease scores on a missing vaccination card or a mosquito bite alone.
      check: (result, vitals, _flags, picture) =>
        ranks(likelyPheic)(result) && !isEverydayAilment(picture, vitals),
      causes: likelyPheic,
      risk_level: 'CRITICAL',
      routing: 'NATIONAL',
      reasoning: 'IDSR / IHR 2005 PHEIC disease — immediate national notification.',
    },
    {
      id: 'IDSR_AHF_HIGH',
      description: 'Any AHF (Ebola/Marburg/Lassa/CCHF) in top 2 with score ≥ 35',
      check: ranks(likelyAhf),
      causes: likelyAhf,
      risk_level: 'CRITICAL',
      routing: 'NATIONAL',
      reasoning:
        'High-confidence Acute Haemorrhagic Fever — IDSR Annex 1A immediate notification pathway.',
    },
    {
      id: 'IDSR_AHF_POSSIBLE',
      description: 'Any AHF in top 5 with score ≥ 20',
      check: ranks(possibleAhf),
      causes: possibleAhf,
      risk_level: 'HIGH',
      routing: 'PHEOC',
      reasoning: 'Possible AHF — IDSR precautionary isolation pending laboratory confirmation.',
    },
    {
      id: 'IDSR_SARI_HYPOXIA',
      description: 'SARI / influenza pathway with SpO2 < 90 %',
      // This limit is wider than the 88 of the critical vital signs: a reading of 89 fires this
      // rule alone, 87 fires both, and 90 neither. A missing reading never counts as low.
      check: (result, vitals) =>
        ranks(severeRespiratory)(result) && isWithin({ below: 90 }, vitals.oxygen_saturation),
      causes: severeRespiratory,
      risk_level: 'CRITICAL',
      routing: 'PHEOC',
      reasoning: 'SARI with severe hypoxia — IDSR PHEIC respiratory pathway.',
    },
    {
      id: 'IDSR_HEMORRHAGE_EMERGENCY',
      description: 'Hemorrhage protocol activated by VHF triage override',
      // Both flags are needed. The check reads flags and `causes` reads rows, so the rule can hold
      // while its causes come out empty.
      check: (_result, _vitals, flags) =>
        flags.includes('VHF_PROTOCOL_ACTIVATED') && flags.includes('NEEDS_IMMEDIATE_ISOLATION'),
      causes: among(Infinity, CALIBRATION.vhf_core),
      risk_level: 'CRITICAL',
      routing: 'NATIONAL',
      reasoning: 'AHF protocol activated — IDSR immediate notification.',
    },
    {
      id: 'IDSR_BIOTERRORISM',
      description: 'Smallpox or anthrax cluster pattern',
      // Either flag is enough, and no row is consulted, so the rule holds whatever disease leads.
      check: (_result, _vitals, flags) =>
        flags.includes('BIOTERRORISM_PROTOCOL_ACTIVATED') ||
        flags.includes('BIOTERRORISM_ASSESSMENT_REQUIRED'),
      risk_level: 'CRITICAL',
      routing: 'NATIONAL',
      reasoning: 'Bioterrorism indicator — national security protocols apply.',
    },
    {
      id: 'IDSR_AFP_POLIO',
      description: 'Acute flaccid paralysis — polio exclusion mandatory',
      // Polio need not rank at all for this: the flag alone keeps the exclusion of polio on the
      // case.
      check: (_result, _vitals, flags) => flags.includes('AFP_SURVEILLANCE_ACTIVATED'),
      risk_level: 'HIGH',
      routing: 'PHEOC',
      reasoning: 'AFP detected — IDSR/IHR mandatory polio exclusion. Stool sample x2 required.',
    },
    {
      id: 'CRITICAL_VITALS',
      description: 'Life-threatening vitals regardless of diagnosis',
      // One figure out of bounds is enough, and the two ends of the pulse band are alternatives:
      // 39 and 151 fire, 40 and 150 do not. A limit given as `from` includes its own value, so a
      // respiratory rate of 30 fires.
      check: (_result, vitals) =>
        CRITICAL_VITALS.some(([figure, bounds]) => isWithin(bounds, vitals[figure])),
      risk_level: 'HIGH',
      routing: 'DISTRICT',
      reasoning:
        'Critical vital signs — immediate medical management required regardless of diagnosis.',
    },
    {
      id: 'IDSR_CLUSTER_EVENT',
      description: 'Cluster of deaths or unusual event flagged',
      check: ranks(among(Infinity, NOTIFIABLE_EVENTS, row => row.final_score >= 40)),
      risk_level: 'CRITICAL',
      routing: 'NATIONAL',
      reasoning: 'IDSR Table 1 cluster / unusual event — national notification required.',
    },
  ]
}
