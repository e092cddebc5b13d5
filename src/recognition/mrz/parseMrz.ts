import {
  fillerToBlanks,
  mrzCheckHolds,
  mrzDistance,
  toMrzDigits,
  toMrzLetters,
  withoutFiller,
} from './characters'
import { chooseDocumentNumber } from './documentNumber'
import type { MrzChecks, MrzLayout, MrzReading } from './mrzReading'

/** The characters from one position to another, counted from 1 as the standard does. */
const span = (line: string, from: number, to = from) => line.slice(from - 1, to)

const stateCode = (text: string) => withoutFiller(toMrzLetters(text))

function splitMrzName(field: string) {
  const doubled = field.indexOf('<<')
  const end = doubled >= 0 ? doubled : field.indexOf('<')
  if (doubled < 0 && end <= 0) return { surname: fillerToBlanks(field), givenNames: '' }
  return {
    surname: fillerToBlanks(field.slice(0, end)),
    givenNames: fillerToBlanks(field.slice(end)),
  }
}

function readSex(character: string): MrzReading['sex'] {
  return character === 'M' || character === 'F' || character === 'X' ? character : null
}

/** A field cut out of the zone with its check character, both read as digits. */
function datedField(line: string, from: number) {
  const text = toMrzDigits(span(line, from, from + 5))
  const check = toMrzDigits(span(line, from + 6))
  return { text, withCheck: text + check, holds: mrzCheckHolds(text, check) }
}

interface MrzFields {
  layout: MrzLayout
  lines: string[]
  nameField: string
  nationality: string
  birth: ReturnType<typeof datedField>
  sex: string
  expiry: ReturnType<typeof datedField>
  optionalData: string
  optionalDataHolds: boolean
  /** Whether the composite check holds with a number; null where the layout has none. */
  passesComposite: ((number: string) => boolean) | null
}

function toReading(fields: MrzFields): MrzReading {
  const { layout, lines, nameField, birth, expiry, passesComposite } = fields
  const number = printedNumber(layout, lines)
  const [firstLine = ''] = lines
  const documentCode = withoutFiller(span(firstLine, 1, 2))
  const issuingState = stateCode(span(firstLine, 3, 5))
  const kept = chooseDocumentNumber({
    ...number,
    issuerCode: issuingState,
    documentCode,
    passesComposite,
  })

  const checks: MrzChecks = {
    documentNumber: kept.holds,
    dateOfBirth: birth.holds,
    dateOfExpiry: expiry.holds,
    optionalData: fields.optionalDataHolds,
    composite: passesComposite?.(kept.number) ?? true,
  }
  const { optionalData: _, ...needed } = checks
  const score = Object.values(needed).filter(Boolean).length
  const isHeavilyRepaired = mrzDistance(number.printed, kept.number) > 1

  return {
    layout,
    lines,
    documentCode,
    issuingState,
    ...splitMrzName(nameField),
    nameTruncated: !nameField.endsWith('<'),
    documentNumber: withoutFiller(kept.number),
    nationality: stateCode(fields.nationality),
    dateOfBirth: birth.text,
    dateOfExpiry: expiry.text,
    sex: readSex(fields.sex),
    optionalData: fields.optionalData,
    checks,
    valid: score === 4 && !isHeavilyRepaired && !kept.byComposite,
    score,
    source: 'manual',
    documentNumberAlternatives: kept.alternatives,
    ...(kept.byComposite && { numberChosenByComposite: true }),
  }
}

/** The second line of passports, larger cards and visas; they differ after the expiry date. */
function secondLineFields(line: string) {
  return {
    nationality: span(line, 11, 13),
    birth: datedField(line, 14),
    sex: span(line, 21),
    expiry: datedField(line, 22),
  }
}

