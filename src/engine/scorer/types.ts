import type { RiskLevel } from '@/records/kinds/codes'
import type { ConfidenceBand, EngineSettings } from '../data/engineSettings'
import type { PriorityTier } from '../data/priorityTiers'
import type { WHOSyndromeCode } from '../data/whoSyndromes'
import type { DiagnosisAlertLevel, DiseaseRecord, WHOCategory } from '../diseaseRecord'
import type { EngineRouting } from '../rules/levels'
import type { EngineOptions } from './findings'

/** What the scorer reads of the disease catalogue, afresh at every call. */
export interface ScoringCatalogue {
  diseases: readonly DiseaseRecord[]
  engine: EngineSettings
}

export type ConfidenceBandName = ConfidenceBand['band']

export type GlobalFlag =
  | 'VHF_PROTOCOL_ACTIVATED'
  | 'AFP_SURVEILLANCE_ACTIVATED'
  | 'CHOLERA_PROTOCOL_ACTIVATED'
  | 'RABIES_PROTOCOL_ACTIVATED'
  | 'BIOTERRORISM_PROTOCOL_ACTIVATED'
  | 'BIOTERRORISM_ASSESSMENT_REQUIRED'
  | 'MENINGITIS_PROTOCOL_ACTIVATED'
  | 'NEEDS_IMMEDIATE_ISOLATION'
  | 'NEEDS_EMERGENCY_REFERRAL'
  | 'NEEDS_IHR_NOTIFICATION'
  | 'NEEDS_PUBLIC_HEALTH_NOTIFICATION'
  | 'PREGNANCY_RISK_FLAG'
  | 'INSUFFICIENT_DATA'
  | 'NON_CASE_VERDICT'
  | 'NO_CURRENT_MATCH'
  | 'OFFICER_DECLARED_SUSPICION'
  | 'VHF_DECLARED_BUT_BLEED_GATE_CLOSED'
  | 'FLOOR_CASE_APPLIED'
  | 'OFFICER_OVERRIDE_REJECTED_VHF_NO_BLEEDING'
  | 'OFFICER_OVERRIDE_REJECTED_INSUFFICIENT_EVIDENCE'

export type VhfGateReason = 'no_fever_no_bleeding' | 'no_bleeding' | 'no_fever'

/** The ten parts of a disease's score. Readers tell the outcome of the gate from `gate_score`. */
export interface ScoreBreakdown {
  gate_score: number
  symptom_score: number
  exposure_score: number
  syndrome_bonus: number
  outbreak_bonus: number
  vaccination_modifier: number
  onset_modifier: number
  absent_hallmark_penalty: number
  contradiction_penalty: number
  override_boost: number
  /** What a haemorrhagic fever lost for want of bleeding or fever. */
  vhf_bleeding_gate?: number
  vhf_gate_reason?: VhfGateReason
}

export interface EventScoreBreakdown extends Partial<ScoreBreakdown> {
  event_flag_present: boolean
  event_score: number
}

/** The independent findings that speak for a ranked disease. */
export interface CalibrationSupports {
  hallmarks: number
  specific_exposures: number
  syndrome_hi_spec: number
  override_with_exposure: number
  incubation_ok: number
  total: number
}

export interface CalibrationAdjustments {
  absent_symptom_extra: number
  nonspecific_hemorrhage: number
  outbreak_plausibility: number
  syndrome_other: number
  incubation_cap_applied: boolean
  incubation_cap_before: number | null
  promotion_cap_applied: 'strict_tier1_insufficient' | 'unsupported' | 'moderate' | null
  promotion_cap_before: number | null
  supports: CalibrationSupports
  notes: string[]
  override_boost_scale_delta: number
  syndrome_support_suppressed?: true
  vhf_plausibility_cap_before?: number
}

/** Signs and exposures of which one at least would let an officer declare a disease. */
export interface RequiredEvidence {
  symptoms: string[]
  exposures: string[]
}

/** Whether what was recorded lets an officer declare a disease, and if not, what is missing. */
export type OfficerOverrideEligibility =
  | { selectable: true; reason: ''; required_evidence: null }
  | { selectable: false; reason: string; required_evidence: RequiredEvidence }

/** Why a disease that the officer declared has its score. */
export interface OfficerOverrideExplanation {
  disease_id: string
  disease_name: string
  symptom_factors: { symptom: string; weight: number }[]
  exposure_factors: { exposure: string; weight: number }[]
  base_symptom_score: number
  base_exposure_score: number
  override_boost: number
  final_score: number
  confidence_band: ConfidenceBandName
  rationale: string[]
}

