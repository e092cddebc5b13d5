/*
 * Checks what a stored screening becomes on its way to the server. One complete record serves as
 * the base for both tests. The first compares the record's field names with the payload's, so that
 * a field can't be left out unnoticed. The second changes a few fields at a time and looks at the
 * limits, conversions and fallbacks.
 */
import { expect, it } from 'vitest'
import type { PrimaryScreeningRecord } from '../../kinds/primaryScreening'
import { newRecordEnvelope } from '../../recordEnvelope'
import { buildPrimaryScreeningPayload } from './primaryScreeningPayload'

/**
 * Fields without a value are written as null and not left out, because the first test goes by the
 * keys of this record.
 */
const screening: PrimaryScreeningRecord = {
  ...newRecordEnvelope({ id: 4, country_code: 'QV', poe_code: 'Northgate Land Post' }),
  traveler_direction: 'ENTRY',
  gender: 'FEMALE',
  traveler_origin_country_code: 'KE',
  countries_visited_json: '[]',
  conveyance_type: 'LAND',
  conveyance_identifier: 'KBX 123',
  email: null,
  phone_number: '+254700000000',
  destination_address_text: null,
  traveler_full_name: 'Grace Phiri',
  temperature_value: 38.6,
  temperature_unit: 'C',
  symptoms_present: 1,
  quick_symptoms_json: '["fever"]',
  captured_at: '2026-03-01 08:00:00',
  captured_timezone: 'Africa/Lusaka',
  referral_created: 1,
  record_status: 'COMPLETED',
  void_reason: null,
  traveler_nationality_country_code: 'KE',
  travel_document_type: 'PASSPORT',
  travel_document_number: 'A1234567',
  traveler_age_years: 34,
  traveler_dob: '1991-06-02',
  followup_required: 1,
  traveller_key: 'KE:A1234567',
  capture_method: 'SCAN',
  travel_document_expiry: '2030-01-01',
  travel_document_issuer: 'KEN',
  document_check: 'VERIFIED',
  departure_airport: null,
  autofill_json: null,
  capture_seconds: 20,
}

// The list below has to match exactly: the test fails when a new record field is not sent, and
// also when a listed one starts to be sent.
it('tells the server what was screened, and nothing of the phone’s own bookkeeping', () => {
  const record = { ...screening, id: 7, _4xx_streak: 1 }
  const payload = buildPrimaryScreeningPayload(record)
  expect(payload).toMatchObject({ captured_by_user_id: 4, traveler_full_name: 'Grace Phiri' })
  // A new field belongs either in the payload or here.
  const kept = [
    ...['id', 'server_id', 'server_received_at', 'idempotency_key', 'created_at', 'updated_at'],
    ...['created_by_user_id', 'created_by_role', 'sync_status', 'synced_at', 'sync_note'],
    ...['sync_attempt_count', 'last_sync_error', '_4xx_streak', 'traveler_age_years'],
    ...['followup_required', 'referral_created', 'record_status', 'void_reason', 'traveller_key'],
  ]
  // `in` looks at the key and not at its value, so a field that is sent as null still counts as
  // sent.
  const isKept = (field: string) => !(field in payload)
  expect(Object.keys(record).filter(isKept).sort()).toEqual(kept.sort())
})

/**
 * `["KE",""]` has 9 characters, so padding the second entry to `length - 9` gives a text of
 * exactly `length`. For 2000 that means 1991 spaces.
 */
const jsonOfLength = (length: number) => JSON.stringify(['KE', ''.padEnd(length - 9)])

// Each row gives a title, the changed fields and the expected part of the payload. The long name
// has 151 characters and must come back without the space before its last letter. The e-mail
// address has 195 characters and the autofill text 308, and both are dropped whole. The pairs 3600
// and 3601, and 2000 and 2001, stand on either side of a limit.
it.each<[string, Partial<PrimaryScreeningRecord>, object]>([
  [
    'cuts a long name',
    { traveler_full_name: `${'a'.repeat(149)} b` },
    { traveler_full_name: 'a'.repeat(149) },
  ],
  ['drops a long e-mail address', { email: `${'a'.repeat(180)}@border.example` }, { email: null }],
  [
    'turns autofill sources into text',
    { autofill_json: { identity: 'SCAN' } },
    { autofill_json: '{"identity":"SCAN"}' },
  ],
  [
    'drops long autofill sources',
    { autofill_json: { a: 'b'.repeat(300) } },
    { autofill_json: null },
  ],
  ['keeps an hour of capture', { capture_seconds: 3600 }, { capture_seconds: 3600 }],
  ['drops a longer capture', { capture_seconds: 3601 }, { capture_seconds: null }],
  ['drops a capture of part of a second', { capture_seconds: 12.5 }, { capture_seconds: null }],
  [
    'turns a list of countries into text',
    { countries_visited_json: ['KE', 'TZ'] },
    { countries_visited_json: '["KE","TZ"]' },
  ],
  [
    'keeps a long list of countries',
    { countries_visited_json: jsonOfLength(2000) },
    { countries_visited_json: jsonOfLength(2000) },
  ],
  [
    'shortens a list that is too long',
    { countries_visited_json: jsonOfLength(2001) },
    { countries_visited_json: '["KE"]' },
  ],
  [
    'falls back on the phone’s own values',
    { created_by_user_id: null, device_id: '', record_version: 0 },
    { captured_by_user_id: 9, device_id: 'unknown', record_version: 1 },
  ],
])('%s', (_, fields, expected) => {
  // Every row gets fallback user 9, but it shows only in the last one, where the creator is null.
  // Elsewhere the record's own user 4 goes first.
  const payload = buildPrimaryScreeningPayload({ ...screening, ...fields }, { fallbackUserId: 9 })
  expect(payload).toMatchObject(expected)
})
