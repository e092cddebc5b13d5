import { blankTraveller, type CaptureState } from '../captureState'
import { readRecentJourney } from '../journey/recentJourney'
import { clearDraft } from './captureDraft'
import { prepareJourney } from './carriedJourney'
import { applyShiftDirection } from './shiftDirection'

/** Takes the traveller off the form and makes it ready for the next one. */
export function resetCaptureForm(state: CaptureState) {
  Object.assign(state, blankTraveller())
  state.journey = prepareJourney(state)
  state.recentJourney = readRecentJourney()
  state.lookupSequence += 1
  state.scanSequence += 1
  applyShiftDirection(state)
  state.viewOpenedAt = performance.now()
  clearDraft()
}
