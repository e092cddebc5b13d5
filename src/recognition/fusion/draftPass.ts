/*
 * Turns one identity draft into the two forms a capture keeps: a pass whose values carry
 * confidence and checks, and flat evidence items that name a pass by its id. Both take the draft's
 * field texts first and its non-empty extras after them. Each function returns its result and
 * leaves adding it to the session to the caller.
 */
import type { DraftSource, EvidenceItem } from '../fieldEvidence'
import { draftFieldTexts, type IdentityDraft } from '../identityDraft'
import {
  type CapturedValue,
  type CapturePass,
  type CaptureSession,
  nextPassId,
} from './capturePass'

const EXTRA_FACTOR = 0.9

/** A whole draft as one reading: its identity fields, then what else the reader found. */
export function draftPass(
  session: CaptureSession,
  draft: IdentityDraft,
  source: DraftSource,
  method: string,
  sessionId: string | null,
  confidence = 0.7,
): CapturePass {
  const checks = new Map(Object.entries(draft.checks))
  const fields = draftFieldTexts(draft).map(({ key, value }): CapturedValue => {
    const ok = checks.get(key)
    // A field without a check gets an empty list, not a passed check, so that the rules asking for
    // a held check don't count it as valid.
    const ownChecks = ok === undefined ? [] : [{ name: `${method}-check`, ok }]
    return { key, value, raw: value, confidence, checks: ownChecks }
  })
  const extras = Object.entries(draft.extra)
    .filter(([key, value]) => value && key !== 'layout' && key !== 'ocrText')
    .map(([key, value]) => ({ key, value, raw: value, confidence: confidence * EXTRA_FACTOR }))
  return {
    id: nextPassId(session, method),
    source,
    method,
    session: sessionId,
    values: [...fields, ...extras],
  }
}

/** What a draft read, item by item, for the record of the capture. */
export function draftEvidence(
  draft: IdentityDraft,
  kind: EvidenceItem['kind'],
  pass: string,
): EvidenceItem[] {
  const extras = Object.entries(draft.extra).filter(([key, value]) => value && key !== 'ocrText')
  return [
    ...draftFieldTexts(draft).map(({ key, value }) => ({ kind, text: value, key, pass })),
    ...extras.map(([key, text]) => ({ kind, text, key, pass })),
    ...(draft.mrzLines ?? []).map(text => ({ kind: 'mrz' as const, text, key: 'mrzLine', pass })),
  ]
}
