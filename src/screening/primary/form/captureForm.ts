import type { TravelDirection, TravelDocumentType } from '@/records/kinds/codes'
import type { CaptureStep } from '../steps'

/** The traveller on the form, but for the journey and the chosen symptoms. */
export interface CaptureForm {
  direction: TravelDirection | null
  gender: 'MALE' | 'FEMALE' | null
  /** °C as typed. */
  temp: string
  /** 1 symptomatic, 0 no symptoms, null not answered. */
  symptoms: 1 | 0 | null
  name: string
  // Out of the applied document; empty without one.
  /** Alpha-2. */
  _passport_nationality: string
  _passport_doc_number: string
  _passport_doc_type: TravelDocumentType | ''
  /** YYYY-MM-DD */
  _passport_dob_iso: string
  _passport_age_years: number | null
  _capture_method: 'SCAN' | 'PASTE' | ''
}

export function captureFormDefaults(): CaptureForm {
  return {
    direction: null,
    gender: null,
    temp: '',
    symptoms: null,
    name: '',
    _passport_nationality: '',
    _passport_doc_number: '',
    _passport_doc_type: '',
    _passport_dob_iso: '',
    _passport_age_years: null,
    _capture_method: '',
  }
}

/** What is wrong with a field, and `tempWarn`: a reading to verify, which blocks nothing. */
export type FieldErrors = Partial<
  Record<'direction' | 'gender' | 'name' | 'symptoms' | 'temp' | 'tempWarn', string>
>

export const DIRECTION_OPTIONS: readonly { value: TravelDirection; label: string }[] = [
  { value: 'ENTRY', label: '→ Entry' },
  { value: 'EXIT', label: '← Exit' },
  { value: 'TRANSIT', label: '⇌ Transit' },
]

export const STEP_TITLES: Readonly<Record<CaptureStep, string>> = {
  who: 'Traveller',
  journey: 'Journey',
  contact: 'Contact in Kavelia',
  health: 'Health check',
}

/** For reading only: what the officer may look up before answering. */
export const WHO_SYMPTOM_GROUPS: readonly { group: string; signs: readonly string[] }[] = [
  {
    group: 'Respiratory (ILI/SARI)',
    signs: ['Fever ≥38°C', 'Cough', 'Difficulty breathing', 'Sore throat', 'Runny nose'],
  },
  {
    group: 'Gastrointestinal (AWD)',
    signs: [
      'Vomiting',
      'Watery diarrhoea',
      'Bloody diarrhoea',
      'Abdominal pain',
      'Dehydration signs',
    ],
  },
  {
    group: 'Haemorrhagic (VHF)',
    signs: [
      'Unexplained bleeding',
      'Bloody stool',
      'Bleeding gums',
      'Blood in vomit',
      'Bruising/petechiae',
    ],
  },
  {
    group: 'Neurological',
    signs: [
      'Altered consciousness',
      'Seizures',
      'Neck stiffness',
      'Paralysis/weakness',
      'Severe headache',
    ],
  },
  {
    group: 'Skin / Mucosal',
    signs: [
      'Rash',
      'Jaundice (yellow eyes)',
      'Skin lesions/vesicles',
      'Swollen lymph nodes',
      'Conjunctivitis (red eyes)',
    ],
  },
  {
    group: 'Systemic / General',
    signs: [
      'Severe fatigue/prostration',
      'Night sweats',
      'Muscle/joint pain',
      'Significant weight loss',
      'Swelling (face/limbs)',
    ],
  },
]
