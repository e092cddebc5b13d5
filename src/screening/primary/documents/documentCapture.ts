import type { BcbpLeg, BcbpParseResult } from '@/recognition/services/bcbp'
import type { ScannedDocument } from './scannedDocument'

export interface HealthPassCapture {
  kind: 'health_pass'
  /** Of a traveller's self-screening pass. */
  token: string
}

/** Any identity document, not only a passport. */
export interface IdentityCapture {
  kind: 'passport'
  doc: ScannedDocument
  /** The lines of its machine-readable zone. */
  mrz: string[] | null
}

export interface BoardingPassCapture {
  kind: 'bcbp'
  /** Given names first; may be empty. */
  name: string
  /** Alpha-2 code of the country of the first leg's departure. */
  origin_country: string | null
  data: Extract<BcbpParseResult, { ok: true }>['data']
  legs: BcbpLeg[]
  first_leg: BcbpLeg | null
  scan: { source: 'FOLIOSCAN'; format: string | null; flight_date_status: 'year-unverified' }
}

/** What the document scanner hands to the capture form. */
export type DocumentCaptureResult = HealthPassCapture | IdentityCapture | BoardingPassCapture
