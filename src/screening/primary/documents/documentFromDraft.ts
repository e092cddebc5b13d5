/*
 * Turns the draft of a recognised identity document into the flat `ScannedDocument` that the form
 * works with. Each value is normalised first; the normalised one is then both returned and judged
 * for its field status, so that a status speaks of what the form will show. A required field that
 * ends up empty is `missing`, which asks for a check by hand.
 */
import type { DocumentCategory, IdentityDraft } from '@/recognition/identityDraft'
import type { TravelDocumentType } from '@/records/kinds/codes'
import { alpha3, calendarDate, trimmedText, upperCode } from '@/records/values'
import { fieldStatusOf, nameStatusOf } from './fieldStatus'
import type { DocumentChecksums, ScannedDocument, ScannedSex } from './scannedDocument'

type Draft = Partial<IdentityDraft>

const SEX_OF_LETTER: ReadonlyMap<unknown, ScannedSex> = new Map([
  ['M', 'MALE'],
  ['F', 'FEMALE'],
  ['X', 'OTHER'],
])
const sexOf = (letter: unknown) => SEX_OF_LETTER.get(letter) ?? ''

export function documentTypeForCategory(
  category: DocumentCategory | undefined,
  issuingState: string | null | undefined,
): TravelDocumentType {
  // A travel document is a laissez-passer only when its issuer is `UNO`; the same category issued
  // by `KEN` gives `OTHER`, as does an undefined category.
  if (category === 'passport') return 'PASSPORT'
  if (category === 'national_id') return 'NATIONAL_ID'
  const isUnitedNations = upperCode(issuingState) === 'UNO'
  return category === 'travel_document' && isUnitedNations ? 'LAISSEZ_PASSER' : 'OTHER'
}

/**
 * A check that was not made counts as not passed. `valid` follows the confidence of the draft, not
 * these four results.
 */
function checksumsOf({ checks, confidence }: Draft): DocumentChecksums {
  return {
    documentNo: checks?.documentNumber === true,
    dob: checks?.dateOfBirth === true,
    expiry: checks?.dateOfExpiry === true,
    composite: checks?.composite === true,
    valid: confidence === 'validated',
  }
}

/** The form's own picture of a captured identity document; what was not read is empty. */
export function documentFromDraft(draft: Draft): ScannedDocument {
  const hasZone = Boolean(draft.mrzLines?.length)
  const reading = `FOLIOSCAN_${upperCode(draft.source) || 'VIZ'}`
  const surname = trimmedText(draft.surname)
  const given = trimmedText(draft.givenNames)
  // The full name wins over its parts. With a surname alone the joined text is `DOE `, and the
  // last trim takes the space off.
  const name = (trimmedText(draft.fullName) || `${surname} ${given}`).replace(/\s+/g, ' ').trim()
  const sex = sexOf(draft.sex)
  const nationality = alpha3(draft.nationality)
  // Filler and spaces go, so `ab 12<3` becomes `AB123`.
  const number = upperCode(draft.documentNumber).replace(/[<\s]/g, '')
  const born = calendarDate(draft.dateOfBirth)
  const expiry = calendarDate(draft.dateOfExpiry)
  const alternatives = draft.fields?.documentNumber?.alternatives ?? []

  const { decisions } = draft
  // The decided sex is a letter and has to be translated too: `F` would never equal `FEMALE`, and
  // a verified sex would count as merely read.
  const status: ScannedDocument['field_status'] = {
    name: nameStatusOf(draft, name),
    sex: fieldStatusOf(sex, decisions?.sex, sexOf(decisions?.sex?.value)),
    nationality: fieldStatusOf(nationality, decisions?.nationality),
    document_number: fieldStatusOf(number, decisions?.documentNumber),
    dob: fieldStatusOf(born, decisions?.dateOfBirth),
    expiry: fieldStatusOf(expiry, decisions?.dateOfExpiry),
  }
  // A document without an expiry date needs no check on that account.
  const needsCheck = Object.entries(status).some(
    ([field, proven]) => field !== 'expiry' && proven === 'missing',
  )

  return {
    format: (hasZone && draft.extra?.layout) || reading,
    name,
    surname,
    given,
    given_names: given,
    sex,
    dob_iso: born,
    nationality_iso3: nationality,
    passport_no: number,
    document_number: number,
    document_code: '',
    document_type: documentTypeForCategory(draft.category, draft.issuingState),
    document_label: trimmedText(draft.docLabel),
    issuing_country: upperCode(draft.issuingState),
    expiry_iso: expiry,
    source: hasZone ? 'FOLIOSCAN_MRZ' : reading,
    confidence_label: draft.confidence ?? 'none',
    checksums: hasZone ? checksumsOf(draft) : null,
    field_status: status,
    warnings: (draft.notes ?? []).filter(note => typeof note === 'string'),
    document_number_alternatives: alternatives
      .map(({ value }) => trimmedText(value))
      .filter(Boolean),
    needs_manual_check: needsCheck,
  }
}
