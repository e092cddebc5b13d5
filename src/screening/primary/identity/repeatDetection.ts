/*
 * Declares how a form is compared with stored crossings: isRepeatOf judges one pair, either side
 * of which may be absent, and findRecentRepeat gives one stored record or null, learning capture
 * times through the caller's timeOf.
 */
import type { TravellerIdentity } from './travellerKey'

export interface TravellerCrossing extends TravellerIdentity {
  traveler_direction?: string | null
  record_status?: string | null
}

interface RepeatOptions<Stored> {
  now?: number
  windowMs?: number
  /** When a record was captured, in epoch milliseconds. */
  timeOf: (record: Stored) => number
}

export declare function isRepeatOf(
  stored: TravellerCrossing | null | undefined,
  form: TravellerCrossing | null | undefined,
): boolean
export declare function findRecentRepeat<Stored extends TravellerCrossing>(
  records: readonly Stored[] | null | undefined,
  form: TravellerCrossing,
  options: RepeatOptions<Stored>,
): Stored | null
