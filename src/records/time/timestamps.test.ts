// @vitest-environment node
import { beforeEach, expect, test, vi } from 'vitest'
import {
  guessClockMode,
  normalizeRecordTimestamps,
  parseDate,
  parseSqlTimestamp,
  parseTimestamp,
  serverToUtcSql,
} from './timestamps'

// Three hours ahead of UTC, one ahead of the server: no two clocks agree.
beforeEach(() => void vi.stubEnv('TZ', 'Africa/Nairobi'))

/**
 * A 0 passes through as it is, so a time that cannot be read shows as 0 and not as a text of 1970.
 */
const iso = (ms: number) => ms && new Date(ms).toISOString()

// The columns after the text are UTC for device, server and wall. Of 10:00, the device keeps
// 10:00, the server loses two hours to 08:00 and Nairobi three to 07:00. The fraction .5 is
// matched but dropped. A date alone is Nairobi's midnight in every mode, and the +02:00 wins over
// any mode.
test.each([
  ['2024-03-01 10:00:00', '2024-03-01T10:00', '2024-03-01T08:00', '2024-03-01T07:00'],
  ['2024-03-01T10:00.5', '2024-03-01T10:00', '2024-03-01T08:00', '2024-03-01T07:00'],
  ['2024-03-01', '2024-02-29T21:00', '2024-02-29T21:00', '2024-02-29T21:00'],
  ['2024-03-01T10:00:00+02:00', '2024-03-01T08:00', '2024-03-01T08:00', '2024-03-01T08:00'],
])('%s is read by the clock that wrote it', (text, device, server, wall) => {
  expect(iso(parseTimestamp(text))).toBe(`${device}:00.000Z`)
  expect(iso(parseTimestamp(text, 'server'))).toBe(`${server}:00.000Z`)
  expect(iso(parseTimestamp(text, 'wall'))).toBe(`${wall}:00.000Z`)
})

// The calendar itself refuses some of these: 30 February rolls over to 1 March and 24:00 to the
// next day, so the day read back differs from the one written.
test.each([
  null,
  '',
  'soon',
  '2024-02-30 10:00',
  '2024-01-15 24:00',
  '0000-00-00 00:00:00',
  Number.NaN,
  new Date(Number.NaN),
  {},
])('%s is no time', value => {
  expect(parseTimestamp(value)).toBe(0)
  // In wall mode the local `Date` would roll 30 February over without complaint, so the check in
  // UTC has to come before it.
  expect(parseTimestamp(value, 'wall')).toBe(0)
  expect(parseDate(value)).toBe(null)
})

// Unlike `parseTimestamp`, this reader keeps the fraction, .5 being 500 ms, and takes a date alone
// as midnight in UTC.
test('a date is read with its fraction and by its zone', () => {
  const read = (value: unknown) => parseDate(value)?.toISOString()
  expect(read('2024-01-15 10:20:30.5')).toBe('2024-01-15T10:20:30.500Z')
  expect(read('2024-01-15')).toBe('2024-01-15T00:00:00.000Z')
  expect(read('2024-01-15T10:20:30+02:00')).toBe('2024-01-15T08:20:30.000Z')
  expect(read('Mon, 15 Jan 2024 10:20:30 GMT')).toBe('2024-01-15T10:20:30.000Z')
})

test('the text that records carry is UTC', () => {
  expect(iso(parseSqlTimestamp('2024-03-01 10:00'))).toBe('2024-03-01T10:00:00.000Z')
  expect(iso(parseSqlTimestamp('2024-03-01T10:00:05'))).toBe('2024-03-01T10:00:05.000Z')
  expect(parseSqlTimestamp('soon')).toBe(0)
  expect(parseSqlTimestamp(undefined)).toBe(0)
})

test('server times become UTC text before a row is stored', () => {
  const row = {
    created_at: '2024-03-01 10:00:00',
    updated_at: '',
    deleted_at: null,
    server_received_at: '2024-03-01T10:00:00Z',
    closed_at: '2024-03-01 12:00:00',
    captured_at: '2024-03-01 09:00:00',
  }
  const common = {
    ...row,
    created_at: '2024-03-01 08:00:00',
    server_received_at: '2024-03-01 10:00:00',
  }
  // An empty or null time stays as it was, and `closed_at` is left alone because a screening has
  // no such server time.
  expect(normalizeRecordTimestamps(row, 'screening')).toEqual(common)
  expect(normalizeRecordTimestamps(row, 'alert')).toEqual({
    ...common,
    closed_at: '2024-03-01 10:00:00',
  })
  const scanned = { ...row, device_id: 'self-screen-scan' }
  expect(normalizeRecordTimestamps(scanned, 'screening').captured_at).toBe('2024-03-01 07:00:00')
  expect(normalizeRecordTimestamps(null, 'case')).toBe(null)
  expect(serverToUtcSql(' 2024-03-01 ')).toBe('2024-03-01')
  // 1e300 is finite, so it passes as a number, but no `Date` reaches that far and `toISOString`
  // would throw.
  expect(serverToUtcSql(1e300)).toBe(null)
})

// Zero hours still point to the server, because the type is asked and not the value; "3" as text
// does not.
test.each([
  [null, 'server'],
  [{ server_received_at: '2024-03-01 10:00:00' }, 'server'],
  [{ hours_since_creation: 0 }, 'server'],
  [{ server_received_at: '', hours_since_creation: '3' }, 'device'],
])('the times of %j are those of the %s', (row, mode) => {
  expect(guessClockMode(row)).toBe(mode)
})
