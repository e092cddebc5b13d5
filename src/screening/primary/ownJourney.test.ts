/*
 * Sends a random queue of travelling parties through one desk and checks that each stored
 * screening has the journey of its own party, not that of whoever stood before. `partyFrom` draws
 * the parties, `queueOf` lines up their members, and `answer` fills in what the form still asks.
 * The test remembers which parties it has met, since from their second member on the form must
 * know the journey by itself. The same seed gives the same queue, so a failure can be repeated.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { dbGetAll } from '@/records/database/operations'
import type { TravelDirection } from '@/records/kinds/codes'
import { pick } from '@/records/sync/testingStorm'
import { type Random, randomFrom } from '@/records/testingRandom'
import { setOnline } from '@/shell/testing'
import type { ConveyanceType } from './journey/conveyance'
import { journeyRules } from './journey/journeyDetails'
import { boardingPass, type Desk, openDesk } from './testing'

/** Another or a longer queue: `SEED=7 ORDERS=1000 npx vitest run ownJourney`. */
const SEED = Number(process.env.SEED ?? 1)
/**
 * Each party has one to four members, so 60 parties make 60 to 240 saves.
 */
const PARTIES = Number(process.env.ORDERS ?? 60)

const DIRECTIONS: readonly TravelDirection[] = ['ENTRY', 'EXIT', 'TRANSIT']

interface Leg {
  flight: string
  route: string
}

interface Party {
  direction: TravelDirection
  origin: string
  conveyanceType: ConveyanceType
  conveyanceId: string
  /** On the boarding pass of each of them. */
  legs: Leg[]
  /** Whether that tells how they came. */
  isTold: boolean
  size: number
}

// Nobody knows the countries of GOM, EBB and QVX.
const ARRIVALS = [
  { flight: '0706', route: 'NBOKVN', origin: 'KE' },
  { flight: '0555', route: 'FIHKVN', origin: 'CD' },
  { flight: '0481', route: 'GOMKVN', origin: 'CD' },
  { flight: '0310', route: 'EBBKVN', origin: 'UG' },
]
const ONWARD = { flight: '0990', route: 'KVNJNB' }
const DEPARTURES = [
  { ...ONWARD, origin: 'QV' },
  { flight: '0991', route: 'QVXJNB', origin: 'QV' },
]
const JOURNEY_KEYS = ['origin', 'conveyance', 'conveyanceId']

function partyFrom(random: Random, ways: ConveyanceType[]): Party {
  const direction = pick(random, DIRECTIONS)
  const size = 1 + Math.floor(random() * 4)
  // The origin is split off because boarding passes are made from the leg alone; it stays with the
  // party as the value to expect.
  const { origin, ...leg } = pick(random, direction === 'EXIT' ? DEPARTURES : ARRIVALS)
  // `Number` drops the leading zero, so flight 0706 is expected as `KQ 706`.
  const onFlight = {
    ...{ direction, size, origin },
    ...({ conveyanceType: 'AIR', conveyanceId: `KQ ${Number(leg.flight)}` } as const),
  }
  const byLand = { direction, size, origin: pick(random, ['TZ', 'CD', 'QW']), legs: [] }
  const car = `BAH ${1000 + Math.floor(random() * 9000)}`
  const hasOnward = direction !== 'EXIT' && random() < 0.3
  // The last of these came by air without a pass that says so. With an onward leg their pass shows
  // only the next flight, which must not be taken for the one they came with.
  const parties: Party[] = [
    { ...byLand, isTold: false, conveyanceType: 'FOOT', conveyanceId: '' },
    { ...byLand, isTold: false, conveyanceType: 'LAND', conveyanceId: car },
    { ...byLand, isTold: false, conveyanceType: 'SEA', conveyanceId: '' },
    { ...onFlight, isTold: true, legs: hasOnward ? [leg, ONWARD] : [leg] },
    { ...onFlight, isTold: false, legs: hasOnward ? [ONWARD] : [] },
  ]
  return pick(
    random,
    parties.filter(({ conveyanceType }) => ways.includes(conveyanceType)),
  )
}

/** One party after the other; passengers of two flights can stand in one line. */
function queueOf(parties: Party[], random: Random): Party[] {
  const line: Party[] = []
  for (const party of parties) {
    const last = line.at(-1)
    const mixes = party.isTold && last?.isTold
    for (let n = 0; n < party.size; n++) {
      // Places a member before the last one of the previous party, or at the end. From A A A, a
      // first B can go to place 2, giving A A B A, and a second to place 3, giving A A B B A.
      const place = mixes && random() < 0.5 ? line.lastIndexOf(last) : line.length
      line.splice(place, 0, party)
    }
  }
  return line
}

