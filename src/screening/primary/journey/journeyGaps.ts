import { followUpRequired, normalizeCountriesVisited } from '@/records/countryRules'
import { visibleText } from '../form/visibleText'
import { emailProblem, phoneProblem, tidyEmail } from './contact'
import { findConveyance, normalizeConveyanceId } from './conveyance'
import { emptyJourney, type JourneyDetails, journeyRules } from './journeyDetails'

/** Something that blocks the save until the officer has seen to it. */
export interface UnmetRequirement {
  /** The form field it belongs to, or "guard" when the user may not screen. */
  key: string
  label: string
}

export interface GapOptions {
  /** Ask for contact details only of travellers who may have to be reached. */
  whenReachable?: boolean
  symptomatic?: boolean
}

/** Whether this journey calls for the 21-day follow-up, and for which countries. */
export function followUpVerdict(journey: JourneyDetails, direction: string | null | undefined) {
  const { origin, visited, visitedNone } = journey
  return followUpRequired({ direction, origin, visited: visitedNone ? [] : visited })
}

export function isVisitedAnswered({ visited, visitedNone }: JourneyDetails): boolean {
  return visitedNone || normalizeCountriesVisited(visited).length > 0
}

/** What the journey and contact part of the form still lacks, in the order in which it is asked. */
export function journeyGaps(
  given: JourneyDetails | null | undefined,
  direction: string | null | undefined,
  { whenReachable = false, symptomatic = false }: GapOptions = {},
): UnmetRequirement[] {
  const journey = given ?? emptyJourney()
  const asked = journeyRules(direction)
  const conveyance = findConveyance(journey.conveyanceType)
  const conveyanceId = normalizeConveyanceId(journey.conveyanceType, journey.conveyanceId)
  const mustReach = !whenReachable || symptomatic || followUpVerdict(journey, direction).required
  const isReachable = journey.noContact || tidyEmail(journey.email) || journey.phone.trim()

  const answers: [isMissing: boolean, key: string, label: string][] = [
    [!journey.origin, 'origin', 'Choose where the traveller is coming from — or "Not known"'],
    [
      asked.visited && !isVisitedAnswered(journey),
      'visited',
      'Tick the countries visited in the last 21 days — or "Nowhere else"',
    ],
    [
      asked.conveyance && conveyance?.needsId === true && !conveyanceId,
      'conveyanceId',
      conveyance?.value === 'AIR' ? 'Enter the flight number' : 'Enter the vehicle number',
    ],
    [asked.conveyance && !conveyance, 'conveyance', 'Choose how the traveller arrived'],
    [asked.contact && emailProblem(journey.email) !== '', 'email', 'Correct the email address'],
    [asked.contact && phoneProblem(journey.phone) !== '', 'phone', 'Correct the phone number'],
    [
      asked.contact && mustReach && !isReachable,
      'email',
      'Enter an email or a phone number — or tick "No email or phone"',
    ],
    [
      asked.address && mustReach && visibleText(journey.address).length < 3,
      'address',
      'Enter the address in Kavelia',
    ],
  ]
  return answers.flatMap(([isMissing, key, label]) => (isMissing ? { key, label } : []))
}
