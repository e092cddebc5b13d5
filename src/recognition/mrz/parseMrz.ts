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
  number: { printed: string; check: string }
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
  const { layout, lines, nameField, number, birth, expiry, passesComposite } = fields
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
    number: { printed: span(line, 1, 9), check: span(line, 10) },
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
  return toReading({
    ...fields,
    layout: 'TD3',
    optionalData: fillerToBlanks(optionalData),
    optionalDataHolds: mrzCheckHolds(optionalData, optionalCheck),
    passesComposite: compositeTest(fields.number.check + rest.join(''), span(second, 44)),
  })
}

/** Two lines of 36: a larger card or a small visa. */
export function parseTd2(lines: string[]): MrzReading | null {
  const [first = '', second = ''] = lines
  if (!/^[IACVP]/.test(first)) return null
  const fields = { lines, nameField: span(first, 6, 36), ...secondLineFields(second) }
  if (first.startsWith('V')) return toReading({ ...fields, ...visaFields('MRV-B', second) })

  const optionalData = span(second, 29, 35)
  const rest = [fields.birth.withCheck, fields.expiry.withCheck, optionalData]
  return toReading({
    ...fields,
    layout: 'TD2',
    optionalData: fillerToBlanks(optionalData),
    optionalDataHolds: true,
    passesComposite: compositeTest(fields.number.check + rest.join(''), span(second, 36)),
  })
}

function compositeTest(afterNumber: string, check: string) {
  const checkDigit = toMrzDigits(check)
  return (number: string) => mrzCheckHolds(number + afterNumber, checkDigit)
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
export function td1Number(firstLine: string) {
  const start = span(firstLine, 6, 14)
  const check = span(firstLine, 15)
  const [continuation = ''] = span(firstLine, 16, 30).split('<')
  if (check !== '<' || continuation.length < 2) return { printed: start, check }
  return { printed: start + continuation.slice(0, -1), check: continuation.slice(-1) }
}

/** Three lines of 30: a card. */
export function parseTd1(lines: string[]): MrzReading | null {
  const [first = '', second = '', third = ''] = lines
  if (!/^[IAC]/.test(first)) return null
  const number = td1Number(first)
  const birth = datedField(second, 1)
  const expiry = datedField(second, 9)
  const moreData = span(second, 19, 29)
  const check = toMrzDigits(span(second, 30))

  function passesComposite(candidate: string) {
    const filler = candidate.length > 9 ? '<' : ''
    const afterNumber = first.slice(5 + candidate.length + filler.length)
    const upperLine = candidate.slice(0, 9) + filler + candidate.slice(9) + afterNumber
    return mrzCheckHolds(upperLine + birth.withCheck + expiry.withCheck + moreData, check)
  }

  return toReading({
    layout: 'TD1',
    lines,
    nameField: third,
    number,
    nationality: span(second, 16, 18),
    birth,
    sex: span(second, 8),
    expiry,
    optionalData: `${fillerToBlanks(span(first, 16, 30))}|${fillerToBlanks(moreData)}`,
    optionalDataHolds: true,
    passesComposite,
  })
}
