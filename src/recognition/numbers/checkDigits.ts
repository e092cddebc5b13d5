export const isDigits = (text: string) => /^\d+$/.test(text)

export const digitAt = (text: string, index: number) => text.charCodeAt(index) - 48

/** The number that `length` digits from `start` write. */
export const numberAt = (text: string, start: number, length = 2) =>
  Number(text.slice(start, start + length))

/** 0 to 9 for the digits, 10 to 35 for the letters. */
export const base36Values = (text: string) =>
  [...text].map(character => Number.parseInt(character, 36))

export const sumOf = (values: number[]) => values.reduce((sum, value) => sum + value, 0)

/** The weights `first`, `first` - 1 and so on down to `last`. */
export const weightsDown = (first: number, last: number) =>
  Array.from({ length: first - last + 1 }, (_, index) => first - index)

/** Values beyond the weights count for nothing. */
export const weightedSum = (values: number[], weights: number[]) =>
  sumOf(weights.map((weight, index) => weight * (values[index] ?? 0)))

export const weightedDigitSum = (text: string, weights: number[]) =>
  sumOf(weights.map((weight, index) => weight * digitAt(text, index)))

/** What a sum lacks to the next multiple of the modulus. */
export const complement = (sum: number, modulus: number) => (modulus - (sum % modulus)) % modulus

/** Digit by digit, so that it is exact also for numbers that no double holds. */
export const decimalRemainder = (digits: string, modulus: number) =>
  [...digits].reduce((remainder, digit) => (remainder * 10 + Number(digit)) % modulus, 0)

/** The key of the Belgian and French numbers: 1 to 97. */
export const mod97Key = (digits: string) => 97 - decimalRemainder(digits, 97)

/** Every second value from the right counts twice, less 9 when that makes more than 9. */
export function luhnSum(values: number[]): number {
  const doubled = (value: number) => (value > 4 ? value * 2 - 9 : value * 2)
  return sumOf(values.map((value, index) => ((values.length - index) % 2 ? value : doubled(value))))
}

export const luhnValid = (text: string) => isDigits(text) && luhnSum(base36Values(text)) % 10 === 0

/** The multiplication table of the dihedral group D5. */
const VERHOEFF_PRODUCTS = [
  '0123456789',
  '1234067895',
  '2340178956',
  '3401289567',
  '4012395678',
  '5987604321',
  '6598710432',
  '7659821043',
  '8765932104',
  '9876543210',
].join('')
const VERHOEFF_PERMUTATIONS = [
  '0123456789',
  '1576283094',
  '5803796142',
  '8916043527',
  '9453126870',
  '4286573901',
  '2793806415',
  '7046913258',
].join('')

export function verhoeffValid(text: string): boolean {
  if (!isDigits(text)) return false
  let product = 0
  for (const [position, digit] of base36Values(text).reverse().entries()) {
    const permuted = digitAt(VERHOEFF_PERMUTATIONS, (position % 8) * 10 + digit)
    product = digitAt(VERHOEFF_PRODUCTS, product * 10 + permuted)
  }
  return product === 0
}

/** ISO/IEC 7064 MOD 11,10, of a text that is known to be digits. */
export const mod11_10Valid = (digits: string) =>
  base36Values(digits).reduce((value, digit) => ((((value || 10) * 2) % 11) + digit) % 10, 5) === 1

/** The check of EAN-13: weights 1 and 3 in turn from the right. */
export function gs1Mod10Valid(text: string): boolean {
  const weights = [...text].map((_, index) => ((text.length - index) % 2 ? 1 : 3))
  return isDigits(text) && weightedDigitSum(text, weights) % 10 === 0
}
