import type { DraftSource, EvidenceItem, FieldCheck } from '../fieldEvidence'
import { draftRank, type IdentityDraft } from '../identityDraft'
import type { ChipRead } from '../mrz/chipRead'

/** One field as one reading gave it. */
export interface CapturedValue {
  key: string
  value: string | null
  raw?: string | null
  confidence?: number
  checks?: FieldCheck[]
  /** What else the reader took it for. */
  alternatives?: string[]
  /** Characters that the reader had to mend. */
  repairs?: number
}

/** All fields of one reading: a frame's zone, a barcode, the chip, the officer's entry. */
export interface CapturePass {
  id: string
  source: DraftSource
  method: string
  weight?: number
  session: string | null
  /** Passes of one photo share it and count as one frame. */
  frame?: string
  /** What a code of an unknown kind may mean: it counts only where no reader knows better. */
  isGuess?: boolean
  values: CapturedValue[]
}

/** One capture: one traveller, one document, many readings. */
export interface CaptureSession {
  session: string | null
  /** In the order of arrival. */
  passes: CapturePass[]
  evidence: EvidenceItem[]
  /** The best whole draft so far. */
  base: IdentityDraft | null
  chip: ChipRead | null
  /** The codes that were read already: a camera sees one again in every frame. */
  seenBarcodes: Set<string>
  seq: number
}

export function newCaptureSession(session: string | null): CaptureSession {
  return {
    session,
    passes: [],
    evidence: [],
    base: null,
    chip: null,
    seenBarcodes: new Set(),
    seq: 0,
  }
}

export function nextPassId(session: CaptureSession, prefix: string): string {
  session.seq += 1
  return `${prefix}-${session.seq}`
}

/** Makes a draft the base when it is better proven; of equal ones the first stays. */
export function offerBase(session: CaptureSession, draft: IdentityDraft) {
  if (!session.base || draftRank(draft) > draftRank(session.base)) session.base = draft
}

/** A side without a session id accepts any. */
export function isSameCaptureSession(session: CaptureSession, id: string | null | undefined) {
  return !session.session || !id || session.session === id
}

export function passesOfSession(passes: CapturePass[], session: string | null): CapturePass[] {
  return passes.filter(pass => !session || !pass.session || pass.session === session)
}
