import type { IdentityDraft } from '../identityDraft'
import { mrzCheckDigit, withoutFiller } from '../mrz/characters'
import type { ChipExtras, ChipRead } from '../mrz/chipRead'
import { draftFromMrz } from '../mrz/draftFromMrz'
import type { MrzReading } from '../mrz/mrzReading'
import { printedNumber } from '../mrz/parseMrz'
import { readMrz } from '../mrz/readMrz'
import {
  type CapturePass,
  type CaptureSession,
  isSameCaptureSession,
  newCaptureSession,
  nextPassId,
  offerBase,
} from './capturePass'
import { draftEvidence } from './draftPass'
import { fuseSession } from './fuseSession'
import { chipPass, mrzPass } from './mrzPass'

/** Adds a reading of the live camera; one of another capture is ignored. */
export function ingestLiveMrz(session: CaptureSession, reading: MrzReading) {
  if (!isSameCaptureSession(session, reading.session)) return
  addZonePass(session, reading, mrzPass(session, reading, 'mrz-live', session.session))
}

/** Adds the pass of a zone, with the evidence and the draft of its reading. */
export function addZonePass(session: CaptureSession, reading: MrzReading, pass: CapturePass) {
  const draft = draftFromMrz(reading)
  session.passes.push(pass)
  session.evidence.push(...draftEvidence(draft, 'mrz', pass.id))
  offerBase(session, draft)
}

/** Whether enough of a zone's check digits hold to take it for one. */
export const isUsableZone = ({ valid, score }: MrzReading) => valid || score >= 2

/** Adds the chip's data; a second read of the chip takes the place of the first. */
export function ingestChip(session: CaptureSession, chip: ChipRead, extras: ChipExtras | null) {
  const pass = chipPass(session, chip, extras, session.session)
  session.chip = chip
  session.passes = [...session.passes.filter(({ source }) => source !== 'chip'), pass]
  for (const { key, value } of pass.values) {
    if (value) session.evidence.push({ kind: 'chip', text: value, key, pass: pass.id })
  }
}

/** Adds what the officer typed for one field. */
export function ingestOfficerValue(session: CaptureSession, key: string, value: string | null) {
  session.passes.push({
    id: nextPassId(session, 'officer'),
    source: 'manual',
    method: 'officer',
    session: session.session,
    values: [{ key, value, raw: value, confidence: 1 }],
  })
}

/** The document number as printed, and whether it stands without a repair. */
export function mrzDocumentNumberCheck({ layout, lines, documentNumber }: MrzReading) {
  const { printed, check } = printedNumber(layout, lines)
  const no = withoutFiller(printed)
  const holds = /^\d$/.test(check) && mrzCheckDigit(printed) === Number(check)
  return { no, holds: holds && no === documentNumber }
}

/** A typed number is never silently repaired: it stays, its check fails, the repair is offered. */
export function asTyped(reading: MrzReading): MrzReading {
  const { no, holds } = mrzDocumentNumberCheck(reading)
  if (holds) return reading
  const others = [reading.documentNumber, ...reading.documentNumberAlternatives]
  return {
    ...reading,
    documentNumber: no,
    documentNumberAlternatives: others.filter(number => number !== no),
    checks: { ...reading.checks, documentNumber: false },
    valid: false,
  }
}

/** The traveller in a typed or pasted machine-readable zone, or null when it holds none. */
export function draftFromTypedMrz(text: string): IdentityDraft | null {
  const reading = readMrz(text)
  if (!reading || !isUsableZone(reading)) return null
  const session = newCaptureSession(null)
  ingestLiveMrz(session, asTyped(reading))
  const draft = fuseSession(session)
  return { ...draft, source: 'manual', notes: [...draft.notes, 'MRZ typed/pasted by officer.'] }
}
