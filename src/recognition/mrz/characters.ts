const CHECK_WEIGHTS = [7, 3, 1]

function characterValue(character: string) {
  if (/[0-9]/.test(character)) return Number(character)
  return /[A-Z]/.test(character) ? character.charCodeAt(0) - 55 : 0
}

export function mrzCheckDigit(text: string): number {
  let sum = 0
  for (const [index, character] of [...text].entries()) {
    sum += characterValue(character) * (CHECK_WEIGHTS[index % 3] ?? 0)
  }
  return sum % 10
}

/** A filler in the place of the check digit belongs to an empty field. */
export function mrzCheckHolds(text: string, check: string): boolean {
  if (/^[0-9]$/.test(check)) return mrzCheckDigit(text) === Number(check)
  return check === '<' && /^<*$/.test(text)
}

const DIGIT_OF = new Map(
  Object.entries({ O: 0, Q: 0, D: 0, I: 1, L: 1, Z: 2, S: 5, B: 8, G: 6, T: 7 }),
)
const LETTER_OF = new Map(Object.entries({ 0: 'O', 1: 'I', 2: 'Z', 5: 'S', 8: 'B', 6: 'G' }))

/** Reads letters as the digits that they are mistaken for. */
export function toMrzDigits(text: string): string {
  return text.replace(/[A-Z]/g, letter => String(DIGIT_OF.get(letter) ?? letter))
}

/** Reads digits as the letters that they are mistaken for. */
export function toMrzLetters(text: string): string {
  return text.replace(/[0-9]/g, digit => LETTER_OF.get(digit) ?? digit)
}

export function withoutFiller(text: string): string {
  return text.replaceAll('<', '')
}

/** Filler as single blanks. */
export function fillerToBlanks(text: string): string {
  return text.replace(/<+/g, ' ').trim()
}

/** Differing places, each surplus character counted as one. */
export function mrzDistance(a: string, b: string): number {
  const common = Math.min(a.length, b.length)
  let distance = Math.abs(a.length - b.length)
  for (let index = 0; index < common; index += 1) {
    if (a[index] !== b[index]) distance += 1
  }
  return distance
}

export function replaceAt(text: string, index: number, character: string): string {
  return text.slice(0, index) + character + text.slice(index + 1)
}
