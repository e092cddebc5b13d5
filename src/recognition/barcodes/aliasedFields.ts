import type { IdentityDraft } from '../identityDraft'
import { statedTexts } from '../statedTexts'
import { barcodeDraft, isoOfPrinted, sexOf, upperOrNull } from './barcodeDraft'
import { FIELD_ALIASES } from './data/fieldAliases'

/** The named values of a payload, in the order in which it gives them. */
export type PayloadFields = Map<string, string>

const normalizeKey = (key: string) => key.toLowerCase().replace(/[^a-z0-9_]/g, '')

/** Between two names for one thing, the payload's order decides. */
function aliasValue(fields: PayloadFields, group: keyof typeof FIELD_ALIASES): string {
  for (const [key, value] of fields) {
    if (value && FIELD_ALIASES[group].has(normalizeKey(key))) return value
  }
  return ''
}

/** The identity in a payload of no known standard, by the usual names of its fields. */
export function decodeAliasedFields(
  fields: PayloadFields,
  label: string,
  rawFormat: string,
  rawPayload: string,
): IdentityDraft | null {
  const surname = upperOrNull(aliasValue(fields, 'surname'))
  const givenNames = upperOrNull(aliasValue(fields, 'given'))
  const fullName = surname || givenNames ? null : upperOrNull(aliasValue(fields, 'full'))
  const documentNumber = aliasValue(fields, 'id') || null
  if (!surname && !givenNames && !fullName && !documentNumber) return null

  const base = /unhcr|progres|refugee/i.test(rawPayload)
    ? barcodeDraft('UNHCR / refugee QR (decoded fields)', 'refugee_document', rawFormat, rawPayload)
    : barcodeDraft(label, 'digital_credential', rawFormat, rawPayload)
  return {
    ...base,
    surname,
    givenNames,
    fullName,
    documentNumber,
    dateOfBirth: isoOfPrinted(aliasValue(fields, 'dob'), 'dob'),
    sex: sexOf(aliasValue(fields, 'sex')),
    nationality: upperOrNull(aliasValue(fields, 'nat')),
    dateOfExpiry: isoOfPrinted(aliasValue(fields, 'exp'), 'expiry'),
    extra: statedTexts({ phone: aliasValue(fields, 'phone') }),
    notes: ['Decoded from an unsigned/unknown QR schema — treat as unverified.'],
  }
}
