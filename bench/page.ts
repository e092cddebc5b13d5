// What the measuring modules share; it runs in the browser.

import type { AuthSession } from '@/records/access/session'
import { getDb } from '@/records/database/connection'
import { newRecordEnvelope } from '@/records/recordEnvelope'

export const officer: AuthSession = {
  id: 1,
  role_key: 'SCREENER',
  country_code: 'QV',
  poe_code: 'Northgate Land Post',
}

/** A screening as an officer leaves it, unsent unless the fields say otherwise. */
export function newScreening(fields: Record<string, unknown> = {}) {
  return newRecordEnvelope(officer, {
    direction: 'ENTRY',
    gender: 'FEMALE',
    traveler_full_name: 'Okello Grace',
    traveler_nationality_country_code: 'QV',
    travel_document_type: 'PASSPORT',
    travel_document_number: 'A1234567',
    phone_number: '+256700000000',
    destination_address_text: 'Plot 5, Market Road, Northgate',
    countries_visited_json: '["KE","CD"]',
    captured_at: '2026-01-05 08:00:00',
    symptoms_present: 0,
    ...fields,
  })
}

export async function timed(work: () => Promise<unknown>) {
  const start = performance.now()
  await work()
  return performance.now() - start
}

export async function emptyStores() {
  const db = await getDb()
  const transaction = db.transaction([...db.objectStoreNames], 'readwrite')
  for (const name of db.objectStoreNames) transaction.objectStore(name).clear()
  await committed(transaction)
}

export function committed(transaction: IDBTransaction) {
  return new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error)
  })
}

/** The longest time in which nothing else could run while the work went on. */
export async function longestBlock(work: () => Promise<unknown>) {
  // What was made before would have to be cleared in the midst of the work.
  globalThis.gc?.()
  const { port1, port2 } = new MessageChannel()
  let longest = 0
  let last = performance.now()
  port1.onmessage = () => {
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
    port2.postMessage(null)
  }
  port2.postMessage(null)
  await work()
  port1.close()
  return longest
}
