/*
 * Pins down how codes from the records become words for the user: statuses, roles, points of
 * entry, the scope of a user and spans of minutes. Much of it concerns odd input, such as null,
 * blanks, unknown codes and mixed letter case. The lookup of points of entry reads a global
 * bundle, which its test swaps between checks, so the order of those steps matters.
 */
import { expect, test } from 'vitest'
import { emitAppEvent } from '@/records/appEvents'
import { BUILTIN_POE_BUNDLE, type PoeRow } from '@/reference/poeBundle'
import {
  caseStatusLabel,
  formatMinutesText,
  isPlaceCode,
  lookupPoeName,
  operatingStatusLabel,
  recordStatusLabel,
  roleLabel,
  TECHNICAL_TOKEN_PATTERN,
  userScopeLabel,
} from './wording'

/**
 * Leaves a bundle with a single row, the first built-in one with the given fields laid over it.
 */
function usePoe(row: Partial<PoeRow>) {
  const poes = BUILTIN_POE_BUNDLE.poes.slice(0, 1).map(poe => ({ ...poe, ...row }))
  globalThis.POE_MAIN = { ...BUILTIN_POE_BUNDLE, poes }
}

test('codes become words, and unknown ones a fallback', () => {
  expect(['critical', 'ODD', null].map(operatingStatusLabel)).toEqual([
    'Needs urgent attention',
    'ODD',
    '',
  ])
  // Blanks and letter case do not matter. "toString" stands for names that plain objects inherit,
  // which must not pass for a role.
  expect([' poe_admin ', '', 'toString'].map(roleLabel)).toEqual([
    'Port health in-charge',
    'Officer',
    'Officer',
  ])
  expect(['voided', undefined].map(recordStatusLabel)).toEqual(['Cancelled', 'Recorded'])
  expect(['in_progress', undefined].map(caseStatusLabel)).toEqual(['Being screened', ''])
})

test('a point of entry is found by each of its keys, in the bundle that is in use', () => {
  globalThis.POE_MAIN = undefined
  expect(lookupPoeName('QV-ABC-001')).toBe('QV-ABC-001')

  usePoe({ id: 'QV-ABC-001', poe_code: 'North Gate', poe_name: 'Northgate Land Post' })
  expect(
    ['qv-abc-001', 'NORTH GATE', 'Northgate land post', 'Elsewhere', ''].map(lookupPoeName),
  ).toEqual(['Northgate Land Post', 'Northgate Land Post', 'Northgate Land Post', 'Elsewhere', '—'])

  usePoe({ id: 'QV-ABC-001', poe_code: '', poe_name: 'Renamed Post' })
  // Announces the swapped bundle before the same id is looked up again.
  emitAppEvent('poe-main-updated')
  expect(lookupPoeName('QV-ABC-001')).toBe('Renamed Post')
})

// A PHEOC officer's own office name wins over the province. A code that the lookup cannot turn
// into a name is not shown: QV-XYZ-009 gives way to the district, or to the general wording.
test.each([
  [null, 'Your point of entry'],
  [{ role_key: 'national_admin' }, 'Kavelia, national'],
  [{ role_key: 'PHEOC_OFFICER', province_name: 'QV-ABC', pheoc_name: 'East' }, 'East'],
  [{ role_key: 'PHEOC_OFFICER' }, 'Your province'],
  [{ role_key: 'DISTRICT_SUPERVISOR', district_name: 'Harbour' }, 'Harbour'],
  [{ role_key: 'SCREENER', poe_name: 'QV-ABC-001', poe_code: 'QV-ABC-001' }, 'Northgate'],
  [{ role_key: 'SCREENER', poe_code: 'QV-XYZ-009', district_name: 'Harbour' }, 'Harbour'],
  [{ role_key: 'SCREENER', poe_code: 'QV-XYZ-009' }, 'Your point of entry'],
])('the scope of %j reads %s', (user, label) => {
  const names: Record<string, string> = { 'QV-ABC-001': 'Northgate' }
  expect(userScopeLabel(user, code => names[code] ?? code)).toBe(label)
})

test('technical texts are told from plain ones', () => {
  expect(['QV-ABC-001', ' QV-X ', 'QV', 'qv-abc', 'Northgate'].map(isPlaceCode)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ])
  const technical = [
    'at QV-ABC-001',
    'role POE_ADMIN',
    'id 0b9c2f4e-1111-4222-8333-0123456789ab',
    'done ✅',
  ]
  const plain = ['Northgate 12 #4', 'COVID-19', 'a_b', 'Fever ≥ 37.5°C']
  // The filter keeps the order, so equality means that each technical text matched and no plain
  // one did.
  expect([...technical, ...plain].filter(text => TECHNICAL_TOKEN_PATTERN.test(text))).toEqual(
    technical,
  )
})

// Parts of a minute are dropped, and from one day on only whole days count: 2879 is a minute short
// of 2 × 1440 and still reads "1 day".
test.each([
  [-5, 'under a minute'],
  ['x', 'under a minute'],
  [59.9, '59 min'],
  [60, '1 h'],
  [61, '1 h 1 min'],
  [1439, '23 h 59 min'],
  [2879, '1 day'],
  [2880, '2 days'],
])('%s minutes read "%s"', (minutes, text) => {
  expect(formatMinutesText(minutes)).toBe(text)
})
