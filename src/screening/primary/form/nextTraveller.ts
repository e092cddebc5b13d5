import { blankTraveller, type CaptureState } from '../captureState'
import { readRecentJourney } from '../journey/recentJourney'
import { clearDraft } from './captureDraft'
import { fillJourney } from './carriedJourney'
import { applyShiftDirection } from './shiftDirection'

/** Fills a blank form with what the next traveller is taken to share with the ones before. */
export function prepareTraveller(state: CaptureState) {
  const { journey, filledJourney } = blankTraveller()
  Object.assign(state, { journey, filledJourney, recentJourney: readRecentJourney() })
  applyShiftDirection(state)
  fillJourney(state)
}

/** Takes the traveller off the form and makes it ready for the next one. */
export function resetCaptureForm(state: CaptureState) {
  Object.assign(state, blankTraveller())
  prepareTraveller(state)
  state.lookupSequence += 1
  state.scanSequence += 1
  state.viewOpenedAt = performance.now()
  clearDraft()
}
