import type { ScannedDocument } from '../scannedDocument'
import { typedDocument } from './typedDocument'

const PLAIN_NAME = /^[\p{L}\p{M}'’ .,-]{1,150}$/u
const NAME_WORD = /^[\p{L}\p{M}'’-]{2,}$/u

const MAX_LINE_LENGTH = 80
/** The printed words of a document that no name begins with. */
const LABEL =
  /^(?:SURNAME|GIVEN|NAMES?|NATIONALITY|SEX|DATE|TYPE|CODE|PASSPORT|REPUBLIC|REPUBLIQUE)\b/i

interface NameLine {
  words: string[]
  score: number
}

/** Documents print the holder's name in capitals, so such a line outweighs any other. */
function readNameLine(line: string): NameLine | null {
  if (/[\d</]/.test(line) || line.length > MAX_LINE_LENGTH || LABEL.test(line)) return null
  const words = line.split(/\s+/).filter(word => NAME_WORD.test(word))
  if (words.length < 2) return null
  const isInCapitals = words.every(word => word === word.toUpperCase())
  return { words, score: words.length * (isInCapitals ? 10 : 1) + line.length / 10 }
}

/** Reads a bare name, or the line that looks most like one in the printed text of a document. */
export function parsePlainNamePaste(text: string): ScannedDocument | null {
  if (PLAIN_NAME.test(text)) return typedDocument('PLAIN', { name: text })

  const lines = text.split(/\r?\n|\r/).map(line => readNameLine(line.trim()))
  const [best] = lines.filter(line => line !== null).sort((a, b) => b.score - a.score)
  if (!best) return null
  const [surname, ...givenNames] = best.words
  const given = givenNames.join(' ')
  return typedDocument('OCR_RESCUE', { name: `${given} ${surname}`, surname, given })
}
