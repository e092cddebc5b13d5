import { isRecord, recordsIn } from '@/records/guards'
import { deviceStorage, type KeyValueStorage, parseJson } from '@/records/keyValueStorage'
import { RECENT_JOURNEY_KEY } from '@/records/storageKeys'
import { alpha2, trimmedText } from '@/records/values'
import { type ConveyanceType, findConveyance } from './conveyance'
import type { JourneyFields } from './journeyFields'

/** Travellers of one flight or bus stand in line for about that long. */
const JOURNEY_LIFETIME_MS = 60 * 60_000
const ADDRESS_LIFETIME_MS = 12 * 60 * 60_000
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

/** What the next traveller starts with. */
export interface RecentOrigin {
  origin: string | null
  conveyance: RecentConveyance | null
}

/** As read from the storage; `at` holds the time at which an entry was saved. */
type Entry = Record<string, unknown>

interface RecentJourneyMemory {
  origin: Entry | null
  conveyance: Entry | null
  /** Newest first. */
  addresses: Entry[]
}

function readMemory(storage: KeyValueStorage): RecentJourneyMemory {
  const stored = parseJson(storage.get(RECENT_JOURNEY_KEY))
  const { origin, conveyance, addresses } = isRecord(stored) ? stored : {}
  return {
    origin: isRecord(origin) ? origin : null,
    conveyance: isRecord(conveyance) ? conveyance : null,
    addresses: recordsIn(addresses),
  }
}

/** An entry from the future was saved before the clock was set back: its age is not known. */
function isFresh(entry: Entry | null, now: number, lifetimeMs: number) {
  const at = entry?.at
  return typeof at === 'number' && at <= now && now - at < lifetimeMs
}

function usableConveyance({ conveyance }: RecentJourneyMemory, now: number) {
  const type = findConveyance(conveyance?.type)
  const id = trimmedText(conveyance?.id)
  const isUsable = type?.needsId && id && isFresh(conveyance, now, JOURNEY_LIFETIME_MS)
  return isUsable ? { type: type.value, id } : null
}

export function readRecentJourney(now = Date.now(), storage = deviceStorage): RecentJourney {
  const memory = readMemory(storage)
  const addresses = memory.addresses
    .filter(entry => isFresh(entry, now, ADDRESS_LIFETIME_MS))
    .map(({ text }) => trimmedText(text))
    .filter(Boolean)
  return {
    conveyance: usableConveyance(memory, now),
    addresses: addresses.slice(0, MAX_ADDRESSES),
  }
}

export function recentOrigin(now = Date.now(), storage = deviceStorage): RecentOrigin {
  const memory = readMemory(storage)
  const isUsable = isFresh(memory.origin, now, JOURNEY_LIFETIME_MS)
  return {
    origin: (isUsable && alpha2(memory.origin?.code)) || null,
    conveyance: usableConveyance(memory, now),
  }
}

/** Keeps a saved traveller's journey for the next one; a traveller on foot leaves the last flight. */
export function rememberJourney(fields: JourneyFields, now = Date.now(), storage = deviceStorage) {
  const memory = readMemory(storage)
  const code = alpha2(fields.traveler_origin_country_code)
  const { conveyance_type: type, conveyance_identifier: id } = fields
  const address = trimmedText(fields.destination_address_text)
  const others = memory.addresses.filter(
    ({ text }) => trimmedText(text).toLowerCase() !== address.toLowerCase(),
  )
  const next: RecentJourneyMemory = {
    origin: code ? { code, at: now } : null,
    conveyance: type && id ? { type, id, at: now } : memory.conveyance,
    addresses: address
      ? [{ text: address, at: now }, ...others].slice(0, MAX_ADDRESSES)
      : memory.addresses,
  }
  storage.set(RECENT_JOURNEY_KEY, JSON.stringify(next))
}