/** One ranked disease. A row that stands in two lists is one object in both. */
export interface ScoredDiagnosis {
  disease_id: string
  name: string
  /** From 0 to 100; every layer of the engine may change it. */
  final_score: number
  /** As the base scorer left it. */
  raw_score: number
  confidence_band: ConfidenceBandName
  priority_tier: PriorityTier
  ihr_category: WHOCategory | 'IDSR_EVENT' | null
  severity: number | 'mild'
  cfr_pct: number | null
  alert_level: DiagnosisAlertLevel
  matched_hallmarks: string[]
  matched_symptoms: string[]
  matched_exposures: string[]
  score_breakdown: ScoreBreakdown | EventScoreBreakdown
  key_distinguishers: readonly string[]
  recommended_tests: readonly string[]
  immediate_actions: readonly string[]
  differential_diseases: readonly string[]
  /** A share among the ranked diseases, not a probability; null outside the top rows. */
  probability_like_percent: number | null
  syndrome_matched?: WHOSyndromeCode
  calibration_adjustments?: CalibrationAdjustments
  /** Held down because a haemorrhagic fever needs bleeding and fever. */
  _suppressed?: true
  _is_floor_case?: true
  _officer_forced?: true
  officer_explanation?: OfficerOverrideExplanation | null
}

export interface InputSummary {
  symptoms_count: number
  absent_count?: number
  /** Signs that were ruled out but did not lower the diseases of `uncounted_for`. */
  uncounted_absent?: readonly string[]
  uncounted_for?: readonly string[]
  exposures_count?: number
  outbreak_context?: readonly string[]
  confidence_baseline: 'sufficient' | 'very_low' | 'non_case' | 'floor'
  total_scored?: number
}

export interface DiseaseScoreResult {
  top_diagnoses: ScoredDiagnosis[]
  all_reportable: ScoredDiagnosis[]
  /** Triage overrides that fired, by `rule_id`. */
  overrides_fired: string[]
  global_flags: GlobalFlag[]
  input_summary: InputSummary
  derived_syndrome?: SyndromeClassification['syndrome']
  syndrome_confidence?: SyndromeConfidence
  syndrome_reasoning?: string
  calibration?: { version: string; unknown_conflicts_removed: string[] }
}

export type SyndromeConfidence = 'HIGH' | 'MEDIUM' | 'LOW'

export interface SyndromeClassification {
  syndrome: WHOSyndromeCode | 'NONE'
  confidence: SyndromeConfidence
  reasoning: string
  who_criteria_met: string[]
  /** The `priority` of the syndrome rule that matched. */
  rule_id: number | null
}

export interface NonCaseVerdict {
  isNonCase: boolean
  reasons: string[]
  recommended_syndrome: SyndromeClassification['syndrome'] | null
  recommended_disposition: 'RELEASED' | 'NO_CURRENT_MATCH' | null
  can_override: boolean
  override_warning: string | null
}

/** Takes the place of the verdict when a sign of illness forced the diseases to be scored. */
export interface ForcedCaseVerdict {
  isNonCase: false
  reasoning: string
  reasons?: undefined
}

export type IHRTier = 'TIER_1_ALWAYS_NOTIFIABLE' | 'TIER_2_ANNEX2'

export interface IHRRiskAssessment {
  risk_level: RiskLevel
  routing_level: EngineRouting
  ihr_alert_required: boolean
  ihr_tier: IHRTier | null
  triggered_rules: string[]
  reasoning: string[]
}

export type VitalKey = 'temperature' | 'pulse' | 'respiratory' | 'spo2' | 'bp'

export interface VitalAlert {
  level: 'CRITICAL' | 'HIGH' | 'ELEVATED' | 'WARNING' | 'MILD'
  msg: string
}

export interface ClinicalValidation {
  vital_alerts: Partial<Record<VitalKey, VitalAlert>>
  critical_flags: string[]
  clinical_warnings: string[]
  needs_emergency_triage: boolean
}

/** The engine's whole answer for one case. */
export interface EnhancedScoreResult {
  top_diagnoses: ScoredDiagnosis[]
  all_reportable: ScoredDiagnosis[]
  overrides_fired: string[]
  global_flags: GlobalFlag[]
  input_summary: InputSummary
  syndrome: SyndromeClassification
  ihr_risk: IHRRiskAssessment
  non_case: NonCaseVerdict | ForcedCaseVerdict
  clinical_validation: Partial<ClinicalValidation> &
    Pick<ClinicalValidation, 'needs_emergency_triage'>
  outbreak_context_used: string[]
  is_non_case: boolean
  ihr_notification_required: boolean
  show_emergency_banner: boolean
  top_disease_id: string | null
  top_disease_confidence: ConfidenceBandName | null
  suggested_risk_level: RiskLevel
  suggested_routing: EngineRouting
  calibration_version?: string
  officer_declared_suspicion?: EngineOptions['officer_declared_suspicion']
  officer_override_accepted?: {
    disease_id: string
    disease_name: string
    explanation: OfficerOverrideExplanation | null
  }
  officer_override_rejected?: {
    disease_id: string
    disease_name: string
    reason: string
    required_evidence: RequiredEvidence
  }
  executive_guard_rails?: {
    applied: true
    vhf_gate_open: boolean
    skin_only_pool: boolean
    output_capped: true
  }
}
