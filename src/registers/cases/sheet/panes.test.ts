import { expect, test } from 'vitest'
import { referralUuidOf } from '@/records/serverCase'
import { toRegisterRow } from '../rows'
import { detailOfRow } from './caseDetail'
import { vitalSigns } from './clinical'
import { caseDuration } from './overview'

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
  const measured = vitalSigns(caseWith(fields)).filter(({ value }) => value)
  expect(measured).toEqual([{ label: expect.any(String), ...tile }])
})

test.each([
  ['2026-03-10 08:45:00', '45 min'],
  ['2026-03-10 09:35:00', '1h 35m'],
  ['soon', ''],
])('a case closed at %s', (closed_at, duration) => {
  expect(caseDuration(caseWith({ opened_at: '2026-03-10 08:00:00', closed_at }))).toBe(duration)
})

test('a case is continued by its referral’s uuid, never by a server’s number', () => {
  const client_uuid = crypto.randomUUID()
  const numbered = { notification_id: 12 }
  expect(referralUuidOf(caseWith(numbered))).toBeUndefined()
  expect(referralUuidOf(caseWith({ ...numbered, notification: { client_uuid } }))).toBe(client_uuid)
})
