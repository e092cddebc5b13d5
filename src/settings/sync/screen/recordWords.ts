import { TAXONOMY_CODES, TAXONOMY_MESSAGES } from '@/records/diagnosticCodes'
import { t, tn } from '@/shell/language/translate'
import { explainServerRefusal } from '@/shell/refusals'
import type { CentreRecord } from '../centreStores'
import type { ListedRecord } from '../recordSource'
import { attemptsOf } from '../storeStats'

export const attemptsText = (record: CentreRecord) =>
  tn(attemptsOf(record), '{n} attempt', '{n} attempts')

/** What to do about a record that the server has refused. */
export function wayOn(record: ListedRecord) {
  const { attention_code, last_sync_error: reason, _storeKey, traveller } = record
  if (attention_code === TAXONOMY_CODES.ENV_MISMATCH) return t(TAXONOMY_MESSAGES.ENV_MISMATCH ?? '')
  const { what, todo } = explainServerRefusal(reason, _storeKey, traveller)
  // The card shows the reason itself.
  return reason ? todo : `${what} ${todo}`
}
