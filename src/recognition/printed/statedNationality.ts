import { countryFromText } from '@/reference/countryFromText'
import { foldForMatching } from '../textMatching'
import { AFRICAN_ID_HEADERS } from './data/africanIdHeaders'
import { detectIssuer } from './detectIssuer'

/** The state that a printed nationality names; its code may mean another state here. */
export function statedNationality(value: string): string | null {
  const folded = foldForMatching(value)
  const named = AFRICAN_ID_HEADERS.find(({ re }) => re.test(folded)) ?? detectIssuer([folded])
  if (named) return named.a3
  return /^[^A-Z]*[A-Z]{3}[^A-Z]*$/.test(folded) ? null : countryFromText(value)
}
