import type { GlobalFlag, ScoredDiagnosis } from '../scorer/types'

/** Protocols that make sense only while one of their diseases is shown. */
const PROTOCOL_FLAG_DISEASES: Partial<Record<GlobalFlag, readonly string[]>> = {
  VHF_PROTOCOL_ACTIVATED: [
    'ebola_virus_disease',
    'marburg_virus_disease',
    'lassa_fever',
    'cchf',
    'rift_valley_fever',
    'dengue_severe',
  ],
  CHOLERA_PROTOCOL_ACTIVATED: ['cholera'],
  RABIES_PROTOCOL_ACTIVATED: ['rabies', 'dog_bite_rabies_exposure'],
  BIOTERRORISM_PROTOCOL_ACTIVATED: ['smallpox', 'anthrax_cutaneous', 'anthrax_pulmonary'],
  BIOTERRORISM_ASSESSMENT_REQUIRED: ['anthrax_cutaneous', 'anthrax_pulmonary', 'smallpox'],
  MENINGITIS_PROTOCOL_ACTIVATED: ['meningococcal_meningitis'],
  AFP_SURVEILLANCE_ACTIVATED: ['polio'],
  PREGNANCY_RISK_FLAG: [
    'zika',
    'rubella',
    'malaria_severe',
    'malaria_uncomplicated',
    'rift_valley_fever',
  ],
}

/** Calls for action that a disease of low alert level does not justify. */
const NEEDS_FLAGS: ReadonlySet<GlobalFlag> = new Set([
  'NEEDS_IMMEDIATE_ISOLATION',
  'NEEDS_EMERGENCY_REFERRAL',
  'NEEDS_PUBLIC_HEALTH_NOTIFICATION',
  'NEEDS_IHR_NOTIFICATION',
])

/** The flags that the shown diseases still justify. */
export function justifiedFlags(
  flags: readonly GlobalFlag[],
  shown: readonly ScoredDiagnosis[],
): GlobalFlag[] {
  const isAlarming = shown.some(row => row.alert_level === 'critical' || row.alert_level === 'high')
  return flags.filter(flag => {
    if (NEEDS_FLAGS.has(flag)) return isAlarming
    const diseases = PROTOCOL_FLAG_DISEASES[flag]
    return !diseases || shown.some(row => diseases.includes(row.disease_id))
  })
}
