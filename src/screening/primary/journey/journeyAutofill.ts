import type { BoardingPassCapture } from '../identity/documentCapture'
import type { ReturningTraveller } from '../identity/returningTraveller'
import type { JourneyDetails } from './journeyDetails'
import type { RecentOrigin } from './recentJourney'

export type FilledPart = 'origin' | 'conveyance' | 'email' | 'phone'

export declare function fillFromRecentJourney(
  journey: JourneyDetails | null | undefined,
  recent: RecentOrigin | null | undefined,
): FilledPart[]
export declare function fillFromBoardingPass(
  journey: JourneyDetails | null | undefined,
  pass: BoardingPassCapture | null | undefined,
): FilledPart[]
export declare function fillContactFromReturning(
  journey: JourneyDetails | null | undefined,
  traveller: ReturningTraveller | null | undefined,
): FilledPart[]
