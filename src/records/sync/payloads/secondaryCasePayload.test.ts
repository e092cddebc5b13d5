/*
 * Checks how a stored case is translated for the server. A small, newly opened case is the base,
 * and each test adds only what it is about: older or newer words, fields that must be absent, and
 * repeated rows. Together they fix the difference between a field sent as null and one not sent at
 * all.
 */
import { expect, it } from 'vitest'
import type { SecondaryCase } from '../../kinds/secondaryCase'
import { newRecordEnvelope } from '../../recordEnvelope'
import { buildSecondaryCasePayload } from './secondaryCasePayload'

/**
 * The opener is stored as the text '5', while the first row below expects the number 5.
 */
const secondaryCase: SecondaryCase = {
  ...newRecordEnvelope({ id: 3 }),
  primary_screening_id: 'screening',
  notification_id: 'referral',
  opened_by_user_id: '5',
  opened_at: '2026-03-01 08:00:00',
  opened_timezone: null,
  case_status: 'IN_PROGRESS',
}

// In the last two rows, an empty detail is sent as null, and an outcome is expected only beside a
// filled detail.
it.each<[string, object, object]>([
  [
    'a case that has just been opened',
    {},
    {
      user_id: 5,
      traveler_gender: 'UNKNOWN',
      officer_notes: null,
      followup_required: 0,
      symptoms: [],
    },
  ],
  [
    'older words',
    { triage_category: 'routine', risk_level: 'severe', case_status: undefined },
    { triage_category: 'NON_URGENT', risk_level: 'MEDIUM', case_status: 'IN_PROGRESS' },
  ],
  [
    'newer dispositions',
    { final_disposition: 'ISOLATED_ADMITTED' },
    { final_disposition: 'ISOLATED' },
  ],
  [
    'an empty detail',
    { disposition_details: '', screening_outcome: '  ' },
    { disposition_details: null },
  ],
  [
    'a detail with its outcome',
    { disposition_details: 'Left', screening_outcome: 'LEFT' },
    { screening_outcome: 'LEFT' },
  ],
])('sends %s in the words that the server takes', (_, fields, expected) => {
  expect(buildSecondaryCasePayload({ ...secondaryCase, ...fields })).toMatchObject(expected)
})

// The outcome is set here without a detail, and neither may be sent. A null would not do, since
// `in` finds the key whatever its value.
it('leaves out what a case does not have', () => {
  const payload = buildSecondaryCasePayload({ ...secondaryCase, screening_outcome: 'LEFT' })
  const absent = [
    'disposition_details',
    'screening_outcome',
    'seat_number',
    'sync_status',
    'samples',
  ]
  expect(absent.filter(field => field in payload)).toEqual([])
})

// The two fever rows contradict each other, and the first, with `is_present: 1`, has to win.
it('sends one row for each code, the first that was stored', () => {
  const row = {
    client_uuid: 'row',
    secondary_screening_id: 'case',
    sync_status: 'UNSYNCED',
  } as const
  const symptom = { ...row, symptom_code: 'fever', onset_date: null, details: null }
  // Of the four stays two are left. ' ke ' and 'KE' in transit count as the same, the visit to KE
  // is a separate stay, and the row without a country is dropped.
  const stay = { ...row, arrival_date: null, departure_date: null }
  const payload = buildSecondaryCasePayload(secondaryCase, {
    symptoms: [
      { ...symptom, is_present: 1 },
      { ...symptom, is_present: 0 },
    ],
    travelCountries: [
      { ...stay, country_code: ' ke ', travel_role: 'TRANSIT' },
      { ...stay, country_code: 'KE', travel_role: 'TRANSIT' },
      { ...stay, country_code: 'KE', travel_role: 'VISITED' },
      { ...stay, country_code: '', travel_role: 'VISITED' },
    ],
  })
  expect(payload.symptoms).toEqual([
    { symptom_code: 'fever', is_present: 1, onset_date: null, details: null },
  ])
  // The first row goes out as ' ke ', just as it was stored: tidying the code serves the
  // comparison only.
  expect(payload.travel_countries.map(({ country_code }) => country_code)).toEqual([' ke ', 'KE'])
})
