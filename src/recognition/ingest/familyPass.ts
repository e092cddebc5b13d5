import { detectDocumentFamily } from '../families/detectDocumentFamily'
import type { DocumentFamilyResult } from '../families/documentFamily'
import { type CaptureSession, nextPassId } from '../fusion/capturePass'
import { draftRank, emptyIdentityDraft, type IdentityDraft } from '../identityDraft'
import { lineEvidence } from './ocrEvidence'

/** The family names the document, unless a reading that is as sure has named it. */
function baseWithFamily(base: IdentityDraft | null, found: DocumentFamilyResult): IdentityDraft {
  const { family, category, label, notes } = found
  const ofFamily: IdentityDraft = {
    ...emptyIdentityDraft(),
    source: 'viz',
    category,
    docLabel: label,
    confidence: 'extracted',
    notes: [...notes],
    extra: { family },
  }
  if (!base || draftRank(base) < draftRank(ofFamily)) return ofFamily
  const isUnnamed =
    base.category === 'none' || (base.category === 'other' && base.source !== 'barcode')
  return isUnnamed ? ofFamily : { ...base, extra: { family, ...base.extra } }
}

/** Adds what was found on a vaccination certificate, boarding pass, bag tag or ticket. */
export function addFamilyPass(
  session: CaptureSession,
  found: DocumentFamilyResult,
  prefix: string,
  weight = 1,
) {
  const { family, label, values } = found
  if (values.length > 0) {
    const id = nextPassId(session, prefix)
    const method = `${prefix}-${family}`
    session.passes.push({ id, source: 'viz', method, weight, session: session.session, values })
    for (const { key, value, confidence } of values) {
      session.evidence.push({ kind: 'kv', text: value, key, label, confidence, pass: id })
    }
  }
  session.base = baseWithFamily(session.base, found)
}

const LIVE_TEXT_WEIGHT = 0.6

/** Adds the text of the live camera, which is read for the document families only. */
export function ingestLiveText(
  session: CaptureSession,
  texts: string[],
  label: string,
): DocumentFamilyResult | null {
  if (texts.length === 0) return null
  const prefix = `live-${label}`
  const lines = texts.map(text => ({ text, engine: 'live' }))
  session.evidence.push(...lineEvidence(lines, prefix))
  const found = detectDocumentFamily(texts)
  if (found) addFamilyPass(session, found, prefix, LIVE_TEXT_WEIGHT)
  return found
}
