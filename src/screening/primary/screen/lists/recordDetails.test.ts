/*
 * Checks the rows of a screening's sheet one label at a time. The rows are turned into an object
 * keyed by label, so a row that was left out reads as undefined and can be told from one that
 * holds a dash. This relies on no label occurring twice, as the later row would replace the
 * earlier.
 */
import { expect, it } from 'vitest'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { recordDetails } from './recordDetails'

function details(fields: Partial<PrimaryScreeningRecord>) {
  return Object.fromEntries(recordDetails(fields).map(({ label, value }) => [label, value]))
}

// A document check without a number gives no row at all, and neither does a missing void reason.
// The origin CD brings the follow-up even on the way out, and a null `id` gives way to
// `server_id`.
it.each<[Partial<PrimaryScreeningRecord>, string, string | undefined]>([
  [{ countries_visited_json: '[]' }, 'Also in, last 21 days', 'Nowhere else'],
  [{ countries_visited_json: '["TZ","CD"]' }, 'Also in, last 21 days', 'Tanzania, DR Congo'],
  [{}, 'Also in, last 21 days', '—'],
  [
    { traveler_origin_country_code: 'CD', traveler_direction: 'EXIT' },
    'Travelling from',
    'DR Congo · 21-day follow-up',
  ],
  [{ traveler_origin_country_code: 'UNKNOWN' }, 'Travelling from', 'Not known'],
  [{}, 'Travelling from', '—'],
  [{ conveyance_type: 'AIR', conveyance_identifier: 'KQ 706' }, 'Arrived by', 'Flight · KQ 706'],
  [{ conveyance_type: 'FOOT' }, 'Arrived by', 'On foot'],
  [{ conveyance_identifier: 'KQ 706' }, 'Arrived by', '—'],
  [
    { travel_document_number: 'A1', document_check: 'READ' },
    'Document',
    'A1 · Read — check digits not proven',
  ],
  [{ travel_document_number: 'A1' }, 'Document', 'A1'],
  [{ document_check: 'READ' }, 'Document', undefined],
  [{ temperature_value: 38.6, temperature_unit: 'C' }, 'Temperature', '38.6°C'],
  [{}, 'Temperature', 'Not recorded'],
  [{ symptoms_present: 1 }, 'Symptoms', 'Present'],
  [{ sync_status: 'FAILED' }, 'Sync', 'Queued'],
  [{ id: null, server_id: 88 }, 'Server ID', '88'],
  [{}, 'Server ID', 'Not yet on the server'],
  [{ void_reason: 'Test record' }, 'Void Reason', 'Test record'],
  [{}, 'Void Reason', undefined],
])('of %j tells "%s": %s', (fields, label, value) => {
  expect(details(fields)[label]).toBe(value)
})
