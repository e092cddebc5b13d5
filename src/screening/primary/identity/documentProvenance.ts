import type { TravelDocumentType } from '@/records/kinds/codes'
import type { ScreeningProvenance } from '@/records/kinds/primaryScreening'
import type { ScannedDocument } from './scannedDocument'

/** Where the values that the officer did not type came from. */
export interface AutofillSources {
  identity: 'SCAN' | 'PASTE' | null
  origin: 'BOARDING_PASS' | 'CARRY' | null
  conveyance: 'BOARDING_PASS' | 'CARRY' | null
  contact: 'RETURNING' | null
}

interface ProvenanceInput {
  doc?: ScannedDocument | null
  departureAirport?: string | null
  sources?: Partial<AutofillSources>
  /** Since the officer's first input on this traveller. */
  sinceInputMs?: number | null
}

export declare function documentTypeOf(
  document: ScannedDocument,
  mode?: 'SCAN' | 'PASTE',
): TravelDocumentType
export declare function documentCheckOf(
  doc: ScannedDocument | null | undefined,
): ScreeningProvenance['document_check']
export declare function documentProvenanceFields(
  input: ProvenanceInput,
): Omit<ScreeningProvenance, 'capture_method'>