/** Answers what the form asks, one thing after the other, and gives back what that was. */
function answer({ state, derived }: Desk, { origin, conveyanceType, conveyanceId }: Party) {
  const answers = new Map<string, object>([
    ['origin', { origin }],
    ['visited', { visitedNone: true }],
    ['conveyance', { conveyanceType, conveyanceId }],
    ['conveyanceId', { conveyanceType, conveyanceId }],
    ['email', { noContact: true }],
    ['address', { address: 'Hill Road 5' }],
  ])
  const asked: string[] = []
  // An answer can change what is missing, so the gaps are read anew after each. One that does not
  // fill its gap brings up the same key again, and the error ends what would be an endless loop.
  for (let [gap] = derived.unmetRequirements; gap; [gap] = derived.unmetRequirements) {
    if (asked.includes(gap.key)) throw new Error(`Asked again: ${gap.label}`)
    asked.push(gap.key)
    Object.assign(state.journey, answers.get(gap.key))
  }
  return asked
}

beforeEach(() => {
  for (const level of ['log', 'debug'] as const) vi.spyOn(console, level).mockReturnValue()
  setOnline(false)
})

it.each<
  [
    post: string,
    poeType: string | undefined,
    ways: ConveyanceType[],
    leaveBy: ConveyanceType | null,
  ]
>([
  ['a post of any kind', undefined, ['FOOT', 'LAND', 'SEA', 'AIR'], null],
  ['a land border', 'land_border', ['FOOT', 'LAND'], null],
  ['a port', 'lake_port', ['SEA'], 'SEA'],
  ['an airport', 'airport', ['AIR'], 'AIR'],
])(
  `%s keeps everybody's own journey, and asks nobody twice (seed ${SEED})`,
  async (_, poe_type, ways, leaveBy) => {
    const random = randomFrom(SEED)
    const desk = await openDesk({ poe_type })
    const { state } = desk
    const parties = Array.from({ length: PARTIES }, () => partyFrom(random, ways))
    // Holds the objects themselves, so two parties with equal details still count as two.
    const met = new Set<Party>()

    const line = queueOf(parties, random)
    for (const [n, party] of line.entries()) {
      const { direction, origin, conveyanceType, conveyanceId, legs, isTold } = party
      const asksConveyance = journeyRules(direction).conveyance
      // In about three of ten cases a direction is chosen at random, which may even be the right
      // one. The right one is chosen after each slip and before the save.
      const slip = () => random() < 0.3 && desk.chooseDirection(pick(random, DIRECTIONS))

      slip()
      if (random() < 0.5) desk.chooseDirection(direction)
      if (legs.length > 0) await desk.onScanResult(boardingPass(...legs))
      desk.chooseDirection(direction)
      const name = `TRAVELLER ${[...String(n)].map(digit => 'ABCDEFGHIJ'[Number(digit)]).join('')}`
      Object.assign(state.form, { name, gender: 'FEMALE' })
      // Only the first member of a party without a telling pass says where they come from. For the
      // others nothing is entered here.
      if (!met.has(party) && !isTold) {
        const isOther = state.journey.origin !== origin
        state.journey.origin = origin
        // What watches the origin gets to run before `conveyanceType` is read below.
        await nextTick()
        // How another country's travellers came, the form asks by itself, unless it shows a flight.
        if (asksConveyance && (!isOther || state.journey.conveyanceType === 'AIR')) {
          Object.assign(state.journey, { conveyanceType, conveyanceId })
        }
      }
      await nextTick()
      slip()
      desk.chooseDirection(direction)

      const asked = answer(desk, party)
      const told = `traveller ${n}: ${JSON.stringify(party)}`
      if (met.has(party)) for (const key of JOURNEY_KEYS) expect(asked, told).not.toContain(key)
      met.add(party)
      await desk.submitCapture()
      // Ends the pause after a save by hand, because the next traveller follows at once.
      state.saveCooldown = false

      // When the direction does not ask for the conveyance and no pass tells it, the post decides:
      // SEA at the port, AIR at the airport, null elsewhere, and no identifier.
      const isKnown = asksConveyance || isTold
      expect(state.lastSaved, told).toMatchObject({
        traveler_full_name: name,
        traveler_origin_country_code: origin,
        conveyance_type: isKnown ? conveyanceType : leaveBy,
        conveyance_identifier: (isKnown && conveyanceId) || null,
      })
    }
    expect(await dbGetAll('primary_screenings')).toHaveLength(line.length)
    desk.close()
  },
)
