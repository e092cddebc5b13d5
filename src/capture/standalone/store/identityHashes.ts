/*
 * Turns an identity draft into SHA-256 keys for the document and for the person, or null where the
 * draft has too little to tell them by.
 */
import { sha256HexOfText } from '@/recognition/identifiers'
import { type IdentityDraft, identityKey } from '@/recognition/identityDraft'

/** The same for every capture of one document. */
export async function dedupeHashOf(draft: IdentityDraft): Promise<string | null> {
  return draft.documentNumber ? sha256HexOfText(identityKey(draft)) : null
}

/**
 * NFKD splits an accent off its letter and the filter drops it: "Lefèvre" gives "LEFEVRE".
 */
const bare = (text: string | null) =>
  (text ?? '')
    .normalize('NFKD')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')

/** The same for one person, from whichever document. */
export async function personIdOf(draft: IdentityDraft): Promise<string | null> {
  const { surname, givenNames, fullName, dateOfBirth, documentNumber } = draft
  const names = `${bare(surname)}|${bare(givenNames || fullName)}`
  // The separator alone is one character, so anything longer means that a name is left.
  if (names.length > 1 && dateOfBirth) {
    return sha256HexOfText(`person:${names}|${dateOfBirth}|${bare(draft.nationality)}`)
  }
  if (!documentNumber) return null
  return sha256HexOfText(`doc:${bare(draft.issuingState)}|${bare(documentNumber)}`)
}
