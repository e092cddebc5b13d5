import { dbCount, dbGet } from '@/records/database/operations'
import { allRecords } from '@/records/database/slices'
import { STORES } from '@/records/database/stores'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { parseSqlTimestamp } from '@/records/time/timestamps'
import { screeningsSince } from '../lists/storedScreenings'
import { documentKey } from './identityValues'

export type VisitIndex = ReturnType<typeof visitIndex>

const STORE = STORES.PRIMARY_SCREENINGS

/**
 * Finds the screenings of one traveller among all that the device holds. To read thousands of them
 * for every traveller in the line would keep a phone busy, so they are read once for a view.
 */
export function visitIndex() {
  const known = new Set<string>()
  /** By traveller key and by document number. */
  const uuids = new Map<string, string[]>()
  let latest = 0
  let updating: Promise<void> = Promise.resolve()

  function add(screening: PrimaryScreeningRecord) {
    const { client_uuid, traveller_key, travel_document_number, captured_at } = screening
    if (known.has(client_uuid)) return
    known.add(client_uuid)
    latest = Math.max(latest, parseSqlTimestamp(captured_at))
    for (const key of [traveller_key, documentKey(travel_document_number)]) {
      if (key) uuids.set(key, [...(uuids.get(key) ?? []), client_uuid])
    }
  }

  async function update() {
    const count = await dbCount(STORE)
    if (known.size > 0 && known.size < count) {
      for (const screening of await screeningsSince(latest)) add(screening)
    }
    if (known.size === count) return
    known.clear()
    uuids.clear()
    for await (const slice of allRecords(STORE)) slice.forEach(add)
  }

  /** The screenings under any of the keys, as they are stored now. */
  async function find(keys: (string | null)[]): Promise<PrimaryScreeningRecord[]> {
    updating = updating.catch(() => {}).then(update)
    await updating
    const found = new Set(keys.flatMap(key => uuids.get(key ?? '') ?? []))
    const records = await Promise.all([...found].map(uuid => dbGet(STORE, uuid)))
    return records.filter(record => record !== null)
  }

  return { find }
}