/** Two lines of 44: a passport or a large visa. */
export function parseTd3(lines: string[]): MrzReading | null {
  const [first = '', second = ''] = lines
  if (!/^[PVIAC]/.test(first)) return null
  const fields = { lines, nameField: span(first, 6, 44), ...secondLineFields(second) }
  if (first.startsWith('V')) return toReading({ ...fields, ...visaFields('MRV-A', second) })

  const optionalData = span(second, 29, 42)
  const optionalCheck = span(second, 43).replace('K', '<')
  const rest = [fields.birth.withCheck, fields.expiry.withCheck, optionalData, optionalCheck]
  const check = toMrzDigits(span(second, 44))
  return toReading({
    ...fields,
    layout: 'TD3',
    optionalData: fillerToBlanks(optionalData),
    optionalDataHolds: mrzCheckHolds(optionalData, optionalCheck),
    passesComposite: number => mrzCheckHolds(number + span(second, 10) + rest.join(''), check),
  })
}

/** Two lines of 36: a larger card or a small visa. */
export function parseTd2(lines: string[]): MrzReading | null {
  const [first = '', second = ''] = lines
  if (!/^[IACVP]/.test(first)) return null
  const fields = { lines, nameField: span(first, 6, 36), ...secondLineFields(second) }
  if (first.startsWith('V')) return toReading({ ...fields, ...visaFields('MRV-B', second) })

  const optionalData = span(second, 29, 35)
  const dates = fields.birth.withCheck + fields.expiry.withCheck
  const check = toMrzDigits(span(second, 36))
  return toReading({
    ...fields,
    layout: 'TD2',
    optionalData: fillerToBlanks(optionalData),
    optionalDataHolds: true,
    passesComposite(candidate) {
      const [start, rest] = placeCardNumber(candidate, optionalData)
      return mrzCheckHolds(start + span(second, 10) + dates + rest, check)
    },
  })
}

function visaFields(layout: 'MRV-A' | 'MRV-B', secondLine: string) {
  return {
    layout,
    optionalData: fillerToBlanks(secondLine.slice(28)),
    optionalDataHolds: true,
    passesComposite: null,
  }
}

/**
 * A card's number has nine places. A longer one goes on in the optional data, up to the filler,
 * and its check character comes last.
 */
function cardNumber(start: string, check: string, optionalData: string) {
  const [continuation = ''] = optionalData.split('<')
  if (check !== '<' || continuation.length < 2) return { printed: start, check }
  return { printed: start + continuation.slice(0, -1), check: continuation.slice(-1) }
}

/** The nine places and the optional data of a card, as they would read with this number. */
function placeCardNumber(number: string, optionalData: string): [string, string] {
  const continuation = number.slice(9)
  return [number.slice(0, 9), continuation + optionalData.slice(continuation.length)]
}

/** The document number and its check character as they stand in the lines, filler included. */
export function printedNumber(layout: MrzLayout, [first = '', second = '']: string[]) {
  if (layout === 'TD1') return cardNumber(span(first, 6, 14), span(first, 15), span(first, 16, 30))
  const continuation = layout === 'TD2' ? span(second, 29, 35) : ''
  return cardNumber(span(second, 1, 9), span(second, 10), continuation)
}

/** Three lines of 30: a card. */
export function parseTd1(lines: string[]): MrzReading | null {
  const [first = '', second = '', third = ''] = lines
  if (!/^[IAC]/.test(first)) return null
  const optionalData = span(first, 16, 30)
  const birth = datedField(second, 1)
  const expiry = datedField(second, 9)
  const moreData = span(second, 19, 29)
  const check = toMrzDigits(span(second, 30))

  function passesComposite(candidate: string) {
    const [start, rest] = placeCardNumber(candidate, optionalData)
    const upperLine = start + span(first, 15) + rest
    return mrzCheckHolds(upperLine + birth.withCheck + expiry.withCheck + moreData, check)
  }

  return toReading({
    layout: 'TD1',
    lines,
    nameField: third,
    nationality: span(second, 16, 18),
    birth,
    sex: span(second, 8),
    expiry,
    optionalData: `${fillerToBlanks(optionalData)}|${fillerToBlanks(moreData)}`,
    optionalDataHolds: true,
    passesComposite,
  })
}
