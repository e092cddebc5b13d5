import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { JourneyDetails } from './journeyDetails'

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

export declare function journeyFields(
  journey: JourneyDetails | null | undefined,
  direction: string | null | undefined,
): JourneyFields
