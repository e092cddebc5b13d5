/*
 * Turns one reading of a machine-readable zone into an identity draft. The reading's fields are
 * laid over an empty draft, so what a zone does not tell keeps its empty value. The document's
 * kind follows from its issuer or holder where these decide it, otherwise from its code and
 * layout.
 */
import { alpha2ForStateCode, canonicalStateCode } from '@/reference/states'
import { type DocumentCategory, emptyIdentityDraft, type IdentityDraft } from '../identityDraft'
import { expandMrzDate } from './mrzDates'
import type { MrzReading } from './mrzReading'

interface DocumentKind {
  category: DocumentCategory
  docLabel: string
}

const PASSPORT_LABELS = new Map([
  ['PD', 'Diplomatic passport'],
  ['PS', 'Service/official passport'],
  ['PO', 'Service/official passport'],
])

/**
 * Must be asked before `kindByCode`: "P" with nationality XXB is a refugee document here, where
 * the code alone would make it a passport. Null leaves the choice to the code.
 */
function kindByHolder(reading: MrzReading, code: string): DocumentKind | null {
  if (code === 'P' && reading.issuingState === 'UNO') {
    return { category: 'travel_document', docLabel: 'UN laissez-passer' }
  }
  if (reading.nationality === 'XXA') {
    return { category: 'refugee_document', docLabel: 'Stateless person travel document' }
  }
  if (reading.nationality === 'XXB' || reading.nationality === 'XXC') {
    return {
      category: 'refugee_document',
      docLabel: 'Refugee travel document (1951 Convention)',
    }
  }
  return null
}

function kindByCode(code: string, layout: string): DocumentKind {
  if (code.startsWith('P')) {
    return { category: 'passport', docLabel: PASSPORT_LABELS.get(code) ?? 'Passport' }
  }
  // The layout marks a visa even if the code does not start with V; codes in P are already gone by
  // here.
  if (code.startsWith('V') || layout.startsWith('MRV')) {
    return { category: 'visa', docLabel: 'Visa' }
  }
  if (code.startsWith('I')) return { category: 'national_id', docLabel: 'Identity card' }
  if (/^[AC]/.test(code)) {
    return { category: 'travel_document', docLabel: 'Travel document / permit' }
  }
  // An empty code gives way to the layout, as in "MRZ document (TD1)".
  return { category: 'other', docLabel: `MRZ document (${code || layout})` }
}

function notesOn({ nameTruncated, valid }: MrzReading): string[] {
  return [
    nameTruncated && 'Name may be truncated in the MRZ — confirm against the printed name.',
    !valid && 'One or more MRZ check digits failed — fields highlighted need confirmation.',
  ].filter(note => note !== false)
}

/**
 * Empty strings become null. Only a TD3 zone yields a personal number: a TD1 card joins two fields
 * with "|", so its optional data would count as filled even when both are empty. The source "chip"
 * sets the confidence whatever the checks say, while the notes still follow them.
 */
export function draftFromMrz(reading: MrzReading, source: 'mrz' | 'chip' = 'mrz'): IdentityDraft {
  const code = reading.documentCode.toUpperCase()
  const proven = reading.valid ? 'validated' : 'extracted'
  return {
    ...emptyIdentityDraft(),
    source,
    ...(kindByHolder(reading, code) ?? kindByCode(code, reading.layout)),
    issuingState: canonicalStateCode(reading.issuingState),
    issuingA2: alpha2ForStateCode(reading.issuingState),
    documentNumber: reading.documentNumber || null,
    surname: reading.surname || null,
    givenNames: reading.givenNames || null,
    sex: reading.sex,
    dateOfBirth: expandMrzDate(reading.dateOfBirth, 'dob'),
    nationality: canonicalStateCode(reading.nationality),
    dateOfExpiry: expandMrzDate(reading.dateOfExpiry, 'expiry'),
    personalNumber: (reading.layout === 'TD3' && reading.optionalData) || null,
    confidence: source === 'chip' ? 'chip' : proven,
    checks: { ...reading.checks },
    notes: notesOn(reading),
    mrzLines: reading.lines,
    nameTruncated: reading.nameTruncated,
    extra: { layout: reading.layout },
  }
}
