import { parseJson } from '@/records/keyValueStorage'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { words } from '@/records/rowReader'
import { isFebrile } from '@/records/temperature'
import { serverDateKey, serverHour } from '@/records/time/calendar'
import { parseTimestamp } from '@/records/time/timestamps'
import { isCountedRecord, isFlagSet, isReferredScreening, looseText } from '@/records/values'
import { type Placed, placesOf } from '../usersArea'

/** All that the report needs of a screening, read once: there may be 20,000 of them. */
export interface ScreeningRow extends Placed {
  client_uuid: string
  /** Neither voided nor deleted. */
  counted: boolean
  direction: string
  gender: string
  /** On the server's calendar; empty, and no hour, when the time cannot be read. */
  day: string
  hour: number | null
  symptomatic: boolean
  febrile: boolean
  referred: boolean
  symptoms: string[]
}

/** A stored screening, or one that the server lists. */
type Screening = { client_uuid: string } & { [Field in keyof PrimaryScreeningRecord]?: unknown }

export function toScreeningRow(record: Screening): ScreeningRow {
  const capturedAt = parseTimestamp(record.captured_at, 'device')
  const chips = record.quick_symptoms_json
  return {
    client_uuid: record.client_uuid,
    counted: isCountedRecord(record),
    ...placesOf(record),
    direction: looseText(record.traveler_direction),
    gender: looseText(record.gender),
    day: serverDateKey(capturedAt),
    hour: serverHour(capturedAt),
    symptomatic: isFlagSet(record.symptoms_present),
    febrile: isFebrile(record),
    referred: isReferredScreening(record),
    symptoms: words(typeof chips === 'string' ? parseJson(chips) : chips),
  }
}

/** For the figures the server's row wins, in the place of the phone's. */
export function mergeServerScreenings(
  local: readonly ScreeningRow[],
  listed: readonly Screening[],
) {
  const rows = new Map(local.map(row => [row.client_uuid, row]))
  for (const record of listed) rows.set(record.client_uuid, toScreeningRow(record))
  return [...rows.values()]
}
