import { editFusedField, makeFieldEvidence } from '@/recognition/fieldEvidence'
import { ingestOfficerValue } from '@/recognition/fusion/captureSession'
import { fuseSession } from '@/recognition/fusion/fuseSession'
import { hasName, type IdentityDraft } from '@/recognition/identityDraft'
import { applyOfficerFamily, officerFamilyOf } from '../documentFamily'
import { currentScan } from '../engine/documentScan'
import { cap } from '../engine/state'
import { capApp } from '../settings/captureApp'

const CHIP_EXTRAS = ['chipState', 'nfcMs', 'dataGroups']

/** The notes that each fusion writes anew. */
export const isFusionNote = (note: string) => note.startsWith('Fusion:')

/** What a chip has proven, or failed to prove, no later reading changes. */
function chipVerdictOf(shown: IdentityDraft, fused: IdentityDraft): Partial<IdentityDraft> {
  const { verification, confidence, source } = shown
  if (!verification) return confidence.startsWith('chip') ? { confidence } : {}
  const chipExtras = Object.entries(shown.extra).filter(([key]) => CHIP_EXTRAS.includes(key))
  return { confidence, source, extra: { ...fused.extra, ...Object.fromEntries(chipExtras) } }
}

const unreadField = () =>
  makeFieldEvidence({ agreement: { agree: 0, total: 0 }, session: cap.session })

/** Lays the officer's word over a fresh fusion: the family chosen for `shown`, and every edit. */
export function withOfficersWord(fused: IdentityDraft, shown: IdentityDraft): IdentityDraft {
  const { edits } = currentScan()
  const fields = { ...fused.fields }
  const draft = { ...fused, fields }
  const family = officerFamilyOf(shown)
  if (family) applyOfficerFamily(draft, family)

  for (const [key, value] of edits) {
    fields[key] = editFusedField(fields[key] ?? unreadField(), value, capApp.officer?.id ?? null)
    Object.assign(draft, { [key]: value })
  }
  // Whoever shows a name prefers the whole one, which the review has no input for.
  if (edits.get('surname') || edits.get('givenNames')) draft.fullName = null
  if (draft.source === 'none' && hasName(draft)) draft.source = draft.confidence = 'manual'
  return draft
}

/** Fuses anew what has been read of the shown draft's document. */
export function refreshDraft() {
  const shown = cap.draft
  if (!shown) return
  const fused = fuseSession(currentScan().session)
  const kept = {
    faceBase64: shown.faceBase64,
    verification: shown.verification,
    notes: [...new Set([...fused.notes, ...shown.notes.filter(note => !isFusionNote(note))])],
  }
  cap.draft = withOfficersWord({ ...fused, ...kept, ...chipVerdictOf(shown, fused) }, shown)
}

/** Null clears the field. */
export function officerEdit(key: string, value: string | null) {
  // An input may report its change while its review goes away: that is not the next traveller's.
  if (!cap.draft) return
  const { edits, session } = currentScan()
  edits.set(key, value)
  ingestOfficerValue(session, key, value)
  refreshDraft()
}

/** Choosing another reading counts as typing it. */
export const pickAlternative = (key: string, value: string) => officerEdit(key, value)

export function chooseFamily(id: string) {
  if (!cap.draft) return
  const draft = { ...cap.draft }
  applyOfficerFamily(draft, id)
  cap.draft = draft
}

/** Shows a value while it is typed; `officerEdit` makes it count. */
export function typeIntoDraft(key: string, value: string | null) {
  if (cap.draft) cap.draft = { ...cap.draft, [key]: value }
}
