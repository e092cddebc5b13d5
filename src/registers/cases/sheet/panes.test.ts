/*
 * Checks the words and tones that the sheet and the card give to cases made from a handful of
 * fields. Each case passes through the same conversion as a register row, so the defaults set
 * there are part of what is tested.
 */
import { expect, test } from 'vitest'
import { referralUuidOf } from '@/records/serverCase'
import { dotted } from '@/shell/wording'
import { caseCard } from '../describe'
import { toRegisterRow } from '../rows'
import { detailOfRow } from './caseDetail'
import { vitalSigns } from './clinical'
import { assessmentRows, caseDuration } from './overview'
import { travellerSections } from './traveller'

/**
 * The fields are spread once more at the end because `toRegisterRow` drops those it does not name,
 * such as `pulse_rate`. They also replace the values it has converted.
 */
const caseWith = (fields: object) => ({ ...detailOfRow(toRegisterRow(fields)), ...fields })

test.each([
  [
    { temperature_value: 102.2, temperature_unit: 'F' },
    { value: '102.2 °F', tone: 'danger', words: 'Fever' },
  ],
  [{ temperature_value: 37.4 }, { value: '37.4 °C' }],
  [{ temperature_value: 35.9 }, { value: '35.9 °C', words: 'Hypothermia' }],
  [{ pulse_rate: 55 }, { value: '55', tone: 'warning' }],
  [{ pulse_rate: 45 }, { value: '45', tone: 'danger' }],
  [{ oxygen_saturation: 93 }, { value: '93%', tone: 'warning' }],
  [
    { respiratory_rate: 31, bp_systolic: 120 },
    { value: '31', tone: 'danger' },
  ],
])('the vital sign %o', (fields, tile) => {
  // Only tiles with a value are kept, and exactly one must remain. The row with a lone
  // `bp_systolic` thus also shows that half a blood pressure is not displayed.
  const measured = vitalSigns(caseWith(fields)).filter(({ value }) => value)
  // `toEqual` ignores undefined properties, so a tile listed without a tone or words must have
  // none.
  expect(measured).toEqual([{ label: expect.any(String), ...tile }])
})

// The last row has a closing time that cannot be read and expects an empty text.
test.each([
  ['2026-03-10 08:45:00', '45 min'],
  ['2026-03-10 09:35:00', '1h 35m'],
  ['soon', ''],
])('a case closed at %s', (closed_at, duration) => {
  expect(caseDuration(caseWith({ opened_at: '2026-03-10 08:00:00', closed_at }))).toBe(duration)
})

test.each([
  [{ emergency_signs_present: 0 }, undefined],
  [{ emergency_signs_present: 0, triage_category: 'URGENT' }, 'No'],
  [{ emergency_signs_present: 1 }, 'YES'],
])('the emergency signs of %o', (fields, value) => {
  // When the row is absent, `row?.value` is undefined, which is what the first case expects.
  const row = assessmentRows(caseWith(fields)).find(({ label }) => label === 'Emergency Signs')
  expect(row?.value).toBe(value)
})

// A case closed without screening expects the dash: being closed does not by itself mean that
// follow-up was ruled out.
test.each([
  [{}, '—'],
  [{ followup_required: 1 }, 'Required'],
  [{ case_status: 'DISPOSITIONED' }, 'Not required'],
  [
    {
      case_status: 'CLOSED',
      final_disposition: 'OTHER',
      disposition_details: 'Closed without screening: Duplicate',
    },
    '—',
  ],
])('the follow-up of %o', (fields, value) => {
  const row = assessmentRows(caseWith(fields)).find(({ label }) => label === 'Follow-up')
  expect(row?.value).toBe(value)
})

// Age 0 must not pass for a missing one. For 0.17 years, 0.17 × 12 is about 2 months. With no age
// the sheet shows a dash, while the card adds nothing.
test.each([
  [0, '0 months old', '0 months old'],
  [0.17, '2 months old', '2 months old'],
  [34, '34 years', '34y'],
  [null, '—', ''],
])('an age of %s years, in sheet and card', (traveler_age_years, sheet, card) => {
  const user = { id: 1, role_key: 'POE_SECONDARY' } as const
  const held = caseWith({ traveler_age_years })
  const rows = travellerSections(held, user).flatMap(section => section.rows)
  expect(rows.find(({ label }) => label === 'Age')?.value).toBe(sheet)
  expect(caseCard(held, user).traveller).toBe(dotted('—', card))
})

test('a case is continued by its referral’s uuid, never by a server’s number', () => {
  const client_uuid = crypto.randomUUID()
  // The number stays in both checks, so the uuid can only come from the linked record.
  const numbered = { notification_id: 12 }
  expect(referralUuidOf(caseWith(numbered))).toBeUndefined()
  expect(referralUuidOf(caseWith({ ...numbered, notification: { client_uuid } }))).toBe(client_uuid)
})
