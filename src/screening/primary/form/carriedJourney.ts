import { watch } from 'vue'
import { trimmedText } from '@/records/values'
import type { CaptureState } from '../captureState'
import { conveyanceFromPoeType } from '../journey/conveyance'
import {
  type FilledPart,
  fillFromBoardingPass,
  fillFromPastJourney,
  journeyOfPass,
} from '../journey/journeyAutofill'
import { emptyJourney, type JourneyDetails, journeyRules } from '../journey/journeyDetails'
import { journeyBefore } from '../journey/recentJourney'

/** The part of a journey that can be known before anybody asks. */
export type FilledJourney = Pick<JourneyDetails, 'origin' | 'conveyanceType' | 'conveyanceId'>

/** Of those who leave nobody asks how, and at a land border that cannot be told. */
function usualConveyance({ session, form: { direction } }: CaptureState) {
  const usual = conveyanceFromPoeType(trimmedText(session?.poe_type))
  return usual === 'LAND' && !journeyRules(direction).conveyance ? '' : usual
}

/** What the point of entry, the travellers before and the scanned boarding passes tell. */
function knownJourney(state: CaptureState) {
  const { boardingPasses, form } = state
  const { direction } = form
  const origin = isAsFilled(state, 'origin') ? '' : state.journey.origin
  const journey = { ...emptyJourney(), origin, conveyanceType: usualConveyance(state) }
  const [flight = null] = boardingPasses.flatMap(pass => journeyOfPass(pass, direction) ?? [])
  const past = journeyBefore(direction, flight)
  const carried = past ? fillFromPastJourney(journey, past, direction) : []
  const passed = boardingPasses.flatMap(pass => fillFromBoardingPass(journey, pass, direction))
  return { journey, carried, passed, airport: flight?.airport ?? null }
}

/** Whether a part stands as it was filled in: the officer has not answered it. */
function isAsFilled({ journey, filledJourney: filled }: CaptureState, part: FilledPart) {
  if (part === 'origin') return journey.origin === filled.origin
  const { conveyanceType, conveyanceId } = filled
  return journey.conveyanceType === conveyanceType && journey.conveyanceId === conveyanceId
}

/**
 * Fills in what is known of the journey, to be called whenever the direction or the boarding passes
 * change: what was filled in before goes, and what the officer has answered stays.
 */
export function fillJourney(state: CaptureState) {
  const { journey, filledJourney } = state
  const { journey: known, carried, passed, airport } = knownJourney(state)
  const { origin, conveyanceType, conveyanceId } = known
  const isOpen = (part: FilledPart, answer: string) =>
    isAsFilled(state, part) || (!answer && passed.includes(part))
  const filled: FilledPart[] = []

  if (isOpen('origin', journey.origin)) {
    journey.origin = filledJourney.origin = origin
    journey.visited = journey.visited.filter(code => code !== origin)
    filled.push('origin')
  }
  if (isOpen('conveyance', journey.conveyanceId)) {
    Object.assign(journey, { conveyanceType, conveyanceId })
    Object.assign(filledJourney, { conveyanceType, conveyanceId })
    filled.push('conveyance')
  }
  const byPass = passed.filter(part => filled.includes(part))
  state.carriedParts = carried.filter(part => filled.includes(part))
  state.passFilled = {
    origin: byPass.includes('origin') ? origin : '',
    conveyanceId: byPass.includes('conveyance') ? conveyanceId : '',
    airport,
  }
}

/**
 * A carried part is the last traveller's until the officer changes it, and with another country how
 * that one came is no longer taken to be true.
 */
export function followCarriedParts(state: CaptureState) {
  watch(
    () => state.journey.origin,
    origin => {
      if (!origin) return
      fillJourney(state)
      // The last traveller may be forgotten by now, but this country has just been chosen.
      state.journey.origin ||= origin
    },
  )
  watch(
    () => [state.journey.origin, state.journey.conveyanceType, state.journey.conveyanceId],
    () => (state.carriedParts = state.carriedParts.filter(part => isAsFilled(state, part))),
  )
}
