/*
 * Turns a parsed machine-readable zone or a chip read into a capture pass: field values with their
 * raw text, checks and repair counts. A chip read is first reshaped as a zone reading and takes
 * the same path as a printed one. The chip's proofs are then added to the zone's fields, the
 * weight is lowered if integrity fails, and the values of the optional extras follow. No state is
 * kept here, but each pass takes its id from the session.
 */
import {
  type CapturedValue,
  type CapturePass,
  type CaptureSession,
  nextPassId,
} from './capturePass'
import type { FieldCheck } from './fieldEvidence'
import { mrzDistance, withoutFiller } from './mrz/characters'
import type { ChipExtras, ChipRead } from './mrz/chipRead'
import { draftFromMrz } from './mrz/draftFromMrz'
import type { MrzReading } from './mrz/mrzReading'

/** How many characters of each checked field differ from the print; zero needed no repair. */
function repairCounts({ layout, lines, documentNumber, ...dates }: MrzReading) {
  const [first = '', second = ''] = lines
  const isCard = layout === 'TD1'
  // A number of more than nine characters continues on a card's first line after position 14,
  // which holds no character of it and is skipped. With twelve characters, `continued` is 3, and
  // positions 5 to 13 are joined with 15 to 17.
  const continued = Math.max(0, documentNumber.length - 9)
  const number = isCard ? first.slice(5, 14) + first.slice(15, 15 + continued) : second.slice(0, 9)
  const birth = isCard ? second.slice(0, 6) : second.slice(13, 19)
  const expiry = isCard ? second.slice(8, 14) : second.slice(21, 27)
  return {
    documentNumber: mrzDistance(withoutFiller(number), documentNumber),
    dateOfBirth: mrzDistance(birth, dates.dateOfBirth),
    dateOfExpiry: mrzDistance(expiry, dates.dateOfExpiry),
  }
}

/** The fields of a machine-readable zone, each with the check that vouches for it. */
export function mrzPass(
  session: CaptureSession,
  reading: MrzReading,
  method: string,
  sessionId: string | null,
  weight = 1,
): CapturePass {
  const source = reading.source === 'chip' ? 'chip' : 'mrz'
  const draft = draftFromMrz(reading, source)
  const repairs = repairCounts(reading)
  const ownCheck = (ok: boolean): FieldCheck[] => [{ name: 'mrz-check-digit', ok }]
  // These fields have no check digit of their own in the zone, so they carry the composite result
  // instead, and no repair count.
  const inComposite = (key: string, value: string | null, raw: string | null): CapturedValue => {
    return { key, value, raw, checks: [{ name: 'mrz-composite', ok: reading.checks.composite }] }
  }
  const date = (key: 'dateOfBirth' | 'dateOfExpiry'): CapturedValue => ({
    key,
    value: draft[key],
    raw: reading[key],
    checks: ownCheck(reading.checks[key]),
    repairs: repairs[key],
  })
  return {
    id: nextPassId(session, method),
    source,
    method,
    weight,
    session: sessionId,
    values: [
      inComposite('surname', draft.surname, reading.surname),
      inComposite('givenNames', draft.givenNames, reading.givenNames),
      inComposite('sex', draft.sex, reading.sex),
      date('dateOfBirth'),
      date('dateOfExpiry'),
      inComposite('nationality', draft.nationality, reading.nationality),
      inComposite('issuingState', draft.issuingState, reading.issuingState),
      {
        key: 'documentNumber',
        value: draft.documentNumber,
        raw: reading.documentNumber,
        checks: ownCheck(reading.checks.documentNumber),
        alternatives: reading.documentNumberAlternatives,
        repairs: repairs.documentNumber,
      },
      {
        key: 'personalNumber',
        value: draft.personalNumber,
        raw: reading.optionalData,
        checks: ownCheck(reading.checks.optionalData),
      },
      { key: 'documentCode', value: reading.documentCode || null },
    ],
  }
}

/** A chip holds the zone as it was printed, so there is nothing to check or to mend in it. */
function chipReading({ raw, ...zone }: ChipRead['dg1']): MrzReading {
  return {
    ...zone,
    layout: raw.length > 80 ? 'TD3' : 'TD1',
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
  // Null, undefined and text of another form match nothing and give null. Only the form is tested,
  // not the calendar: 20261399 would become 2026-13-99.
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
  // Empty values are dropped, so an absent field yields no entry. Only an explicit false fails the
  // check; an undefined integrity counts as ok.
  const checked = (fields: Record<string, string | null | undefined>, integrity?: boolean) =>
    Object.entries(fields).flatMap(([key, value]) => {
      if (!value) return []
      return [{ key, value, raw: value, checks: [{ name: 'sod-hash', ok: integrity !== false }] }]
    })
  return [...checked(holder, extras.integrity), ...checked(document, extras.dg12Integrity)]
}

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
  const proofs = [
    { name: 'sod-hash', ok: passiveAuth.integrity },
    { name: 'ds-signature', ok: passiveAuth.signerOk },
  ]
  // The document code comes without checks, hence the fallback to an empty list. The extras do not
  // pass through here: they bring their own digest check and carry no signature check.
  const values = pass.values.map(value => ({
    ...value,
    checks: [...(value.checks ?? []), ...proofs],
  }))
  // A key can occur twice in the values, since the extras may also hold a birth date and a
  // personal number. The weight depends on integrity alone and covers the extras too; a failed
  // signer shows only in the checks.
  return {
    ...pass,
    weight: passiveAuth.integrity ? pass.weight : BROKEN_CHIP_WEIGHT,
    values: [...values, ...(extras ? extraValues(extras) : [])],
  }
}
