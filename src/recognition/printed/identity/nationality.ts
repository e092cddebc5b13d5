import type { DocumentCategory, IdentityDraft } from '../../identityDraft'
import { LABEL_PATTERNS } from '../data/labelPatterns'
import { findLabelledValue } from '../labelledValue'
import type { PrintedPage } from '../printedPage'
import { statedNationality } from '../statedNationality'
import type { PrintedIdentityReading } from './printedReading'

/** What a state issues to foreigners, or to anybody. */
const NOT_ONLY_NATIONALS: DocumentCategory[] = [
  'visa',
  'residence_permit',
  'refugee_document',
  'health_certificate',
  'travel_document',
  'other',
]
const FOREIGN_HOLDER = /foreign|refugee|resident|commonwealth/i

/** Whom nothing marks as a foreigner is taken for a national of the issuer. */
function nationalityByIssuer({ category, extra, issuingState }: IdentityDraft) {
  const isForeign = FOREIGN_HOLDER.test(extra.holderClass ?? '')
  return isForeign || NOT_ONLY_NATIONALS.includes(category) ? null : issuingState
}

/** What the page names counts, and else what its number tells; the issuer only where it asks for neither. */
export function readNationality({ draft, citizenOf }: PrintedIdentityReading, page: PrintedPage) {
  const { nationality } = LABEL_PATTERNS
  const isAsked = page.foldedLines.some(line => nationality.test(line))
  const labelled = statedNationality(findLabelledValue(page, nationality) ?? '')
  draft.nationality = labelled ?? citizenOf ?? (isAsked ? null : nationalityByIssuer(draft))
}
