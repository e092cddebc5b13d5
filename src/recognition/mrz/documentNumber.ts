import {
  mrzCheckHolds,
  mrzDistance,
  replaceAt,
  toMrzDigits,
  toMrzLetters,
  withoutFiller,
} from './characters'
import { type IssuerNumberPattern, issuerNumberPattern } from './issuerNumberPattern'

/** What each character may have been before it was misread, likeliest first. */
const MRZ_CONFUSIONS = new Map([
  ['O', '0QD'],
  ['0', 'ODQ'],
  ['I', '1L'],
  ['1', 'IL'],
  ['L', '1I'],
  ['S', '5'],
  ['5', 'S'],
  ['B', '8'],
  ['8', 'B'],
  ['Z', '2'],
  ['2', 'Z'],
  ['G', '6'],
  ['6', 'G'],
  ['T', '7'],
  ['7', 'T'],
  ['K', '<'],
  ['<', 'K'],
  ['D', '0O'],
  ['Q', '0O'],
])

/** Tells whether the line's composite check holds with this number; visas have no such check. */
type CompositeTest = ((number: string) => boolean) | null

interface PrintedNumber {
  /** As printed, filler included. */
  printed: string
  /** Its check character as printed. */
  check: string
  issuerCode: string
  documentCode: string
  passesComposite: CompositeTest
}

interface NumberChoice {
  /** Filler included. */
  number: string
  holds: boolean
  /** Chosen only because it alone satisfies the composite check. */
  byComposite: boolean
  alternatives: string[]
}

function singleChanges(printed: string): string[] {
  const changes = [...printed].flatMap((character, index) =>
    [...(MRZ_CONFUSIONS.get(character) ?? '')].map(other => replaceAt(printed, index, other)),
  )
  const misreadFiller = [...printed].flatMap((character, index) =>
    /[LEC]/.test(character) && /^<*$/.test(printed.slice(index + 1))
      ? [replaceAt(printed, index, '<')]
      : [],
  )
  return [...changes, ...misreadFiller]
}

const digitCount = (text: string) => text.replace(/[^0-9]/g, '').length

/** Readings of a printed number whose check digit holds, closest to the print first. */
function documentNumberCandidates(printed: string, check: string): string[] {
  const splits = Array.from({ length: printed.length + 1 }, (_, at) => {
    return toMrzLetters(printed.slice(0, at)) + toMrzDigits(printed.slice(at))
  })
  const readings = [
    printed,
    toMrzDigits(printed),
    toMrzLetters(printed),
    ...splits,
    ...singleChanges(printed),
  ]
  const checkDigit = toMrzDigits(check)
  return [...new Set(readings)]
    .filter(reading => mrzCheckHolds(reading, checkDigit))
    .sort(
      (a, b) => mrzDistance(printed, a) - mrzDistance(printed, b) || digitCount(b) - digitCount(a),
    )
}

/** The places of its letters and digits: two numbers of one shape have their filler alike. */
const shapeOf = (number: string) => number.replace(/[^<]/g, '#')

const matches = ({ pattern }: IssuerNumberPattern, number: string) =>
  pattern.test(number.replace(/<+$/, ''))

/** Drops what the issuer never prints; without a known form, numbers of the printed shape lead. */
function filterNumberCandidates(
  candidates: string[],
  printed: string,
  form: IssuerNumberPattern | undefined,
): string[] {
  if (form) {
    return candidates.filter(
      number => matches(form, number) || (!form.strict && number === printed),
    )
  }
  const isAlike = (number: string) => shapeOf(number) === shapeOf(printed)
  return [...candidates.filter(isAlike), ...candidates.filter(number => !isAlike(number))]
}

/** The only candidate that is close to the print and satisfies the composite check. */
function soleCompositeCandidate(
  candidates: string[],
  { printed, passesComposite }: PrintedNumber,
): string | undefined {
  const passing = candidates.filter(
    number => mrzDistance(printed, number) <= 1 && passesComposite?.(number),
  )
  return passing.length === 1 ? passing[0] : undefined
}

/** Puts the composite check's only candidate first when the closest reading fails that check. */
function preferCompositeCandidate(candidates: string[], source: PrintedNumber) {
  const [first] = candidates
  const sole = soleCompositeCandidate(candidates, source)
  if (!first || !sole || source.passesComposite?.(first)) return { candidates, byComposite: false }
  return {
    candidates: [sole, ...candidates.filter(number => number !== sole)],
    byComposite: true,
  }
}

function keepNumber(
  candidates: string[],
  source: PrintedNumber,
  form: IssuerNumberPattern | undefined,
): { number: string; holds: boolean } {
  const { printed, passesComposite } = source
  const [first] = candidates
  const asPrinted = { number: printed, holds: false }

  if (printed.startsWith('<') || !first) return asPrinted
  if (!form && shapeOf(first) !== shapeOf(printed)) return asPrinted
  if (first === printed) return { number: printed, holds: true }
  if (passesComposite && !passesComposite(first)) {
    return form && !matches(form, printed) ? { number: first, holds: false } : asPrinted
  }

  const isSound = (number: string) =>
    mrzDistance(printed, number) <= 1 && (!passesComposite || passesComposite(number))
  const isOnlySound = isSound(first) && candidates.filter(isSound).length === 1
  return { number: first, holds: isOnlySound }
}

/** Repairs a misread number as far as the check digits and the issuer's known form allow. */
export function chooseDocumentNumber(source: PrintedNumber): NumberChoice {
  const form = issuerNumberPattern(source.issuerCode, source.documentCode)
  const readings = documentNumberCandidates(source.printed, source.check)
  const plausible = filterNumberCandidates(readings, source.printed, form)
  const { candidates, byComposite } = preferCompositeCandidate(plausible, source)

  const { number, holds } = keepNumber(candidates, source, form)
  const others = candidates.filter(candidate => candidate !== number).map(withoutFiller)
  return {
    number,
    holds,
    byComposite: byComposite && number === candidates[0],
    alternatives: [...new Set(others)].filter(other => other !== withoutFiller(number)),
  }
}
