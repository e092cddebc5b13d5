import type { KeyValueStorage } from '@/records/keyValueStorage'
import type { ConveyanceType } from './conveyance'
import type { JourneyFields } from './journeyFields'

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

export declare function readRecentJourney(now?: number, storage?: KeyValueStorage): RecentJourney
export declare function recentOrigin(now?: number, storage?: KeyValueStorage): RecentOrigin
export declare function rememberJourney(
  fields: JourneyFields,
  now?: number,
  storage?: KeyValueStorage,
): void
