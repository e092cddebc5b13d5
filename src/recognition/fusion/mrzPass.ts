/*
 * Builds capture passes from a machine-readable zone, whether it was read by camera or from a
 * chip. Each field gets its cleaned value, its raw text, the checks that cover it and the number
 * of mended characters. A chip's zone is first given the shape of an ordinary reading, so it takes
 * the same path; the outcome of the chip's authentication and the values of its additional data
 * are then added on top.
 */
import type { FieldCheck } from '../fieldEvidence'
import { mrzDistance, withoutFiller } from '../mrz/characters'
import type { ChipExtras, ChipRead } from '../mrz/chipRead'
import { draftFromMrz } from '../mrz/draftFromMrz'
import type { MrzLayout, MrzReading } from '../mrz/mrzReading'
import { printedNumber } from '../mrz/parseMrz'
import {
  type CapturedValue,
  type CapturePass,
  type CaptureSession,
  nextPassId,
} from './capturePass'

/** The check that vouches for each field: its own digit, or the one over the whole zone. */
function mrzFieldChecks({ checks }: MrzReading): Map<string, FieldCheck[]> {
  const ownDigit = (ok: boolean) => [{ name: 'mrz-check-digit', ok }]
  const composite = [{ name: 'mrz-composite', ok: checks.composite }]
  return new Map([
    ['documentNumber', ownDigit(checks.documentNumber)],
    ['dateOfBirth', ownDigit(checks.dateOfBirth)],
    ['dateOfExpiry', ownDigit(checks.dateOfExpiry)],
    ['personalNumber', ownDigit(checks.optionalData)],
    ['surname', composite],
    ['givenNames', composite],
    ['sex', composite],
    ['nationality', composite],
    ['issuingState', composite],
  ])
}

/** How many printed characters of a field had to be mended; the other fields are never mended. */
function mrzRepairCounts(reading: MrzReading): Map<string, number> {
  const { layout, documentNumber, dateOfBirth, dateOfExpiry } = reading
  // Cards of layout TD1 have birth and expiry at the start of line two, at 0 to 5 and 8 to 13; the
  // other layouts have them at 13 to 18 and 21 to 26. The distance between these printed
  // characters and the reading's value is the number of repairs. A missing second line counts as
  // empty text.
  const [, second = ''] = reading.lines
  const isCard = layout === 'TD1'
  const number = printedNumber(layout, reading.lines).printed
  const birth = isCard ? second.slice(0, 6) : second.slice(13, 19)
  const expiry = isCard ? second.slice(8, 14) : second.slice(21, 27)
  return new Map([
    ['documentNumber', mrzDistance(withoutFiller(number), documentNumber)],
    ['dateOfBirth', mrzDistance(birth, dateOfBirth)],
    ['dateOfExpiry', mrzDistance(expiry, dateOfExpiry)],
  ])
}

/** The fields of a machine-readable zone as one reading. */
export function mrzPass(
  session: CaptureSession,
  reading: MrzReading,
  method: string,
  sessionId: string | null,
  weight = 1,
): CapturePass {
  const source = reading.source === 'chip' ? 'chip' : 'mrz'
  const draft = draftFromMrz(reading, source)
  const checks = mrzFieldChecks(reading)
  const repairs = mrzRepairCounts(reading)
  const field = (key: string, value: string | null, raw: string | null): CapturedValue => {
    // Fields without an entry, such as documentCode, get no checks and zero repairs.
    return { key, value, raw, checks: checks.get(key) ?? [], repairs: repairs.get(key) ?? 0 }
  }
  return {
    id: nextPassId(session, method),
    source,
    method,
    weight,
    session: sessionId,
    values: [
      field('surname', draft.surname, reading.surname),
      field('givenNames', draft.givenNames, reading.givenNames),
      field('sex', draft.sex, reading.sex),
      field('dateOfBirth', draft.dateOfBirth, reading.dateOfBirth),
      field('dateOfExpiry', draft.dateOfExpiry, reading.dateOfExpiry),
      field('nationality', draft.nationality, reading.nationality),
      field('issuingState', draft.issuingState, reading.issuingState),
      {
        ...field('documentNumber', draft.documentNumber, reading.documentNumber),
        alternatives: reading.documentNumberAlternatives,
      },
      field('personalNumber', draft.personalNumber, reading.optionalData),
      field('documentCode', reading.documentCode || null, reading.documentCode),
    ],
  }
}

