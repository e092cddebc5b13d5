import type { TravelDocumentType } from '@/records/kinds/codes'

/** How far one value is proven: by the document itself, by the officer's typing, or not. */
export type FieldStatus = 'verified' | 'typed' | 'read' | 'missing'

export type DocumentField = 'name' | 'sex' | 'nationality' | 'document_number' | 'dob' | 'expiry'

export type ScannedSex = 'MALE' | 'FEMALE' | 'OTHER' | ''

/** The check digits of a machine-readable zone; `valid` when the whole zone stands. */
export interface DocumentChecksums {
  documentNo: boolean
  dob: boolean
  expiry: boolean
  composite: boolean
  valid: boolean
}

/** A traveller's identity on its way from a document or a pasted text into the capture form. */
export interface ScannedDocument {
  /** Layout of the machine-readable zone, or the kind of reading: "TD3", "FOLIOSCAN_VIZ", "KV". */
  format: string
  name: string
  surname: string
  given: string
  given_names: string
  sex: ScannedSex
  /** YYYY-MM-DD or empty, as `expiry_iso`. */
  dob_iso: string
  nationality_iso3: string
  passport_no: string
  expiry_iso: string
  source: string
  /** Null without a machine-readable zone. */
  checksums: DocumentChecksums | null
  field_status: Record<DocumentField, FieldStatus>
  warnings: string[]
  needs_manual_check: boolean

  // Known of documents only, not of typed text:
  document_number?: string
  document_code?: string
  document_type?: TravelDocumentType
  document_label?: string
  issuing_country?: string
  confidence_label?: string
  document_number_alternatives?: string[]
}
