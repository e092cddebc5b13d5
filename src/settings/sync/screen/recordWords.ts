import { describeTaxonomyCode, TAXONOMY_MESSAGES } from '@/records/diagnosticCodes'
import { t, tn } from '@/shell/language/translate'
import type { CentreRecord } from '../centreStores'
import { attemptsOf } from '../storeStats'

export const attemptsText = (record: CentreRecord) =>
  tn(attemptsOf(record), '{n} attempt', '{n} attempts')

/** A code that only the server knows is never sent out for translation. */
export function refusalText({ attention_code: code }: CentreRecord) {
  const sentence = describeTaxonomyCode(code)
  return code && Object.hasOwn(TAXONOMY_MESSAGES, code) ? t(sentence) : sentence
}
