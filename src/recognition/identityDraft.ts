import type { DraftSource, EvidenceItem, FieldDecision, FieldEvidence } from './fieldEvidence'

export type DocumentCategory =
  | 'passport'
  | 'visa'
  | 'national_id'
  | 'travel_document'
  | 'refugee_document'
  | 'residence_permit'
  | 'driving_licence'
  | 'voter_card'
  | 'health_certificate'
  | 'digital_credential'
  | 'boarding_pass'
  | 'birth_certificate'
  | 'other'
  | 'none'

/** How far a draft's content is proven, by rank: the strongest draft of a capture leads. */
const CONFIDENCE_RANK = {
  'chip-verified': 7,
  chip: 6,
  validated: 5,
  extracted: 3,
  unverified: 3,
  manual: 2,
  none: 0,
}
export type DraftConfidence = keyof typeof CONFIDENCE_RANK

/**
 * Who the traveller is and which document was shown, as every reader proposes it. States are
 * three-letter codes; dates are YYYY-MM-DD, with 00 for what the document does not give.
 */
export interface IdentityDraft {
  source: DraftSource
  category: DocumentCategory
  /** The document's name as the officer sees it. */
  docLabel: string
  issuingState: string | null
  issuingA2: string | null
  documentNumber: string | null
  surname: string | null
  givenNames: string | null
  /** The whole name, when a reader has it in one piece. */
  fullName: string | null
  sex: 'M' | 'F' | 'X' | null
  dateOfBirth: string | null
  nationality: string | null
  dateOfExpiry: string | null
  personalNumber: string | null
  confidence: DraftConfidence
  /** Outcome of each check that was made. */
  checks: Record<string, boolean>
  /** Messages for the officer, in display order. */
  notes: string[]
  rawPayload: string | null
  rawFormat: string | null
  mrzLines: string[] | null
  nameTruncated: boolean
  faceBase64: string | null
  /** What the chip's own checks found. */
  verification: Record<string, unknown> | null
  extra: Record<string, string>
  /** Known once a capture session has been fused, as `decisions`. */
  fields: Record<string, FieldEvidence> | null
  evidence: EvidenceItem[]
  session: string | null
  passIds: string[]
  decisions: Record<string, FieldDecision> | null
}

export function emptyIdentityDraft(): IdentityDraft {
  return {
    source: 'none',
    category: 'none',
    docLabel: 'No document',
    issuingState: null,
    issuingA2: null,
    documentNumber: null,
    surname: null,
    givenNames: null,
    fullName: null,
    sex: null,
    dateOfBirth: null,
    nationality: null,
    dateOfExpiry: null,
    personalNumber: null,
    confidence: 'none',
    checks: {},
    notes: [],
    rawPayload: null,
    rawFormat: null,
    mrzLines: null,
    nameTruncated: false,
    faceBase64: null,
    verification: null,
    extra: {},
    fields: null,
    evidence: [],
    session: null,
    passIds: [],
    decisions: null,
  }
}

/** On the draft of a code that no decoder knows: all it says is a guess. */
export const UNKNOWN_CODE_NOTE = 'Unrecognised text payload recorded verbatim.'

export const isGuess = ({ notes }: IdentityDraft) => notes.includes(UNKNOWN_CODE_NOTE)

const GUESS_RANK = 1

export const draftRank = (draft: IdentityDraft): number =>
  isGuess(draft) ? GUESS_RANK : CONFIDENCE_RANK[draft.confidence]

/** Tells two captures of one document by the same holder. */
export function identityKey(draft: IdentityDraft): string {
  const number = (draft.documentNumber ?? '').toUpperCase().replace(/[^A-Z0-9]/g, '')
  return [draft.category, draft.issuingState, number, draft.dateOfBirth].join('|')
}

export const hasName = ({ surname, givenNames, fullName }: IdentityDraft) =>
  Boolean(surname || givenNames || fullName)

export function draftDisplayName({ fullName, givenNames, surname }: IdentityDraft): string {
  return fullName || [givenNames, surname].filter(Boolean).join(' ') || '—'
}

/** What capture passes copy from a draft; readers may add the fields that the draft itself lacks. */
export const DRAFT_PASS_FIELDS = [
  'surname',
  'givenNames',
  'fullName',
  'nativeName',
  'sex',
  'dateOfBirth',
  'nationality',
  'issuingState',
  'documentNumber',
  'personalNumber',
  'dateOfExpiry',
  'dateOfIssue',
  'placeOfBirth',
  'address',
]

/** The identity fields of a draft that hold a text, in their fixed order. */
export function draftFieldTexts(draft: IdentityDraft): { key: string; value: string }[] {
  const values = new Map<string, unknown>(Object.entries(draft))
  return DRAFT_PASS_FIELDS.flatMap(key => {
    const value = values.get(key)
    return typeof value === 'string' && value ? [{ key, value }] : []
  })
}
