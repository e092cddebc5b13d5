import type { FieldEvidence } from '@/recognition/fieldEvidence'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { formatDocumentDate } from '@/recognition/printed/documentDate'
import { stateNameForCode } from '@/reference/states'
import { captureText } from '../../captureText'

const FIELD_LABELS = {
  surname: 'surname',
  givenNames: 'givenNames',
  sex: 'sex',
  dateOfBirth: 'dob',
  nationality: 'nationality',
  documentNumber: 'docNo',
  dateOfExpiry: 'expiry',
  issuingState: 'issuer',
} as const

export type ReviewField = keyof typeof FIELD_LABELS

export const SEX_LABELS = { M: 'male', F: 'female', X: 'unspecified' } as const

export const fieldLabel = (field: ReviewField) => captureText(FIELD_LABELS[field])

export const isReviewField = (key: string): key is ReviewField => Object.hasOwn(FIELD_LABELS, key)

/** A document may leave out the day or the month, or give them as 00. */
const DATE = /^\d{4}(-(0\d|1[0-2])(-([0-2]\d|3[01]))?)?$/

export const isMistypedDate = (text: string | null) => Boolean(text && !DATE.test(text))

const dateText = (date: string | null) =>
  date && isMistypedDate(date) ? date : formatDocumentDate(date)

/** The fields in the order of their rows, each as the officer reads it. */
export function fieldTexts(draft: IdentityDraft): [ReviewField, string][] {
  return [
    ['surname', draft.surname || draft.fullName || '—'],
    ['givenNames', draft.givenNames || '—'],
    ['sex', draft.sex ? captureText(SEX_LABELS[draft.sex]) : '—'],
    ['dateOfBirth', dateText(draft.dateOfBirth)],
    ['nationality', stateNameForCode(draft.nationality)],
    ['documentNumber', draft.documentNumber || '—'],
    ['dateOfExpiry', dateText(draft.dateOfExpiry)],
    ['issuingState', stateNameForCode(draft.issuingState)],
  ]
}

/** The field whose value a row shows: a name read in one piece stands in for the surname. */
export const shownField = ({ surname, fullName }: IdentityDraft, field: ReviewField) =>
  field === 'surname' && !surname && fullName ? 'fullName' : field

/**
 * What stands behind a row's value. All photos of one print are misled alike: however many agree,
 * the officer has to compare it with the document.
 */
export function rowEvidence(draft: IdentityDraft, field: ReviewField): FieldEvidence | undefined {
  const evidence = draft.fields?.[shownField(draft, field)]
  const isPrintAlone = evidence?.source === 'viz' && evidence.status === 'ok'
  return isPrintAlone ? { ...evidence, status: 'uncertain' } : evidence
}
