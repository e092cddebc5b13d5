import { CASE_FIELD_NORMALIZERS } from '@/records/caseFields'
import { looseText } from '@/records/values'
import { LEGACY_SYNDROME_MAP } from '@/screening/secondary/syndromeCodes'

// Filters and rules know the short codes; the case form writes longer ones.

/** Several short codes became this one, so it stands for none of them. */
const SHARED_CODE = 'ACUTE_FEBRILE_ILLNESS'

const SHORT_SYNDROMES = new Map(
  [...LEGACY_SYNDROME_MAP].flatMap(([short, long]) =>
    long === SHARED_CODE ? [] : [[long, short]],
  ),
)

/** Empty without a syndrome. */
export function shortSyndrome(code: unknown) {
  const text = looseText(code)
  return SHORT_SYNDROMES.get(text) ?? text
}

export const shortDisposition = CASE_FIELD_NORMALIZERS.final_disposition
