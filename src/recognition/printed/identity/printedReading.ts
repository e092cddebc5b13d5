import { alpha2ForStateCode } from '@/reference/states'
import { emptyIdentityDraft, type IdentityDraft } from '../../identityDraft'
import type { PrintedPage } from '../printedPage'

export interface PrintedIdentityReading {
  draft: IdentityDraft
  /** How much was found: a card that gives its headers and a sure number reaches 10. */
  score: number
  /** The state whose number marks the holder as its citizen. */
  citizenOf?: string
}

const NO_LABEL = emptyIdentityDraft().docLabel

/** Sets the issuer where none is known. */
function setIssuer({ draft }: PrintedIdentityReading, a3: string | null | undefined) {
  if (!a3 || draft.issuingState) return
  draft.issuingState = a3
  draft.issuingA2 = alpha2ForStateCode(a3)
}

/** What the headers alone say. */
export function readHeaders({ issuer, kind }: PrintedPage): PrintedIdentityReading {
  const category = kind?.category ?? (issuer ? 'national_id' : 'none')
  const named = issuer && category === 'national_id' ? issuer : kind
  const reading: PrintedIdentityReading = {
    draft: {
      ...emptyIdentityDraft(),
      source: 'viz',
      confidence: 'extracted',
      category,
      docLabel: named?.label ?? NO_LABEL,
    },
    score: (issuer ? 2 : 0) + (kind ? 2 : 0),
  }
  setIssuer(reading, issuer?.a3)
  return reading
}

export interface FoundNumber {
  number: string
  /** The document's name, should the headers give none. */
  label: string
  points: number
  /** The state that issues such numbers. */
  state?: string | null
}

export function setDocumentNumber(reading: PrintedIdentityReading, found: FoundNumber) {
  const { draft } = reading
  draft.documentNumber = found.number
  reading.score += found.points
  setIssuer(reading, found.state)
  if (draft.category === 'none') draft.category = 'national_id'
  if (draft.docLabel === NO_LABEL) draft.docLabel = found.label
}

/** The holder's national number, on a document that has another of its own. */
export function setPersonalNumber(reading: PrintedIdentityReading, found: FoundNumber) {
  reading.draft.personalNumber = found.number
  reading.score += found.points
  setIssuer(reading, found.state)
}
