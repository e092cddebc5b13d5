import { vi } from 'vitest'
import { type DiseaseEngine, startDiseaseEngine } from '../diseaseEngine'
import type { EngineOptions, EngineVitals } from '../scorer/findings'
import type { EnhancedScoreResult, ScoredDiagnosis } from '../scorer/types'
import { buildFloorCase } from './floorDiagnoses'
import { NO_POINTS } from './noPoints'

vi.spyOn(console, 'info').mockImplementation(() => {})

/** The engine as the application starts it. */
export const engine = complete(startDiseaseEngine())

function complete(started: DiseaseEngine): Required<DiseaseEngine> {
  const isComplete = (value: DiseaseEngine): value is Required<DiseaseEngine> =>
    value.getEnhancedScoreResult !== undefined
  if (!isComplete(started)) throw new Error('The engine started without its intelligence layer.')
  return started
}

/** Codes are written with blanks between them. */
export const codes = (text = '') => text.split(' ').filter(Boolean)

/** What the case form lets an officer mark. */
export const FORM_SIGNS = codes(
  'fever high_fever chills fatigue weakness cough difficulty_breathing sore_throat coryza nausea ' +
    'vomiting diarrhea abdominal_pain severe_dehydration jaundice dark_urine anorexia ' +
    'rash_maculopapular rash_vesicular_pustular rash_face_first petechial_or_purpuric_rash ' +
    'painful_rash skin_eschar mucosal_lesions bleeding headache stiff_neck altered_consciousness ' +
    'paralysis_acute_flaccid seizures hydrophobia photophobia muscle_pain joint_pain ' +
    'swollen_lymph_nodes retroauricular_lymph_nodes conjunctivitis loss_of_taste_smell',
)

/** The signs without those that are present, written with blanks between them. */
export const allBut = (present: string, signs: readonly string[]) =>
  signs.filter(sign => !codes(present).includes(sign)).join(' ')

export interface Findings {
  absent?: string
  exposures?: string
  visited?: string
  vitals?: EngineVitals
  options?: EngineOptions
}

/** The engine's whole answer for a traveller. */
export function answerFor(present: string, findings: Findings = {}): EnhancedScoreResult {
  const { absent, exposures, visited, vitals, options } = findings
  return engine.getEnhancedScoreResult(
    codes(present),
    codes(absent),
    codes(exposures),
    codes(visited),
    vitals,
    options,
  )
}

/** What an officer records beside the signs. */
export interface Recorded {
  celsius?: number
  /** The questions on exposures that were answered with Yes. */
  answers?: string
  visited?: string
  /** Whether every other sign of the form was marked No. */
  isFullyExamined?: boolean
}

/** The answer for a traveller as the case form tells of one: the thermometer sets the fever. */
export function answerForRecorded(signs: string, recorded: Recorded = {}): EnhancedScoreResult {
  const { celsius = 38.4, answers, visited, isFullyExamined } = recorded
  const present = celsius >= 37.5 ? `fever ${signs}` : signs
  const asked = isFullyExamined ? FORM_SIGNS : ['fever', 'high_fever']
  const confirmed = codes(answers).map(exposure_code => ({ exposure_code, response: 'YES' }))
  return answerFor(present, {
    absent: allBut(celsius >= 39 ? `${present} high_fever` : present, asked),
    exposures: globalThis.EXPOSURES?.mapToEngineCodes(confirmed).join(' '),
    visited,
    vitals: { temperature_c: celsius },
  })
}

export const shownIds = ({ top_diagnoses }: EnhancedScoreResult) =>
  top_diagnoses.map(row => row.disease_id)

/** A ranked disease as an inner layer would hand it out. */
export function diagnosis(
  disease_id: string,
  final_score: number,
  fields: Partial<ScoredDiagnosis> = {},
): ScoredDiagnosis {
  const record = engine.diseases.find(({ id }) => id === disease_id)
  return {
    ...buildFloorCase([]),
    disease_id,
    name: record?.name ?? disease_id,
    priority_tier: record?.priority_tier ?? 'tier_4_syndromic',
    alert_level: record?.alert_level_if_top_ranked ?? 'medium',
    final_score,
    raw_score: final_score,
    score_breakdown: NO_POINTS,
    ...fields,
  }
}
