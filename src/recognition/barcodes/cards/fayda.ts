import type { IdentityDraft } from '../../identityDraft'
import { barcodeDraft, setIssuingState, sexOf, upperOrNull } from '../barcodeDraft'

const FAYDA_TEXT = /^(.*?):DLT:(.*?):V:(\d+):G:([MFmf]):A:(\d+):D:(\d{4}\/\d{2}\/\d{2}):SIGN:/s
/** So short a text is a placeholder, not a picture. */
const PLACEHOLDER_FACE_LENGTH = 100

/** Ethiopia's digital ID: a face, the holder's facts and a signature in one text. */
export function decodeFayda(text: string): IdentityDraft | null {
  const match = FAYDA_TEXT.exec(text)
  if (!match) return null
  const [, face = '', name = '', version = '', sex, documentNumber = '', birth = ''] = match
  const hasFace = face.length > PLACEHOLDER_FACE_LENGTH
  const label = 'Ethiopia Fayda digital ID (QR v4)'
  return {
    ...setIssuingState(barcodeDraft(label, 'digital_credential', 'FAYDA_V4', text), 'ETH'),
    nationality: 'ETH',
    fullName: upperOrNull(name.trim()),
    sex: sexOf(sex),
    documentNumber,
    dateOfBirth: birth.replaceAll('/', '-'),
    faceBase64: hasFace ? face.replaceAll('-', '+').replaceAll('_', '/') : null,
    extra: { version, faceFormat: 'image/webp' },
    notes: ['RS256 signature present — NOT verified offline (NIDP public key not bundled).'],
  }
}
