import { detectDocumentFamily } from '@/recognition/families/detectDocumentFamily'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { foldForMatching } from '@/recognition/textMatching'

type Holder = Partial<Pick<IdentityDraft, 'surname' | 'givenNames' | 'fullName' | 'documentNumber'>>

const nameWords = ({ surname, givenNames, fullName }: Holder): string[] =>
  foldForMatching(fullName || `${surname ?? ''} ${givenNames ?? ''}`).match(/\p{L}+/gu) ?? []

const bareNumber = ({ documentNumber }: Holder) =>
  (documentNumber ?? '').toUpperCase().replace(/[^A-Z0-9]/g, '')

const isKnown = (holder: Holder) => nameWords(holder).length > 0 || bareNumber(holder) !== ''

/** Null when the two readings have neither a name nor a number in common to tell by. */
function isSameHolder(one: Holder, other: Holder): boolean | null {
  const numbers = [one, other].map(bareNumber)
  const areNumbered = numbers.every(Boolean)
  // One of the names may be misread.
  if (areNumbered && numbers[0] === numbers[1]) return true
  const [short = [], long = []] = [one, other].map(nameWords).sort((a, b) => a.length - b.length)
  // A certificate may give the number of another document of its holder.
  if (short.length > 0) return short.every(word => long.includes(word))
  return areNumbered ? false : null
}

function holderOf(lines: string[]): Holder {
  const values = detectDocumentFamily(lines)?.values ?? []
  return Object.fromEntries(values.map(({ key, value }) => [key, value]))
}

/**
 * The live texts, oldest first, that are of the photographed document. Once another holder was in
 * view, a text that names nobody may be that one's too.
 */
export function textsOfPhotographed(texts: string[][], photo: IdentityDraft): string[][] {
  const holders = texts.map(holderOf)
  const photographed = [...holders, photo].findLast(isKnown) ?? photo
  const areSame = holders.map(holder => isSameHolder(holder, photographed))
  const wasOtherInView = areSame.includes(false)
  return texts.filter((_, index) => areSame[index] || !wasOtherInView)
}
