import { isRecord, recordsIn } from '@/records/guards'
import { deviceStorage, type KeyValueStorage, parseJson } from '@/records/keyValueStorage'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { RECENT_JOURNEY_KEY } from '@/records/storageKeys'
import { alpha2, trimmedText } from '@/records/values'
import { type ConveyanceType, findConveyance } from './conveyance'
import { isLeaving } from './journeyDetails'
import type { JourneyFields } from './journeyFields'

/** Travellers of one flight or bus stand in line for about that long. */
const JOURNEY_LIFETIME_MS = 60 * 60_000
const ADDRESS_LIFETIME_MS = 12 * 60 * 60_000
/** The flights of an hour, and the vehicles between them. */
const MAX_JOURNEYS = 30
const MAX_ADDRESSES = 3

export interface RecentConveyance {
  type: ConveyanceType
  id: string
}

/** What the journey card offers from the travellers before. */
export interface RecentJourney {
  conveyance: RecentConveyance | null
  addresses: string[]
}

/** How a saved traveller came; empty for what nobody told. */
export interface PastJourney {
  /** Epoch milliseconds. */
  at: number
  isExit: boolean
  /** Alpha-2 code. */
  origin: string
  conveyanceType: ConveyanceType | ''
  conveyanceId: string
  /** Where the boarding pass begins. */
  airport: string
}

interface RecentMemory {
  /** Newest first, and one for each flight, vehicle or other way to come. */
  journeys: PastJourney[]
  /** Newest first. */
  addresses: { text: string; at: number }[]
}

/** An entry from the future was saved before the clock was set back: its age is not known. */
const isFresh = (at: unknown, now: number, lifetimeMs: number): at is number =>
  typeof at === 'number' && at <= now && now - at < lifetimeMs

function readMemory(now: number, storage: KeyValueStorage): RecentMemory {
  const stored = parseJson(storage.get(RECENT_JOURNEY_KEY))
  const { journeys, addresses } = isRecord(stored) ? stored : {}
  return {
    journeys: recordsIn(journeys).flatMap(({ at, ...journey }) =>
      isFresh(at, now, JOURNEY_LIFETIME_MS)
        ? {
            at,
            isExit: journey.isExit === true,
            origin: alpha2(journey.origin),
            conveyanceType: findConveyance(journey.conveyanceType)?.value ?? '',
            conveyanceId: trimmedText(journey.conveyanceId),
            airport: trimmedText(journey.airport),
          }
        : [],
    ),
    addresses: recordsIn(addresses).flatMap(({ at, ...address }) => {
      const text = trimmedText(address.text)
      return text && isFresh(at, now, ADDRESS_LIFETIME_MS) ? { text, at } : []
    }),
  }
}

export function readRecentJourney(now = Date.now(), storage = deviceStorage): RecentJourney {
  const { journeys, addresses } = readMemory(now, storage)
  const offered = journeys.flatMap(({ isExit, conveyanceType, conveyanceId: id }) => {
    const conveyance = findConveyance(conveyanceType)
    return !isExit && conveyance?.needsId && id ? { type: conveyance.value, id } : []
  })
  return { conveyance: offered[0] ?? null, addresses: addresses.map(({ text }) => text) }
}

/**
 * The journey that the next traveller is taken to share: that of the last one, or with a boarding
 * pass that of the last one on the same flight. Who leaves shares none with those who arrive.
 */
export function journeyBefore(
  direction: string | null | undefined,
  flight: Pick<PastJourney, 'conveyanceId' | 'airport'> | null = null,
  now = Date.now(),
  storage = deviceStorage,
): PastJourney | undefined {
  const { journeys } = readMemory(now, storage)
  const isAlike = ({ isExit }: PastJourney) => isExit === isLeaving(direction)
  if (!flight) return journeys.slice(0, 1).find(isAlike)
  const ofFlight = journeys.filter(
    journey => isAlike(journey) && journey.conveyanceId === flight.conveyanceId,
  )
  // A flight can have several stops; who was entered without a pass has boarded at any of them.
  const isDirect = ofFlight.every(({ airport }) => !airport)
  return isDirect ? ofFlight[0] : ofFlight.find(({ airport }) => airport === flight.airport)
}

type RememberedFields = JourneyFields &
  Partial<Pick<PrimaryScreeningRecord, 'traveler_direction' | 'departure_airport'>>

/** Keeps a saved traveller's journey for the next ones. */
export function rememberJourney(
  fields: RememberedFields,
  now = Date.now(),
  storage = deviceStorage,
) {
  const memory = readMemory(now, storage)
  const journey: PastJourney = {
    at: now,
    isExit: isLeaving(fields.traveler_direction),
    origin: alpha2(fields.traveler_origin_country_code),
    conveyanceType: findConveyance(fields.conveyance_type)?.value ?? '',
    conveyanceId: fields.conveyance_identifier ?? '',
    airport: fields.departure_airport ?? '',
  }
  const keyOf = ({ isExit, conveyanceType, conveyanceId, airport }: PastJourney) =>
    [isExit, conveyanceType, conveyanceId, airport].join('|')
  const otherJourneys = memory.journeys.filter(other => keyOf(other) !== keyOf(journey))

  const text = trimmedText(fields.destination_address_text)
  const otherAddresses = memory.addresses.filter(
    other => other.text.toLowerCase() !== text.toLowerCase(),
  )
  const next: RecentMemory = {
    journeys: [journey, ...otherJourneys].slice(0, MAX_JOURNEYS),
    addresses: text
      ? [{ text, at: now }, ...otherAddresses].slice(0, MAX_ADDRESSES)
      : memory.addresses,
  }
  storage.set(RECENT_JOURNEY_KEY, JSON.stringify(next))
}
