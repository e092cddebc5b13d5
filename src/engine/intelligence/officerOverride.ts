/*
 * Puts the single disease an officer declares in place of the ranked diagnoses when the case
 * options ask for it. The declared id is looked up in the catalogue, and the eligibility operation
 * may then refuse it, which keeps the ranking and adds a flag and the missing evidence. Otherwise
 * one row, taken from all_reportable or built from the record, is rescored from the explanation
 * and becomes the whole of top_diagnoses. The result passed in is never changed in place.
 */
import type { DiseaseRecord } from '../diseaseRecord'
import type { ClinicalCase } from '../scorer/enhancedScore'
import type { OfficerOperations } from '../scorer/operations'
import type {
  EnhancedScoreResult,
  GlobalFlag,
  OfficerOverrideExplanation,
  ScoredDiagnosis,
} from '../scorer/types'
import { VHF_FAMILY } from '../scorer/vhfBleedingGate'
import { hasBleedingSign } from './clinicalSigns'
import { NO_POINTS } from './noPoints'
import { officerBand } from './officerExplanation'
import { suspectedDisease } from './officerSuspicion'

/** The score of a declared disease that nothing explains. */
const UNEXPLAINED_SCORE = 50

/** The catalogue with the officer's operations, asked at every call. */
export interface OfficerEngine {
  diseases: readonly DiseaseRecord[]
  engine: Partial<OfficerOperations>
}

/**
 * Lets the disease that the officer declares take the place of the ranking, if the findings allow
 * it; otherwise the ranking stays and the answer says what is missing.
 */
export function withOfficerOverride(
  { diseases, engine }: OfficerEngine,
  result: EnhancedScoreResult,
  clinicalCase: ClinicalCase,
): EnhancedScoreResult {
  const { present, exposures, vitals, options } = clinicalCase
  const { officer_override, officer_declared_suspicion: suspicion } = options
  // Without both the override option and a suspicion the id is undefined, so no record matches.
  const declaredId = officer_override && suspicion ? suspectedDisease(suspicion) : undefined
  const record = diseases.find(({ id }) => id === declaredId)
  // An id that the catalogue does not hold also ends here, with neither an accepted nor a rejected
  // entry in the answer.
  if (!record) return result

  const disease = { disease_id: record.id, disease_name: record.name }
  const eligibility = engine.getOfficerOverrideEligibility?.(record.id, present, exposures, vitals)
  // Only an explicit false refuses. An engine without this operation yields undefined, and the
  // declaration goes through.
  if (eligibility?.selectable === false) {
    const { reason, required_evidence } = eligibility
    const flag: GlobalFlag =
      VHF_FAMILY.has(record.id) && !hasBleedingSign(present)
        ? 'OFFICER_OVERRIDE_REJECTED_VHF_NO_BLEEDING'
        : 'OFFICER_OVERRIDE_REJECTED_INSUFFICIENT_EVIDENCE'
    return {
      ...result,
      global_flags: [...result.global_flags, flag],
      officer_override_rejected: { ...disease, reason, required_evidence },
    }
  }

  const explanation =
    engine.buildOfficerOverrideExplanation?.(record.id, present, exposures, vitals) ?? null
  // A reportable row is preferred because it keeps the matches and advice that the engine worked
  // out.
  const ranked = result.all_reportable.find(row => row.disease_id === record.id)
  const row = ranked ?? unrankedRow(record, explanation, clinicalCase)
  return {
    ...result,
    top_diagnoses: [asOfficerRow(row, explanation)],
    officer_override_accepted: { ...disease, explanation },
  }
}

function asOfficerRow(
  row: ScoredDiagnosis,
  explanation: OfficerOverrideExplanation | null,
): ScoredDiagnosis {
  // An explained score of 0 is kept, since only a missing explanation falls back to 50.
  const score = explanation?.final_score ?? UNEXPLAINED_SCORE
  // The spread comes first so that the officer's values win. Without an explanation the old
  // breakdown stays, and its points need not add up to 50. _officer_forced lets the choice of
  // shown rows keep this one ahead of higher scores.
  return {
    ...row,
    final_score: score,
    raw_score: score,
    confidence_band: officerBand(score),
    score_breakdown: explanation
      ? {
          ...NO_POINTS,
          symptom_score: explanation.base_symptom_score,
          exposure_score: explanation.base_exposure_score,
          override_boost: explanation.override_boost,
        }
      : row.score_breakdown,
    _officer_forced: true,
    officer_explanation: explanation,
  }
}

/** The row of a declared disease that the engine did not find reportable. */
function unrankedRow(
  record: DiseaseRecord,
  explanation: OfficerOverrideExplanation | null,
  { present, exposures }: ClinicalCase,
): ScoredDiagnosis {
  // The zero scores and the minimal band last only until asOfficerRow overwrites them. All
  // recorded signs and exposures are copied, whether or not they suit the disease.
  return {
    disease_id: record.id,
    name: record.name,
    final_score: 0,
    raw_score: 0,
    confidence_band: 'minimal',
    priority_tier: record.priority_tier,
    ihr_category: record.who_category ?? null,
    severity: record.severity,
    cfr_pct: record.case_fatality_rate_pct ?? null,
    alert_level: record.alert_level_if_top_ranked,
    matched_hallmarks: explanation?.symptom_factors.map(({ symptom }) => symptom) ?? [],
    matched_symptoms: [...present],
    matched_exposures: [...exposures],
    score_breakdown: { ...NO_POINTS },
    key_distinguishers: record.key_distinguishers ?? [],
    recommended_tests: record.recommended_tests ?? [],
    immediate_actions: record.immediate_actions,
    differential_diseases: [],
    probability_like_percent: 0,
  }
}
