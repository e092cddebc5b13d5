import { alpha2, looseText } from '@/records/values'
import type { BoardingPassCapture } from '../documents/documentCapture'
import { normalizeEmail, phoneDigits } from '../knownTravellers/identityValues'
import type { ReturningTraveller } from '../knownTravellers/returningTraveller'
import { normalizeConveyanceId } from './conveyance'
import type { JourneyDetails } from './journeyDetails'
import type { RecentOrigin } from './recentJourney'

// Each fill writes into the journey that it is given, into empty answers only, and names the parts
// that it filled.

export type FilledPart = 'origin' | 'conveyance' | 'email' | 'phone'

/** Starts a traveller with the journey of the one before. */
export function fillFromRecentJourney(
  journey: JourneyDetails | null | undefined,
  recent: RecentOrigin | null | undefined,
): FilledPart[] {
  const filled: FilledPart[] = []
  if (!journey || !recent) return filled

  const origin = alpha2(recent.origin)
  if (origin && !journey.origin) {
    journey.origin = origin
    journey.visited = journey.visited.filter(code => code !== origin)
    filled.push('origin')
  }
  const { conveyance } = recent
  const fits = !journey.conveyanceType || journey.conveyanceType === conveyance?.type
  if (conveyance?.id && fits && !journey.conveyanceId) {
    journey.conveyanceType = conveyance.type
    journey.conveyanceId = conveyance.id
    filled.push('conveyance')
  }
  return filled
}

/** Where a boarding pass's journey begins, and on which flight; empty for what it does not tell. */
function journeyOfPass(pass: BoardingPassCapture) {
  const leg = pass.first_leg ?? pass.legs[0]
  return {
    flight: leg ? normalizeConveyanceId('AIR', `${leg.carrier}${leg.flight_number}`) : '',
    origin: alpha2(pass.origin_country),
  }
}

/** Whether a boarding pass tells of another flight or origin than the journey. */
export function tellsOtherJourney(pass: BoardingPassCapture, journey: JourneyDetails): boolean {
  const { flight, origin } = journeyOfPass(pass)
  return Boolean(
    (flight && flight !== journey.conveyanceId) || (origin && origin !== journey.origin),
  )
}

/**
 * A boarding pass proves a flight, whatever the point of entry suggested. Parts `carried` over from
 * the last traveller count as empty, unless that traveller came on the same flight.
 */
export function fillFromBoardingPass(
  journey: JourneyDetails | null | undefined,
  pass: BoardingPassCapture | null | undefined,
  carried: { parts: readonly FilledPart[]; conveyanceId: string } = { parts: [], conveyanceId: '' },
): FilledPart[] {
  const filled: FilledPart[] = []
  if (!journey || !pass) return filled

  const { flight, origin } = journeyOfPass(pass)
  const outdated = flight && flight === carried.conveyanceId ? [] : carried.parts
  if (flight && (!journey.conveyanceId || outdated.includes('conveyance'))) {
    journey.conveyanceType = 'AIR'
    journey.conveyanceId = flight
    filled.push('conveyance')
  }
  if (origin && (!journey.origin || outdated.includes('origin'))) {
    journey.origin = origin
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
