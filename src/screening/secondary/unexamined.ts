import { type CaseEnding, caseStage } from '@/records/serverCase'
import { looseText } from '@/records/values'
import { t, tKnown } from '@/shell/language/translate'

export interface Unexamined {
  /** How the referral ended. */
  title: string
  text: string
}

/** What to tell of a referral that ended without an examination: its traveller may still be here. */
export function unexamined(title: string): Unexamined {
  const text = t(
    'Nobody has examined this traveller for this referral. If the traveller is here, screen them again at the primary desk.',
  )
  return { title, text }
}

/** Null for a case that is open or was filed. */
export function unexaminedCase(ending: CaseEnding): Unexamined | null {
  if (caseStage(ending) !== 'closedUnscreened') return null
  return unexamined(tKnown(looseText(ending.disposition_details)))
}
