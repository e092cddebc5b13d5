import { STORES } from '@/records/database/stores'
import type { SyncStore } from '@/records/sync'
import { t, tf, tKnown } from '@/shell/language/translate'

export interface RefusalExplanation {
  /** What happened. */
  what: string
  /** What the user should do next. */
  todo: string
}

const CODE_TOKEN = /\b[A-Z]{3,}(?:_[A-Z0-9]+)+\b:?/g
const HTTP_STATUS = /\(?HTTP \d{3}\)?:?/gi

/** The phone's own reason: what the record belongs to stays on this phone. */
const STRANDED = /^its \w+ never reached the server/
/** Found anywhere in the refusal, inside words too. */
const OTHER_SCOPE =
  /(?:different|another) (?:poe|point of entry)|belongs to|access denied|forbidden|scope/
const SIGN_IN = /not active|deactivated|suspended|session|sign in|unauthori/
const CONFLICT = /closed|already|duplicate|conflict/
const INVALID = /required|invalid|must be|missing|not valid|format|field/

/** A reason that the phone itself has stored is translated; the server's words stay as they came. */
export const shownReason = (reason: string) =>
  reason.replace(/[A-Z][^.()]*[^.() ]/g, sentence => tKnown(sentence))

/** What people can correct on the screen where they made it. */
const CORRECTABLE: readonly unknown[] = [
  STORES.SECONDARY_SCREENINGS,
  STORES.POE_NOTIFICATION_CONTACTS,
]

/**
 * What the phone knows of a refused record's traveller: one who is `referred` waits for an examiner, who
 * will not hear of it. Once `examined`, neither screening nor case can be made anew.
 */
export type RefusedTraveller = 'referred' | 'examined'

/** Explains to the user why the server refused a record, from the text that it answered with. */
export function explainServerRefusal(
  refusal: unknown,
  store?: SyncStore,
  traveller?: RefusedTraveller,
): RefusalExplanation {
  const { what, todo } = explainReason(refusal, traveller === 'examined' ? undefined : store)
  if (traveller !== 'referred') return { what, todo }
  const takeThere = t(
    'Take the traveller to secondary screening: other phones do not know of this referral.',
  )
  return { what, todo: `${takeThere} ${todo}` }
}

function explainReason(refusal: unknown, store?: SyncStore): RefusalExplanation {
  const reason = String(refusal ?? '')
    .replace(CODE_TOKEN, '')
    .replace(HTTP_STATUS, '')
    .replace(/\s+/g, ' ')
    .trim()
  const text = reason.toLowerCase()
  const sentence = `${shownReason(reason).replace(/\.$/, '')}.`

  if (STRANDED.test(text)) {
    return { what: sentence, todo: t('Tell your supervisor now, then try again.') }
  }
  if (OTHER_SCOPE.test(text)) {
    return {
      what: t(
        'This record belongs to a different point of entry, so the server will not take it from this account.',
      ),
      todo: t('Tell your supervisor. Do not screen the traveller again.'),
    }
  }
  if (SIGN_IN.test(text)) {
    return {
      what: t('The server did not recognise this sign-in.'),
      todo: t('Sign out, sign in again, then try again.'),
    }
  }
  const tryAgain = t('Try again. If it comes back, tell your supervisor.')
  if (CONFLICT.test(text)) {
    return {
      what: t('The server already holds a different version of this record.'),
      todo: tryAgain,
    }
  }
  if (INVALID.test(text)) {
    return {
      what: tf('The server found something missing or wrong in this record: {reason}', {
        reason: sentence,
      }),
      todo: correctionOf(store) ?? tryAgain,
    }
  }
  if (!reason) return { what: t('The server did not accept this record.'), todo: tryAgain }
  return {
    what: tf('The server did not accept this record: {reason}', { reason: sentence }),
    todo: tryAgain,
  }
}

function correctionOf(store?: SyncStore) {
  if (store === STORES.PRIMARY_SCREENINGS) {
    return t(
      'Screen the traveller again, then void this record under "Records" of the primary screening.',
    )
  }
  if (store === STORES.AGGREGATED_SUBMISSIONS) {
    return t('Open the report under "Past reports" and tap "Correct and submit again".')
  }
  return CORRECTABLE.includes(store) ? t('Open the record, correct it, then try again.') : null
}
