import type { DiseaseId } from './diseaseIds'

/**
 * Diseases whose fatality rate is that of patients in care, because treatment changes it most. For
 * all others it tells the course without treatment.
 */
export const FATALITY_WITH_TREATMENT: readonly DiseaseId[] = [
  'cholera',
  'lassa_fever',
  'meningococcal_meningitis',
  'dengue_severe',
  'malaria_uncomplicated',
  'malaria_severe',
  'typhoid_fever',
  'dog_bite_rabies_exposure',
  'anthrax_cutaneous',
  'brucellosis',
  'shigellosis_dysentery',
  'awd_non_cholera',
  'sari',
  'severe_pneumonia_under5',
]
