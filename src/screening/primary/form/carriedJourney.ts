import { watch } from 'vue'
import { trimmedText } from '@/records/values'
import type { CaptureState } from '../captureState'
import { conveyanceFromPoeType } from '../journey/conveyance'
import { fillFromRecentJourney } from '../journey/journeyAutofill'
import { emptyJourney, type JourneyDetails } from '../journey/journeyDetails'
import { recentOrigin } from '../journey/recentJourney'

/** A journey as most travellers make it at this post, carried on from the last one. */
export function prepareJourney(state: CaptureState): JourneyDetails {
  const journey = emptyJourney()
  journey.conveyanceType = conveyanceFromPoeType(trimmedText(state.session?.poe_type))
  state.carriedParts = fillFromRecentJourney(journey, recentOrigin())
  state.carriedValues = { origin: journey.origin, conveyanceId: journey.conveyanceId }
  return journey
}

/** A carried part is the last traveller's until the officer changes it. */
export function followCarriedParts(state: CaptureState) {
  watch(
    () => [state.journey.origin, state.journey.conveyanceId],
    ([origin, conveyanceId]) => {
      const { carriedParts, carriedValues } = state
      state.carriedParts = carriedParts.filter(part =>
        part === 'origin'
          ? origin === carriedValues.origin
          : conveyanceId === carriedValues.conveyanceId,
      )
    },
  )
}
