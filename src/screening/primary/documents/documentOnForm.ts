import { truncateField } from '@/records/fieldLimits'
import { parseDate } from '@/records/time/timestamps'
import { upperCode } from '@/records/values'
import type { CaptureForm } from '../form/captureForm'
import { documentTypeOf } from './documentProvenance'
import type { ScannedDocument } from './scannedDocument'

/** The alpha-2 code of a country as travel documents name it; empty for an unknown one. */
export function countryAlpha2Of(code3: unknown): string {
  const wanted = upperCode(code3)
  const country = globalThis.COUNTRIES?.flat().find(({ code3 }) => upperCode(code3) === wanted)
  return (wanted && country?.code2) || ''
}

/** Whole years on the phone's calendar; null for a date that is unreadable or still to come. */
export function ageFromDob(dob: unknown, now = new Date()): number | null {
  const born = typeof dob === 'string' ? parseDate(dob) : null
  if (!born) return null
  const hadBirthday =
    now.getMonth() > born.getUTCMonth() ||
    (now.getMonth() === born.getUTCMonth() && now.getDate() >= born.getUTCDate())
  const age = now.getFullYear() - born.getUTCFullYear() - (hadBirthday ? 0 : 1)
  return age >= 0 ? age : null
}

/** Takes over what the document tells; what it lacks stays as it is. */
export function putDocumentOnForm(form: CaptureForm, doc: ScannedDocument, mode: 'SCAN' | 'PASTE') {
  form._capture_method = mode
  form._passport_doc_type = documentTypeOf(doc, mode)
  form.name = truncateField(doc.name, 'traveler_full_name') ?? form.name
  if (doc.sex === 'MALE' || doc.sex === 'FEMALE') form.gender ??= doc.sex
  form._passport_nationality = countryAlpha2Of(doc.nationality_iso3) || form._passport_nationality
  form._passport_doc_number =
    truncateField(doc.passport_no, 'travel_document_number') ?? form._passport_doc_number
  form._passport_dob_iso = doc.dob_iso || form._passport_dob_iso
  form._passport_age_years = ageFromDob(doc.dob_iso) ?? form._passport_age_years
}

/** Takes off what a traveller's documents gave; a sex that the officer has changed stays. */
export function takeDocumentOffForm(form: CaptureForm, doc: ScannedDocument | null) {
  if (form.gender === doc?.sex) form.gender = null
  form._passport_nationality = ''
  form._passport_doc_number = ''
  form._passport_dob_iso = ''
  form._passport_age_years = null
}
