// @vitest-environment node
import { expect, test } from 'vitest'
import { CASE_FIELD_NORMALIZERS, optionalCaseFields } from './caseFields'
import { dedupeBy } from './lists'

// IN-PROGRESS reaches its value by the fallback, since case_status is only upper-cased and keeps
// the hyphen. Likewise ' HIGH' is not trimmed, matches nothing and becomes MEDIUM. The number 0 is
// falsy and counts as empty, so it gives null rather than OTHER.
test.each([
  ['case_status', 'closed', 'CLOSED'],
  ['case_status', 'IN-PROGRESS', 'IN_PROGRESS'],
  ['case_status', null, 'IN_PROGRESS'],
  ['triage_category', 'non urgent', 'NON_URGENT'],
  ['triage_category', 'Routine', 'NON_URGENT'],
  ['triage_category', 'later', null],
  ['syndrome_classification', 'rash-and-fever', 'RASH_FEVER'],
  ['syndrome_classification', 'CLUSTER_OUTBREAK_SIGNAL', 'OTHER'],
  ['syndrome_classification', '', null],
  ['risk_level', 'high', 'HIGH'],
  ['risk_level', ' HIGH', 'MEDIUM'],
  ['final_disposition', 'Cleared', 'RELEASED'],
  ['final_disposition', 'released no condition', 'RELEASED'],
  ['final_disposition', 'constructor', 'OTHER'],
  ['final_disposition', 0, null],
] as const)('%s %j is sent as %j', (field, value, sent) => {
  expect(CASE_FIELD_NORMALIZERS[field](value)).toBe(sent)
})

test('optional fields are sent when the case has them, the outcome only with its details', () => {
  // A zero is a real answer and is sent; an undefined field is left out.
  const stay = { seat_number: '', planned_length_of_stay_days: 0, departure_datetime: undefined }
  expect(optionalCaseFields({ ...stay, officer_notes: 'n', screening_outcome: 'FIT' })).toEqual({
    seat_number: null,
    planned_length_of_stay_days: 0,
  })
  // Details that are null still count as present, so the outcome goes along.
  const outcome = { disposition_details: null, screening_outcome: 'FIT' }
  expect(optionalCaseFields(outcome)).toEqual(outcome)
})

// Codes are compared without surrounding blanks, and a number serves as a code too.
test('of the rows with one code the first is kept, of those without a code none', () => {
  const rows = [{ code: 'FEVER' }, { code: ' FEVER ' }, { code: ' ' }, {}, { code: 7 }]
  expect(dedupeBy(rows, row => row.code)).toEqual([{ code: 'FEVER' }, { code: 7 }])
  expect(dedupeBy(null, String)).toEqual([])
})
