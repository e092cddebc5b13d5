/*
 * Turns the journey part of the form into the values of a screening record, with null for what is
 * unanswered or unusable. Text is normalized on the way, so the stored value can differ from the
 * typed one. The question about visited countries has three outcomes, and isVisitedAnswered,
 * shared with the check for gaps, separates the unanswered one from the other two.
 */
import { asCountryCode, normalizeCountriesVisited } from '@/records/countryRules'
import { truncateField } from '@/records/fieldLimits'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { visibleText } from '../form/visibleText'
import { normalizeEmail, phoneDigits } from '../knownTravellers/identityValues'
import { normalizePhone, tidyEmail } from './contact'
import { findConveyance, normalizeConveyanceId } from './conveyance'
import { emptyJourney, type JourneyDetails, journeyRules, UNKNOWN_ORIGIN } from './journeyDetails'
import { isVisitedAnswered } from './journeyGaps'

/** The journey and contact part of a screening record. */
export type JourneyFields = Pick<
  PrimaryScreeningRecord,
  | 'traveler_origin_country_code'
  | 'countries_visited_json'
  | 'conveyance_type'
  | 'conveyance_identifier'
  | 'email'
  | 'phone_number'
  | 'destination_address_text'
>

/** Only the visited countries follow the direction; all else is written as the form holds it. */
export function journeyFields(
  given: JourneyDetails | null | undefined,
  direction: string | null | undefined,
): JourneyFields {
  const journey = given ?? emptyJourney()
  const { origin, noContact } = journey
  const conveyance = findConveyance(journey.conveyanceType)
  // Without a known conveyance both of its fields become null, whatever identifier was typed.
  const conveyanceId = normalizeConveyanceId(conveyance?.value, journey.conveyanceId)
  // The number is stored in this form; phoneDigits below merely tests that it has 7 to 15 digits.
  const phone = normalizePhone(journey.phone)
  return {
    traveler_origin_country_code: origin === UNKNOWN_ORIGIN ? origin : asCountryCode(origin),
    countries_visited_json: journeyRules(direction).visited ? visitedJson(journey) : null,
    conveyance_type: conveyance?.value ?? null,
    conveyance_identifier: (conveyance?.idLabel && conveyanceId) || null,
    email: noContact ? null : normalizeEmail(tidyEmail(journey.email)),
    phone_number: !noContact && phoneDigits(phone) ? phone : null,
    destination_address_text: truncateField(
      visibleText(journey.address).replace(/\s+/g, ' '),
      'destination_address_text',
    ),
  }
}

/** A list without countries says "nowhere else"; null says that nobody answered. */
function visitedJson(journey: JourneyDetails): string | null {
  // This has to come first, or an unanswered question would end as an empty list.
  if (!isVisitedAnswered(journey)) return null
  const origin = asCountryCode(journey.origin)
  const visited = journey.visitedNone ? [] : normalizeCountriesVisited(journey.visited)
  // With origin FR, the countries FR and DE are stored as ["DE"], and FR alone as [], which still
  // counts as an answer.
  return JSON.stringify(visited.filter(code => code !== origin))
}
