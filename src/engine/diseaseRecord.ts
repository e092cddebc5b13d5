import type { DiseaseId } from './data/diseaseIds'
import type { PriorityTier } from './data/priorityTiers'
import type { EngineSyndromeId } from './data/whoSyndromes'

export type IDSRCategory =
  'pheic' | 'epidemic_prone' | 'eradication_elimination' | 'other_major_public_health'

export type WHOCategory =
  | 'IHR_TIER1_ALWAYS_NOTIFIABLE'
  | 'IHR_ANNEX2_EPIDEMIC_PRONE'
  | 'WHO_AFRO_IDSR_PRIORITY'
  | 'WHO_AFRO_IDSR_SYNDROMIC'
  | 'WHO_AFRO_PRIORITY_ZOONOTIC'
  | 'WHO_AFRO_PRIORITY_ZOONOTIC_BIOTERRORISM'
  | 'WHO_GLOBAL_INFLUENZA_PROGRAMME'
  | 'IDSR_EPIDEMIC_PRONE'
  | 'IDSR_ERADICATION'
  | 'IDSR_OTHER_MAJOR'

export type DiagnosisAlertLevel = 'low' | 'medium' | 'high' | 'critical'

/** Whole signed points by code. Codes come from stored and scanned data: read with `pointsFor`. */
export type Points = Readonly<Record<string, number>>

export interface CaseDefinition {
  suspected: string | null
  probable?: string | null
  confirmed?: string | null
  ihr_category?: string | null
  source: string | null
  /** What the point of entry must do at once. */
  poe_action?: string
}

/** Tests on the traveller's symptoms that decide whether a disease is considered at all. */
export interface DiseaseGates {
  required_all?: readonly string[]
  required_any: readonly string[]
  /**
   * Signs and exposures that support the disease. Nobody reads the members: that the list is there,
   * even empty, makes `required_any` advisory for the scorer.
   */
  soft_require_any?: readonly string[]
  /** Signs whose confirmed absence excludes the disease. */
  hard_fail_if_absent: readonly string[]
}

interface CatalogueRow {
  id: DiseaseId
  name: string
  priority_tier: PriorityTier
  idsr_category: IDSRCategory
  idsr_source_ref: string
  case_definition: { suspected: string }
  alert_threshold: string
  epidemic_threshold: string
  /** What the surveillance guideline states, in whole days. */
  incubation_period_days: { min: number; max: number } | null
  /** From 1 to 5, the gravest. */
  severity: number
  syndromes: readonly EngineSyndromeId[]
  alert_level_if_top_ranked: Exclude<DiagnosisAlertLevel, 'low'>
  immediate_actions: readonly string[]
  /** ISO alpha-2 codes; the intelligence layer adds them at start-up. */
  endemic_countries?: string[]
  /** Added at start-up to the diseases that have one. */
  who_case_definition?: CaseDefinition
}

interface ClinicalKnowledge {
  who_category: WHOCategory
  case_fatality_rate_pct: number
  /** The window the engine tests, in days; `typical` is a text such as "4-10" or "4 weeks". */
  incubation_days: { min: number; max: number; typical: string } | null
  gates: DiseaseGates
  /** Signature symptoms; each also has a symptom weight. */
  hallmarks: readonly string[]
  key_distinguishers: readonly string[]
  symptom_weights: Points
  absent_hallmark_penalties: Points
  exposure_weights: Points
  /** Symptoms that speak against the disease. */
  negative_weights: Points
  outbreak_bonus: number
  recommended_tests: readonly string[]
  /** Points by vaccine and documented status. */
  vaccination_modifiers: Readonly<Record<string, Points>>
  /** Keys read `days_since_onset_2_to_21` or `days_since_onset_7_or_more`. */
  onset_modifiers: Points
  who_basis: string
  differential_diseases?: readonly string[]
}

/** Fields that rows of one kind have and rows of another lack, so that readers may ask any row. */
type Lacks<Fields> = Partial<Record<keyof Fields, undefined>>

/** A disease that the engine scores by the traveller's findings. */
export interface ScoredDiseaseRecord extends CatalogueRow, ClinicalKnowledge {
  category: 'disease'
}

/** A reportable event, such as a cluster of deaths: a flag of the case raises it, no symptom does. */
export interface EventRecord extends CatalogueRow, Lacks<ClinicalKnowledge> {
  category: 'event'
}

export type DiseaseRecord = ScoredDiseaseRecord | EventRecord

interface RetiredRow {
  id: string
  name: string
  deprecated_since: string
  deprecation_reason: string
  idsr_source_ref: null
  who_case_definition: CaseDefinition
}

/** A retired disease, kept so that old cases still show a name and a case definition. */
export interface LegacyDiseaseRecord
  extends RetiredRow,
    Lacks<Omit<CatalogueRow & ClinicalKnowledge, keyof RetiredRow>> {
  category?: undefined
}

/** The points a table gives for a code, 0 when it has none. */
export function pointsFor(table: Points | undefined, code: string): number {
  return table && Object.hasOwn(table, code) ? (table[code] ?? 0) : 0
}
