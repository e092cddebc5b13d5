import { findStateByCode } from '@/reference/states'
import { issuerNumberPattern } from '../mrz/issuerNumberPattern'
import { poeToday } from '../poeClock'

export const DATE_FIELDS = ['dateOfBirth', 'dateOfExpiry', 'dateOfIssue']
const CODE_FIELDS = ['documentNumber', 'personalNumber', 'nationality', 'issuingState', 'sex']

export const TRAVEL_FIELDS = [
  'flight',
  'seat',
  'pnr',
  'flightDate',
  'ticketNumber',
  'route',
  'issuingAirline',
  'bagTag',
  'bagTagCarrierCode',
  'bagTagAirline',
  'bagTagPrinted',
]
export const HEALTH_FIELDS = [
  'disease',
  'vaccine',
  'vaccinationDate',
  'vaccineBatch',
  'validFrom',
  'validUntil',
  'vaccinationCentre',
  'certificateNumber',
]

/** The form in which readings of a field are compared: equal forms are one value. */
export function normalizeFieldValue(field: string, value: string): string {
  const text = value.normalize('NFC').trim().replace(/\s+/g, ' ')
  if (DATE_FIELDS.includes(field)) return text
  const upper = text.toUpperCase()
  return CODE_FIELDS.includes(field) ? upper.replace(/[ .\-/]/g, '') : upper
}

const isIsoDate = (value: string) => /^\d{4}-\d{2}-\d{2}$/.test(value)

const sameDay = (isoDate: string, years: number) =>
  `${Number(isoDate.slice(0, 4)) + years}${isoDate.slice(4)}`

/** Whether a value can be right at all, by the calendar and by what the issuer prints. */
export function isPlausibleValue(
  field: string,
  value: string,
  issuerCode: string | null,
  documentCode: string | null,
): boolean {
  if (field === 'documentNumber') {
    const form = issuerNumberPattern(issuerCode ?? '', documentCode ?? '')
    return (form?.pattern ?? /^[A-Z0-9]{1,24}$/).test(value)
  }
  if (!isIsoDate(value)) return false
  const today = poeToday()
  if (field === 'dateOfBirth') return value <= today && value >= sameDay(today, -130)
  if (field === 'dateOfExpiry') return value >= '1990-01-01' && value <= sameDay(today, 20)
  return true
}

/** Whether a name or code is one at all: states must exist, the sex must be a known letter. */
export function isKnownCode(field: string, value: string): boolean {
  if (field === 'nationality' || field === 'issuingState') return findStateByCode(value) !== null
  return field !== 'sex' || ['M', 'F', 'X', '<'].includes(value)
}
