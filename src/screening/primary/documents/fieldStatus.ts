import type { FieldDecision } from '@/recognition/fieldEvidence'
import type { IdentityDraft } from '@/recognition/identityDraft'
import { trimmedText } from '@/records/values'
import type { FieldStatus } from './scannedDocument'

/** Takes letters for equal whatever their case and accents. */
const baseLetters = new Intl.Collator('en', { sensitivity: 'base' })

const withoutFiller = (value: unknown) => trimmedText(value).replace(/[<\s]/g, '')

/** How far a value is proven by what was decided for its field; the officer may have changed it. */
export function fieldStatusOf(
  value: unknown,
  decision: FieldDecision | null | undefined,
  decidedValue: unknown = decision?.value,
): FieldStatus {
  if (!trimmedText(value)) return 'missing'
  if (decision?.state !== 'verified' && decision?.state !== 'typed') return 'read'
  const isDecided = baseLetters.compare(withoutFiller(value), withoutFiller(decidedValue)) === 0
  return isDecided ? decision.state : 'read'
}

/** A name is as good as its weakest part, and a truncated one is never proven. */
export function nameStatusOf(draft: Partial<IdentityDraft>, name: string): FieldStatus {
  if (!name) return 'missing'
  const statuses = (['surname', 'givenNames', 'fullName'] as const)
    .filter(part => trimmedText(draft[part]))
    .map(part => fieldStatusOf(draft[part], draft.decisions?.[part]))
  if (statuses.includes('typed')) return 'typed'
  const isProven = !draft.nameTruncated && statuses.every(status => status === 'verified')
  return isProven ? 'verified' : 'read'
}
