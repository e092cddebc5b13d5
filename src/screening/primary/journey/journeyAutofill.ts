import { tenantCountryCode } from '@/records/countryRules'
import { alpha2, looseText } from '@/records/values'
import type { BoardingPassCapture } from '../documents/documentCapture'
import { normalizeEmail, phoneDigits } from '../knownTravellers/identityValues'
import type { ReturningTraveller } from '../knownTravellers/returningTraveller'
import { normalizeConveyanceId } from './conveyance'
import { isLeaving, type JourneyDetails, journeyRules } from './journeyDetails'
import type { PastJourney } from './recentJourney'

// Each fill writes into the journey that it is given, into empty answers only, and names the parts
// that it filled.

export type FilledPart = 'origin' | 'conveyance' | 'email' | 'phone'

/**
 * Gives a traveller the journey of one before: how that one came only when it is asked at all, and
 * but for a flight only from the same country.
 */
export function fillFromPastJourney(
  journey: JourneyDetails,
  past: PastJourney,
  direction?: string | null,
): FilledPart[] {
  const filled: FilledPart[] = []
  const { origin, conveyanceType: type, conveyanceId: id } = past
  if (origin && !journey.origin) {
    journey.origin = origin
    filled.push('origin')
  }
  const usual = journey.conveyanceType
  // At a land border people drive or walk; elsewhere the post's usual way is the likelier one.
  const fits = !usual || usual === type || (usual === 'LAND' && type === 'FOOT')
  const isShared = type === 'AIR' || alpha2(journey.origin) === origin
  if (journeyRules(direction).conveyance && type && fits && isShared && !journey.conveyanceId) {
    Object.assign(journey, { conveyanceType: type, conveyanceId: id })
    filled.push('conveyance')
  }
  return filled
}

/**
 * What a boarding pass tells of the journey that brought the traveller here; null when that is
 * nothing. One that begins in the home country is for the flight onward, unless they leave.
 */
export function journeyOfPass(
  pass: BoardingPassCapture,
  direction: string | null | undefined,
): Pick<PastJourney, 'origin' | 'conveyanceId' | 'airport'> | null {
  const leg = pass.first_leg ?? pass.legs[0]
  const origin = alpha2(pass.origin_country)
  if (!leg || (origin === tenantCountryCode() && !isLeaving(direction))) return null
  return {
    origin,
    conveyanceId: normalizeConveyanceId('AIR', `${leg.carrier}${leg.flight_number}`),
    airport: leg.from_iata,
  }
}

/** Whether the journey is the one that a boarding pass tells of, as far as it tells of one. */
export function isJourneyOfPass(
  { origin, conveyanceId }: JourneyDetails,
  pass: BoardingPassCapture,
  direction: string | null | undefined,
): boolean {
  const told = journeyOfPass(pass, direction)
  return told?.conveyanceId === conveyanceId && (!told.origin || told.origin === origin)
}

/** A boarding pass proves a flight, whatever the point of entry suggested. */
export function fillFromBoardingPass(
  journey: JourneyDetails,
  pass: BoardingPassCapture,
  direction?: string | null,
): FilledPart[] {
  const filled: FilledPart[] = []
  const told = journeyOfPass(pass, direction)
  if (told?.conveyanceId && !journey.conveyanceId) {
    Object.assign(journey, { conveyanceType: 'AIR', conveyanceId: told.conveyanceId })
    filled.push('conveyance')
  }
  if (told?.origin && !journey.origin) {
    journey.origin = told.origin
    filled.push('origin')
  }
  return filled
}

/** Spares a known traveller the questions for contact details. */
export function fillContactFromReturning(
  journey: JourneyDetails | null | undefined,
  traveller: ReturningTraveller | null | undefined,
): FilledPart[] {
  const filled: FilledPart[] = []
  if (!journey || !traveller || journey.noContact) return filled

  const email = normalizeEmail(traveller.email)
  if (email && !journey.email) {
    journey.email = email
    filled.push('email')
  }
  const phone = looseText(traveller.phone_number)
  if (phoneDigits(phone) && !journey.phone) {
    journey.phone = phone
    filled.push('phone')
  }
  return filled
}
