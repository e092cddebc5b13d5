/*
 * Prepares what a review shows about a traveller beyond the fields: the chip's photo as a data
 * address, and tags for the chip's verdict and the companion. The tags take their text and tone
 * from the same verdict table that graded the chip.
 */
import type { IdentityDraft } from '@/recognition/identityDraft'
import { looseText } from '@/records/values'
import { captureText } from '../../captureText'
import { cap } from '../../engine/state'
import type { DraftTag } from '../../screens/review/draftFacts'
import { CHIP_VERDICTS } from '../chip/chipResult'
import type { RecordRow } from '../store/recordRow'

/** The holder's photo from the chip, as an address. */
export function facePicture({ faceBase64 }: IdentityDraft): string | null {
  const named = cap.nfc.face?.mime
  // A type that is missing or not an image falls back to JPEG.
  const type = named?.startsWith('image/') ? named : 'image/jpeg'
  return faceBase64 ? `data:${type};base64,${faceBase64}` : null
}

export function standaloneTags(draft: IdentityDraft, companionOf: RecordRow | null): DraftTag[] {
  const tags: DraftTag[] = []
  const state = looseText(draft.verification?.state)
  const verdict = CHIP_VERDICTS.get(state)
  // A state without a verdict is shown as it stands, as a warning, rather than hidden.
  if (verdict) tags.push({ text: captureText(verdict.note), tone: verdict.tone })
  else if (state) tags.push({ text: state, tone: 'warning' })
  if (companionOf) {
    const name = companionOf.given_names || companionOf.full_name || companionOf.surname || ''
    tags.push({ text: `${captureText('companionOf')} ${name}`, tone: 'info' })
  }
  return tags
}
