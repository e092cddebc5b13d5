import { capturedWithin } from '@/records/database/capturedWithin'
import { addDays, serverDateKey } from '@/records/time/calendar'

/** The screenings of a point of entry on the days from `from` to `to` of the home calendar. */
export async function screeningsOfDays(poeCode: string, from: string, to: string) {
  // The days begin at 22:00 UTC. Times with a "T" or a zone, out of other builds, sort a little off.
  const range = IDBKeyRange.bound(`${addDays(from, -1)} 22`, addDays(to, 2))
  const records = await capturedWithin(range)
  return records.filter(record => {
    const day = serverDateKey(record.captured_at)
    return record.poe_code === poeCode && !record.deleted_at && day >= from && day <= to
  })
}

/** The screenings of every point of entry since a moment in epoch milliseconds. */
export function screeningsSince(time: number) {
  const earliest = new Date(time).toISOString().slice(0, 19).replace('T', ' ')
  return capturedWithin(IDBKeyRange.lowerBound(earliest))
}
