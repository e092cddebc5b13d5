import type { ScoredDiagnosis } from '@/engine/scorer/types'
import type { RiskLevel } from '@/records/kinds/codes'
import { t } from '@/shell/language/translate'
import type { AnalysisResult, Evidence } from './askEngine'
import { diseaseDisplayName, diseaseRecord, hasRequiredSign } from './diseaseNames'

const MOST_ACTION_TEXTS = 8
const LEAST_SCORE_AT_LOW_RISK = 20

const ACTIONS_BY_RISK = new Map<RiskLevel, string[]>([
  [
    'CRITICAL',
    [
      'Initiate immediate isolation with full PPE.',
      'Notify national IHR focal point without delay.',
    ],
  ],
  [
    'HIGH',
    ['Apply infection prevention precautions.', 'Refer to health facility for further assessment.'],
  ],
])

const LEVELS = ['POE', 'District', 'PHEOC', 'National']

const BANNER_FLAGS = [
  'VHF_PROTOCOL_ACTIVATED',
  'AFP_SURVEILLANCE_ACTIVATED',
  'CHOLERA_PROTOCOL_ACTIVATED',
  'RABIES_PROTOCOL_ACTIVATED',
  'BIOTERRORISM_PROTOCOL_ACTIVATED',
  'NEEDS_IMMEDIATE_ISOLATION',
  'NEEDS_EMERGENCY_REFERRAL',
]

/** The signs of bleeding among the form's symptoms. */
const BLEEDING_SIGNS = ['bleeding', 'petechial_or_purpuric_rash']

const ABOUT_HAEMORRHAGIC_FEVER =
  /\b(?:VHF|Ebola|Marburg|Lassa|CCHF|hantavirus|Nipah|Rift\s*Valley)\b|\bha?emorrhag/i

export const isBleeding = (present: readonly string[]) =>
  present.some(code => BLEEDING_SIGNS.includes(code))

/** A bite finds no place among graver diseases, and yet its wound must be washed at once. */
export const ANIMAL_BITE = 'dog_bite_rabies_exposure'

export const isBitten = ({ exposures }: Evidence) => exposures.includes('dog_bat_animal_bite')

/** Signs whose cause is for a physician to find, at once and whatever the risk. */
const SIGNS_TO_REFER = [...BLEEDING_SIGNS, 'difficulty_breathing', 'stiff_neck']

export const mustSeePhysician = ({ present }: Evidence) =>
  present.some(code => SIGNS_TO_REFER.includes(code))

/** Nobody is to wash a wound that is not there, or to date a paralysis that nobody has. */
function isGroundless({ disease_id, _officer_forced }: ScoredDiagnosis, evidence: Evidence) {
  if (disease_id === ANIMAL_BITE) return !isBitten(evidence) && !_officer_forced
  return disease_id === 'polio' && !hasRequiredSign(disease_id, evidence.present)
}

/** At a low risk, what only fills the list calls for nothing. A possible malaria is always tested. */
export function diagnosesToActOn(
  { top_diagnoses, ihr_risk }: AnalysisResult,
  evidence: Evidence,
): ScoredDiagnosis[] {
  const shown = top_diagnoses.slice(0, 3).filter(row => !isGroundless(row, evidence))
  if (ihr_risk.risk_level !== 'LOW') return shown
  return shown.filter(({ disease_id, final_score }) => {
    if (disease_id === ANIMAL_BITE) return true
    const isLikely =
      final_score >= LEAST_SCORE_AT_LOW_RISK || disease_id === 'malaria_uncomplicated'
    return isLikely && hasRequiredSign(disease_id, evidence.present)
  })
}

/** The catalogue's own sentences stay English. */
export function immediateActionTexts(result: AnalysisResult, evidence: Evidence): string[] {
  const ofDiseases = diagnosesToActOn(result, evidence).flatMap(
    row => diseaseRecord(row.disease_id)?.immediate_actions ?? row.immediate_actions,
  )
  const ofRisk = (ACTIONS_BY_RISK.get(result.ihr_risk.risk_level) ?? []).map(text => t(text))
  const ofBite = isBitten(evidence)
    ? (diseaseRecord(ANIMAL_BITE)?.immediate_actions?.slice(0, 2) ?? [])
    : []
  const texts = [...new Set([...ofDiseases, ...ofRisk])].slice(0, MOST_ACTION_TEXTS)
  return [...new Set([...texts, ...ofBite])]
}

export function notifyLevels({ ihr_risk }: AnalysisResult): string[] {
  return ihr_risk.ihr_alert_required || ihr_risk.routing_level ? LEVELS : []
}

/** Nobody is sent for full protective clothing without a sign of bleeding. */
export function protocolBanners({ global_flags }: AnalysisResult, present: readonly string[]) {
  return global_flags
    .filter(flag => BANNER_FLAGS.includes(flag))
    .filter(flag => flag !== 'VHF_PROTOCOL_ACTIVATED' || isBleeding(present))
}

export function riskReasons({ ihr_risk }: AnalysisResult, present: readonly string[]): string[] {
  return ihr_risk.reasoning
    .filter(line => isBleeding(present) || !ABOUT_HAEMORRHAGIC_FEVER.test(line))
    .slice(0, 3)
}

export function outbreakZoneNames({ outbreak_context_used }: AnalysisResult): string[] {
  const names = outbreak_context_used.map(id =>
    diseaseDisplayName(id)
      .replace(/\s*\([^)]*\)\s*/g, ' ')
      .trim(),
  )
  return [...new Set(names)].filter(Boolean)
}
