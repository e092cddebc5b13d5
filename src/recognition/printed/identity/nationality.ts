import type { DocumentCategory, IdentityDraft } from '../../identityDraft'
import { foldForMatching } from '../../textMatching'
import { AFRICAN_ID_HEADERS } from '../data/africanIdHeaders'
import { LABEL_PATTERNS } from '../data/labelPatterns'
import { detectIssuer } from '../detectIssuer'
import { findLabelledValue } from '../labelledValue'
import type { PrintedPage } from '../printedPage'
import type { PrintedIdentityReading } from './printedReading'

/** What a state issues to foreigners, or to anybody. */
const NOT_ONLY_NATIONALS: DocumentCategory[] = [
  'visa',
  'residence_permit',
  'refugee_document',
  'health_certificate',
]
const FOREIGN_HOLDER = /foreign|refugee|resident|commonwealth/i

/** Whom nothing marks as a foreigner is taken for a national of the issuer. */
function nationalityByIssuer({ category, extra, issuingState }: IdentityDraft) {
  const isForeign = FOREIGN_HOLDER.test(extra.holderClass ?? '')
  return isForeign || NOT_ONLY_NATIONALS.includes(category) ? null : issuingState
}

/** The state that the page names as its holder's nationality. */
function labelledNationality(page: PrintedPage): string | null {
  const value = findLabelledValue(page, LABEL_PATTERNS.nationality)
  if (!value) return null
  const state =
    AFRICAN_ID_HEADERS.find(({ re }) => re.test(value)) ?? detectIssuer([foldForMatching(value)])
  return state?.a3 ?? null
}

/**
 * Where the label names another state than the issuer, the holder is a foreigner, or the value
 * belongs to the label beside it, such as the country of birth. The lines alone cannot tell.
 */
export function readNationality({ draft }: PrintedIdentityReading, page: PrintedPage) {
  const byIssuer = nationalityByIssuer(draft)
  const labelled = labelledNationality(page)
  const isDisputed = byIssuer && labelled && labelled !== byIssuer
  draft.nationality = isDisputed ? null : (byIssuer ?? labelled)
}
