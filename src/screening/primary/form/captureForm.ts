import type { TravelDirection, TravelDocumentType } from '@/records/kinds/codes'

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

const DIRECTION_OPTIONS: readonly { value: TravelDirection; label: string }[] = [
  { value: 'ENTRY', label: '→ Entry' },
  { value: 'EXIT', label: '← Exit' },
  { value: 'TRANSIT', label: '⇌ Transit' },
]

/** Only airports have travellers who change planes; a post without a type may be one. */
export function directionsAt(poeType: unknown) {
  const hasTransit = typeof poeType !== 'string' || !poeType || /airport/i.test(poeType)
  return DIRECTION_OPTIONS.filter(({ value }) => value !== 'TRANSIT' || hasTransit)
}
