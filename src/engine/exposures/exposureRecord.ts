import type { EngineExposureCode } from '../data/exposureCatalog'

export type ExposureRiskLevel = 'VERY_HIGH' | 'HIGH' | 'MODERATE'

/** The groups of the questionnaire; three of them hold no question at present. */
export const CATEGORY_LABELS = {
  travel_geographic: 'Travel & Geographic Risk',
  person_contact: 'Person-to-Person Contact (Including Body Fluid & Burial)',
  body_fluid_exposure: 'Body Fluid Exposure',
  healthcare: 'Healthcare Setting',
  animal_zoonotic: 'Animal & Wildlife Contact',
  food_water: 'Food & Water',
  vector: 'Vector (Mosquito, Tick, Flea)',
  occupational: 'Occupational Exposure',
  community: 'Mass Gatherings & Community',
  environmental: 'Environmental & Aerosol',
  vaccination_status: 'Vaccination Status',
  neurological: 'Neurological Contact',
} as const

export type ExposureCategory = keyof typeof CATEGORY_LABELS

/** What a Yes tells the engine. Four codes are the questionnaire's own. */
export type ActivatedCode =
  | EngineExposureCode
  | 'livestock_raw_dairy_abattoir'
  | 'bat_cave_mine_exposure'
  | 'dog_bat_animal_bite'
  | 'mass_gathering_hajj_umrah'

/** A reference sheet on the exposure. */
export interface ExposureReference {
  definition: string
  clinical_signs: string
  rash_distribution?: string
  progression?: string
  differentiation: string
  who_source: string
}

/** One question of the exposure questionnaire. */
export interface ExposureRecord {
  /** Stored in the answers of a case. */
  code: string
  label: string
  description: string
  category: ExposureCategory
  /** How much a Yes stands out on the screens; no score depends on it. */
  risk_level: ExposureRiskLevel
  lookback_days: number
  engine_codes: readonly ActivatedCode[]
  /** Disease ids; some belong to diseases that the engine no longer ranks, or never did. */
  priority_diseases: readonly string[]
  who_ihr_ref: string
  requires_details: boolean
  screening_questions: readonly string[]
  /** A Yes needs a warning at once. */
  critical_flag?: boolean
  critical_message?: string
  who_info_modal?: ExposureReference
}