function chipLayout(zone: string): MrzLayout {
  // Bars separate the lines. Two lines of 44 with their bar make 89 characters, which is over 80
  // and gives TD3.
  const lengths = zone.split('|').map(line => line.length)
  if (lengths.length === 3) return 'TD1'
  if (lengths.join() === '36,36') return 'TD2'
  return zone.length > 80 ? 'TD3' : 'TD1'
}

/** A chip holds the zone as it was printed, so there is nothing to check or to mend in it. */
function chipReading({ raw, ...zone }: ChipRead['dg1']): MrzReading {
  return {
    ...zone,
    layout: chipLayout(raw),
    lines: raw.split('|'),
    nameTruncated: false,
    checks: {
      documentNumber: true,
      dateOfBirth: true,
      dateOfExpiry: true,
      optionalData: true,
      composite: true,
    },
    valid: true,
    score: 4,
    source: 'chip',
    documentNumberAlternatives: [],
  }
}

/** YYYYMMDD as YYYY-MM-DD. */
function chipDate(text: string | null | undefined): string | null {
  // '19800512' becomes '1980-05-12'. Text of any other shape, or none, leaves year undefined and
  // gives null; only the digits are counted, not whether the date exists.
  const [, year, month, day] = /^(\d{4})(\d{2})(\d{2})$/.exec(text ?? '') ?? []
  return year ? `${year}-${month}-${day}` : null
}

function extraValues(extras: ChipExtras): CapturedValue[] {
  const holder = {
    fullName: extras.fullName,
    otherNames: extras.otherNames,
    personalNumber: extras.personalNumber,
    placeOfBirth: extras.placeOfBirth,
    address: extras.permanentAddress,
    dateOfBirth: chipDate(extras.fullDateOfBirth),
  }
  const document = {
    issuingAuthority: extras.issuingAuthority,
    dateOfIssue: chipDate(extras.dateOfIssue),
  }
  // Holder and document values come with separate digest results, hence the two calls. Only an
  // explicit false fails the check; an absent result passes. Empty values are left out altogether.
  const checked = (fields: Record<string, string | null | undefined>, integrity?: boolean) =>
    Object.entries(fields).flatMap(([key, value]) => {
      if (!value) return []
      return [{ key, value, raw: value, checks: [{ name: 'sod-hash', ok: integrity !== false }] }]
    })
  return [...checked(holder, extras.integrity), ...checked(document, extras.dg12Integrity)]
}

/**
 * Compare the weight of 1 that a zone has by default.
 */
const BROKEN_CHIP_WEIGHT = 0.3

/** The chip's fields; when its digests do not match, they weigh little and prove nothing. */
export function chipPass(
  session: CaptureSession,
  { dg1, passiveAuth, protocol }: ChipRead,
  extras: ChipExtras | null,
  sessionId: string | null,
): CapturePass {
  const method = `chip-${protocol.toLowerCase()}`
  const pass = mrzPass(session, chipReading(dg1), method, sessionId)
  // These are appended to the zone's own checks, so each zone value carries both outcomes. The
  // additional values aren't given them, because extraValues has already attached the result for
  // their own data.
  const proofs = [
    { name: 'sod-hash', ok: passiveAuth.integrity },
    { name: 'ds-signature', ok: passiveAuth.signerOk },
  ]
  const values = pass.values.map(value => ({
    ...value,
    checks: [...(value.checks ?? []), ...proofs],
  }))
  // The reduced weight covers the whole pass, additional values included, and depends on the
  // digests alone: a failed signature shows only in the checks. Birth date and personal number can
  // occur twice, once from each part of the chip.
  return {
    ...pass,
    weight: passiveAuth.integrity ? pass.weight : BROKEN_CHIP_WEIGHT,
    values: [...values, ...(extras ? extraValues(extras) : [])],
  }
}
