/*
 * Words a traveller's identity and earlier visits, from the form and from what is known of one who
 * returns. Parts are translated here and joined by `dotted`, which drops the empty ones, so sparse
 * data gives a shorter line without gaps.
 */
import type { TravelDocumentType } from '@/records/kinds/codes'
import { t, tf, tn } from '@/shell/language/translate'
import { dotted, sexLabel } from '@/shell/wording'
import type { CaptureForm } from '../../form/captureForm'
import type { ReturningTraveller } from '../../knownTravellers/returningTraveller'
import { countryText } from '../allCountries'
import { formatDayTime } from '../captureTimes'

const DOCUMENT_WORDS: Partial<Record<TravelDocumentType, string>> = {
  NATIONAL_ID: 'ID',
  LAISSEZ_PASSER: 'Laissez-Passer',
  OTHER: 'Document',
}

function documentWord({ _passport_doc_type: type }: CaptureForm) {
  // A missing type and one that is not in the table both read "Passport".
  return t((type && DOCUMENT_WORDS[type]) || 'Passport')
}

/** "Female · Passport · A1234567 · Kenya · 34 yrs" */
export function identityDetail(form: CaptureForm): string {
  const { _passport_doc_number: number, _passport_nationality: nationality } = form
  // Zero is a valid age, so it is compared with null below and not merely tested for truth.
  const age = form._passport_age_years
  return dotted(
    t(sexLabel(form.gender)),
    number && documentWord(form),
    number,
    nationality && countryText(nationality),
    age !== null ? tf('{age} yrs', { age }) : '',
  )
}

/** "Seen before · 3 screenings" */
export function earlierVisitsText({ visit_count }: ReturningTraveller): string {
  // A count that is missing or not a number becomes 0.
  const count = Number(visit_count) || 0
  return tn(count, 'Seen before · {n} screening', 'Seen before · {n} screenings')
}

/** An open follow-up, or when and where the traveller was last seen. */
export function lastVisitText(traveller: ReturningTraveller): string {
  const { active_followup, last_seen_at, last_poe_code } = traveller
  const followUpEnd = active_followup?.window_end
  // The date is shown as stored, unlike the time of the last visit, which is formatted.
  if (followUpEnd) return tf('Follow-up open until {date}', { date: followUpEnd })
  if (!last_seen_at) return ''
  return dotted(tf('Last {time}', { time: formatDayTime(last_seen_at) }), last_poe_code)
}
