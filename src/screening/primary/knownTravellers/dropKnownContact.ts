import { blankTraveller, type CaptureState } from '../captureState'
import { readRecentJourney } from '../journey/recentJourney'

/** Takes back the contact details that earlier visits filled in or offer; what was typed stays. */
export function dropKnownContact(state: CaptureState) {
  const { journey, returningFilled: filled } = state
  if (journey.email === filled.email) journey.email = ''
  if (journey.phone === filled.phone) journey.phone = ''
  state.returningFilled = blankTraveller().returningFilled
  state.recentJourney = readRecentJourney()
}
