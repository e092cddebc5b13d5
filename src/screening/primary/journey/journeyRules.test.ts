// @vitest-environment node
import { expect, test } from 'vitest'
import { buildSettings } from '@/buildSettings'
import { EBOLA_PRONE_ALPHA2 } from '@/records/countryRules'
import { emptyJourney, type JourneyDetails, UNKNOWN_ORIGIN } from './journeyDetails'
import { journeyFields } from './journeyFields'
import { type GapOptions, journeyGaps } from './journeyGaps'

/**
 * Taken from the list itself, so the follow-up cases hold when its countries change.
 */
const [PRIORITY = ''] = EBOLA_PRONE_ALPHA2

/**
 * A complete arrival except for contact details and address, so a case names just what it changes.
 * Under ENTRY without options it would lack 'email' and 'address'.
 */
const arrival: JourneyDetails = {
  ...emptyJourney(),
  origin: 'FR',
  visitedNone: true,
  conveyanceType: 'AIR',
  conveyanceId: 'af 12',
}
/**
 * visitedNone has to be turned off as well: the base has it on, and followUpVerdict would then see
 * an empty list.
 */
const viaPriorityCountry = { visited: [PRIORITY], visitedNone: false }

interface GapCase {
  traveller: string
  direction: string | null
  journey: Partial<JourneyDetails>
  options?: GapOptions
  /**
   * Keys in the order in which the form asks. 'email' stands both for a malformed address and for
   * having no way to reach the traveller.
   */
  gaps: string[]
}

const whenReachable = true
// Without whenReachable everybody must be reachable, which is why the transit case lacks 'email'.
// With it, symptoms or a follow-up bring the demand back. The address ' 12 ' fails because fewer
// than three visible characters remain, and "No email or phone" does not excuse malformed text
// that is still in the fields.
test.each<GapCase>([
  {
    traveller: 'whose form is empty',
    direction: 'ENTRY',
    journey: emptyJourney(),
    gaps: ['origin', 'visited', 'conveyance', 'email', 'address'],
  },
  {
    traveller: 'who leaves',
    direction: 'exit',
    journey: emptyJourney(),
    gaps: ['origin'],
  },
  {
    traveller: 'in transit',
    direction: 'TRANSIT',
    journey: {},
    gaps: ['email'],
  },
  {
    traveller: 'without a flight number',
    direction: 'ENTRY',
    journey: { conveyanceId: '-' },
    options: { whenReachable },
    gaps: ['conveyanceId'],
  },
  {
    traveller: 'on foot whom nobody needs to reach',
    direction: 'ENTRY',
    journey: { conveyanceType: 'FOOT', conveyanceId: '' },
    options: { whenReachable },
    gaps: [],
  },
  {
    traveller: 'from a priority country',
    direction: 'ENTRY',
    journey: viaPriorityCountry,
    options: { whenReachable },
    gaps: ['email', 'address'],
  },
  {
    traveller: 'who was nowhere else, whatever is still ticked',
    direction: 'ENTRY',
    journey: { visited: [PRIORITY] },
    options: { whenReachable },
    gaps: [],
  },
  {
    traveller: 'with symptoms, no contact and half an address',
    direction: 'ENTRY',
    journey: { noContact: true, address: ' 12 ' },
    options: { whenReachable, symptomatic: true },
    gaps: ['address'],
  },
  {
    traveller: 'with a wrong address left behind "No email or phone"',
    direction: 'TRANSIT',
    journey: { noContact: true, email: 'ann@', phone: '12' },
    options: { whenReachable },
    gaps: ['email', 'phone'],
  },
])('a traveller $traveller lacks $gaps', ({ direction, journey, options, gaps }) => {
  // The case is spread last so that its values win over the base. A case without options passes
  // undefined, which selects the defaults of journeyGaps.
  const found = journeyGaps({ ...arrival, ...journey }, direction, options)
  expect(found.map(({ key }) => key)).toEqual(gaps)
})

test('a missing identifier is asked for by its name', () => {
  // The literal type from "as const" is needed, since a plain string would not fit the conveyance
  // type.
  const journey = { ...arrival, conveyanceType: 'LAND', conveyanceId: '' } as const
  expect(journeyGaps(journey, 'ENTRY', { whenReachable })).toEqual([
    { key: 'conveyanceId', label: 'Enter the vehicle number' },
  ])
})

test('the record holds the journey in one way of writing', () => {
  // The visited list mixes the origin, one country in two spellings and an unreadable code; DE
  // alone may survive, and once.
  const journey: JourneyDetails = {
    ...arrival,
    visited: ['FR', 'de', 'DE', '??'],
    visitedNone: false,
    email: ' Ann@Example.org',
    phone: '0971 234 567',
    address: ' Lodge\n 5,  Main Road ',
  }
  // The leading 0 of the phone number gives way to the home calling code, and line breaks and
  // repeated spaces in the address shrink to single spaces.
  const fields = {
    traveler_origin_country_code: 'FR',
    countries_visited_json: '["DE"]',
    conveyance_type: 'AIR',
    conveyance_identifier: 'AF 12',
    email: 'ann@example.org',
    phone_number: `+${buildSettings.homeCallingCode}971234567`,
    destination_address_text: 'Lodge 5, Main Road',
  }
  expect(journeyFields(journey, 'ENTRY')).toEqual(fields)
  // On leaving, conveyance and contact details are kept although journeyRules no longer asks for
  // them.
  expect(journeyFields(journey, 'EXIT')).toEqual({ ...fields, countries_visited_json: null })
  // The form still holds a valid email and phone here, so the tick alone must empty both fields.
  expect(journeyFields({ ...journey, noContact: true }, 'ENTRY')).toEqual({
    ...fields,
    email: null,
    phone_number: null,
  })
})

// In the first row DE is still listed, but visitedNone overrules it. In the second the base origin
// FR is filtered out, which leaves an answered, empty list.
test.each<[string, Partial<JourneyDetails>, string | null]>([
  ['nowhere else', { visited: ['DE'], visitedNone: true }, '[]'],
  ['the country of origin alone', { visited: ['FR'], visitedNone: false }, '[]'],
  ['no answer', { visited: [], visitedNone: false }, null],
])('%s is told apart in the visited countries', (_, journey, stored) => {
  expect(journeyFields({ ...arrival, ...journey }, 'ENTRY').countries_visited_json).toBe(stored)
})

test('an unknown origin and a walk across the border are stored as such', () => {
  // The base still carries 'af 12', which must not reach the record of somebody on foot.
  const journey = { ...arrival, origin: UNKNOWN_ORIGIN, conveyanceType: 'FOOT' } as const
  expect(journeyFields(journey, 'ENTRY')).toMatchObject({
    traveler_origin_country_code: 'UNKNOWN',
    conveyance_type: 'FOOT',
    conveyance_identifier: null,
  })
  // The filter would let an empty string through, so this proves that each field is null and not
  // merely blank.
  expect(Object.values(journeyFields(null, 'ENTRY')).filter(value => value !== null)).toEqual([])
})
