import { number, row, text, textOrNull, words } from '@/records/rowReader'
import { isFlagSet } from '@/records/values'

/** A number, because the store's index cannot hold a boolean. */
const oneOrZero = (value: unknown) => (isFlagSet(value) ? 1 : 0)

export const readSummary = row({
  public_ref: text,
  name: textOrNull,
  sex: textOrNull,
  age_years: number,
  poe_code: textOrNull,
  poe_name: textOrNull,
  intended_poe_code: textOrNull,
  expected_arrival_date: textOrNull,
  risk_band: textOrNull,
  is_flagged: oneOrZero,
  reason_labels: words,
  suspected_name: textOrNull,
  suspected_confidence: number,
  pass_status: textOrNull,
  has_alert: oneOrZero,
  /** On the server's clock, in the store too. */
  created_at: textOrNull,
})

/** One line of the list, which the phone keeps for when there is no network. */
export type SelfScreeningSummary = ReturnType<typeof readSummary>
