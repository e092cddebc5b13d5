/*
 * Decides whether a draft can open a chip, and builds the key for it from the document number and
 * the two dates. Having the three fields is enough to call a chip likely; proving the key also
 * looks at where each value came from and whether its checks passed. The variants start from the
 * same normalised number as the key.
 */
import type { DocumentCategory, IdentityDraft } from '@/recognition/identityDraft'
import { mrzLookalikeVariants } from '@/recognition/mrz/lookalikes'
import { capApp } from '../../settings/captureApp'

const KEY_FIELDS = ['documentNumber', 'dateOfBirth', 'dateOfExpiry'] as const
const WITH_CHIP: readonly DocumentCategory[] = [
  'passport',
  'national_id',
  'refugee_document',
  'travel_document',
  'residence_permit',
]
const MAX_LOOKALIKES = 10

export function chipLikely(draft: IdentityDraft): boolean {
  const hasKey = KEY_FIELDS.every(field => draft[field])
  return capApp.nfc.supported && WITH_CHIP.includes(draft.category) && hasKey
}

/** Printed text is too unsure to open a chip with. */
export function chipKeyProven({ fields }: IdentityDraft): boolean {
  // A field with no entry falls back to source 'none' and fails. An empty list of checks passes,
  // so a manual entry needs none.
  return KEY_FIELDS.every(field => {
    const { source = 'none', checks = [] } = fields?.[field] ?? {}
    return ['mrz', 'chip', 'manual'].includes(source) && checks.every(({ ok }) => ok)
  })
}

/** YYMMDD; empty for a date that is not whole. */
function keyDate(date: string | null): string {
  // '1990-02-14' gives '900214'. A missing part, or one of '00', turns into the number 0 and
  // empties the whole result.
  const [year = '', month = '00', day = '00'] = (date ?? '').split('-')
  return [month, day].every(Number) ? year.slice(-2) + month + day : ''
}

export function chipKeyOf({ documentNumber, dateOfBirth, dateOfExpiry }: IdentityDraft) {
  return {
    documentNumber: (documentNumber ?? '').toUpperCase(),
    dateOfBirth: keyDate(dateOfBirth),
    dateOfExpiry: keyDate(dateOfExpiry),
  }
}

/** What else the number may be: its other readings first, then what looks like it. */
export function keyVariants(draft: IdentityDraft): string[] {
  const { documentNumber } = chipKeyOf(draft)
  const others = draft.fields?.documentNumber?.alternatives ?? []
  const variants = new Set([
    ...others.map(({ value }) => value.toUpperCase()),
    ...mrzLookalikeVariants(documentNumber, MAX_LOOKALIKES),
  ])
  // The number as read is tried before any variant, so leaving it in would waste an attempt on a
  // key already refused.
  variants.delete(documentNumber)
  return [...variants]
}
