/*
 * Checks what telemetry lets through: the masking of scan results, the level and message of a log
 * entry, and the counts of arbiterStats on a real fused session. The logger is replaced by a spy,
 * so nothing is written.
 */
import { expect, it, vi } from 'vitest'
import { newCaptureSession } from '@/recognition/fusion/capturePass'
import { ingestLiveMrz, ingestOfficerValue } from '@/recognition/fusion/captureSession'
import { fuseSession } from '@/recognition/fusion/fuseSession'
import { logger } from '@/records/logger/logger'
import { zone } from '../testing'
import { arbiterStats } from './arbiterStats'
import { logScan } from './logScan'
import { redactScanValue } from './redactScanValue'

// The limits are met exactly: 121 letters give 120 and an ellipsis, and the sixth nested array is
// replaced by a mark. A function member disappears altogether.
it.each([
  [{ name: 'Ab-12 ü 山' }, { name: 'Aa-99 a a' }],
  [
    { format: 'TD3', field_status: { dob: 'read' } },
    { format: 'TD3', field_status: { dob: 'read' } },
  ],
  [
    { warnings: ['Read "Jo Doe" for AK05, check'] },
    { warnings: ['Read "Aa Aaa" for AA99, check'] },
  ],
  [{ name: 'x'.repeat(121), run: () => 1 }, { name: `${'a'.repeat(120)}…` }],
  [[[[[[['deep']]]]]], [[[[['[…]']]]]]],
])('redacts %j', (value, expected) => {
  expect(redactScanValue(value)).toEqual(expected)
})

it.each([
  [undefined, 'warn', 'scan failed live/auto: nothing-read'],
  [{ ok: false, reason: 'cancelled' }, 'info', 'scan failed live/auto: cancelled'],
  [{ ok: 'true' }, 'warn', 'scan failed live/auto: unknown'],
  [{ ok: true, format: 'HEALTH-PASS' }, 'info', 'scan ok live/auto: read'],
  [
    { format: 'TD3', field_status: { dob: 'missing' } },
    'warn',
    'scan needs a manual check live/auto: TD3',
  ],
] as const)('logs %j as %s', (result, level, message) => {
  // Only the expected level is watched, so an entry at the other level leaves no calls and fails
  // the test.
  const log = vi.spyOn(logger, level).mockReturnValue()
  logScan({ source: 'live', requested: 'auto', result, cameraError: 'camera-x for JOHN' })
  expect(log.mock.calls).toMatchObject([
    [message, { taxonomy: 'SCAN', extra: { camera_error: null } }],
  ])
})

it('counts who read and who decided, and names no label of the document', () => {
  const session = newCaptureSession(null)
  ingestLiveMrz(session, zone())
  ingestOfficerValue(session, 'surname', 'WANJIKU')
  // The colon and the space keep this key out of the statistics, as field keys may hold letters
  // only.
  ingestOfficerValue(session, 'label:JOHN DOE', 'x')
  const stats = arbiterStats(fuseSession(session))
  expect(stats?.states).toMatchObject({ surname: 'typed', documentNumber: 'verified' })
  expect(stats?.layers.manual).toEqual({ offered: 1, agreed: 1, decided: 1 })
  // The one reading that does not agree is the surname, where the typed value was decided on.
  expect(stats?.layers.mrz?.offered).toBe(Number(stats?.layers.mrz?.agreed) + 1)
  expect(JSON.stringify(stats)).not.toMatch(/JOHN|WANJI/)
})
