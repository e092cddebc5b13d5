/*
 * Declares the two steps of matching a passport with a self-screening: passMatchPayload makes an
 * identity from a scanned document and its lines, or null, and matchSelfScreening accepts that
 * result as it is, null included.
 */
import type { UserId } from '@/records/kinds/codes'
import type { ScannedDocument } from './scannedDocument'

/** A passport's identity as its machine-readable zone proves it. */
export interface ProvenIdentity {
  document_number: string
  nationality: string
  /** YYYY-MM-DD */
  date_of_birth: string
}

/**
 * Only 'one' carries a public_ref, so match has to be checked before the reference is read.
 */
export type PassMatch = { match: 'one'; public_ref: string } | { match: 'none' | 'many' }

interface MatchOptions {
  baseUrl: string | undefined
  userId: UserId | null | undefined
  timeoutMs?: number
}

export declare function passMatchPayload(
  doc: ScannedDocument | null | undefined,
  lines: readonly string[] | null | undefined,
): ProvenIdentity | null
export declare function matchSelfScreening(
  identity: ProvenIdentity | null,
  options: MatchOptions,
): Promise<PassMatch | null>
