/*
 * Keeps what an officer has typed but not yet saved in session storage, one key for each referral
 * and kind of draft. The full draft is read back here as parsed JSON, while the small name draft
 * is written, read and removed here.
 */
import { isRecord } from '@/records/guards'
import { parseJson, sessionStore } from '@/records/keyValueStorage'
import { CASE_DRAFT_PREFIX } from '@/records/storageKeys'
import { answeredFields, type CaseProfile, readProfile } from '../identity/profile'

export const caseDraftKey = (referralUuid: string) => `${CASE_DRAFT_PREFIX}${referralUuid}`

/** Null without one. */
export const readCaseDraft = (referralUuid: string) =>
  parseJson(sessionStore.get(caseDraftKey(referralUuid)))

const nameDraftKey = (referralUuid: string) => `ss_draft_name_${referralUuid}`

export type TravellerNameDraft = Pick<
  CaseProfile,
  'traveler_full_name' | 'traveler_gender' | 'traveler_age_years'
>

export function nameDraftOf(profile: CaseProfile): TravellerNameDraft {
  const { traveler_full_name, traveler_gender, traveler_age_years } = profile
  return { traveler_full_name, traveler_gender, traveler_age_years }
}

export function writeNameDraft(referralUuid: string, profile: CaseProfile) {
  sessionStore.set(nameDraftKey(referralUuid), JSON.stringify(nameDraftOf(profile)))
}

/** Only what it holds an answer for. */
export function readNameDraft(referralUuid: string) {
  // Goes through readProfile before the three name fields are picked, so the stored JSON is not
  // taken for a profile as it stands. Anything but a record gives an empty object.
  const draft = parseJson(sessionStore.get(nameDraftKey(referralUuid)))
  return isRecord(draft) ? answeredFields(nameDraftOf(readProfile(draft))) : {}
}

export function removeNameDraft(referralUuid: string) {
  sessionStore.remove(nameDraftKey(referralUuid))
}
