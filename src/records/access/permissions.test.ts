// @vitest-environment node
import { expect, test } from 'vitest'
import { canActOnAlert, featureForRoute, hasPermission, PERMISSION_MATRIX } from './permissions'
import { ROLES } from './roles'

const featuresOf = (role_key: string) =>
  Object.keys(PERMISSION_MATRIX).filter(feature => hasPermission(feature, { role_key }))

// The counts add up from the role groups. SCREENER has 15: ten features open to everyone, three
// for field staff and two for every level. A new matrix row changes the national administrator's
// number and that of each role it admits.
test('each role opens its own number of the 41 features', () => {
  const counts = Object.keys(ROLES).map(role => [role, featuresOf(role).length])
  expect(Object.fromEntries(counts)).toEqual({
    NATIONAL_ADMIN: 41,
    PHEOC_OFFICER: 33,
    DISTRICT_SUPERVISOR: 33,
    POE_ADMIN: 26,
    POE_PRIMARY: 15,
    POE_SECONDARY: 21,
    POE_DATA_OFFICER: 23,
    SCREENER: 15,
  })
})

// An old key is matched loosely, so ' poe_officer ' counts as SCREENER, whereas lower-case
// screener is no alias and no role. Inherited names such as constructor and toString must not pass
// as roles or features.
test.each([
  ['POE_PRIMARY', 'screening.capture', true],
  ['POE_PRIMARY', 'alerts.warroom', false],
  ['POE_SECONDARY', 'alerts.blocker.resolve', true],
  ['POE_ADMIN', 'alerts.blocker.resolve', false],
  ['PHEOC_OFFICER', 'alerts.reopen', true],
  ['PHEOC_OFFICER', 'admin.poe-contacts', false],
  [' poe_officer ', 'screening.capture', true],
  ['screener', 'dashboard', false],
  ['constructor', 'dashboard', false],
  [null, 'dashboard', false],
  ['NATIONAL_ADMIN', 'no.such.feature', true],
  ['PHEOC_OFFICER', 'no.such.feature', false],
  ['PHEOC_OFFICER', 'toString', false],
])('%s using %s: %s', (role_key, feature, allowed) => {
  expect(hasPermission(feature, { role_key })).toBe(allowed)
})

test('a route is guarded by the feature of its name', () => {
  expect(featureForRoute('PrimaryScreeningRecords')).toBe('screening.records')
  expect(featureForRoute('Unknown')).toBe(null)
  expect(featureForRoute('constructor')).toBe(null)
  expect(featureForRoute(undefined)).toBe(null)
})

// POE_ADMIN fails on a POE alert because the matrix already withholds acknowledging; the unknown
// level REGION leaves a supervisor's permission as it was.
test.each([
  ['DISTRICT_SUPERVISOR', undefined, true],
  ['DISTRICT_SUPERVISOR', 'POE', true],
  ['DISTRICT_SUPERVISOR', 'district', true],
  ['DISTRICT_SUPERVISOR', 'PHEOC', false],
  ['DISTRICT_SUPERVISOR', 'REGION', true],
  ['PHEOC_OFFICER', 'NATIONAL', false],
  ['NATIONAL_ADMIN', 'NATIONAL', true],
  ['POE_ADMIN', 'POE', false],
])('%s acknowledging an alert routed to %s: %s', (role_key, routed_to_level, allowed) => {
  // Without a level the alert itself is null, so the feature alone decides.
  const alert = routed_to_level ? { routed_to_level } : null
  expect(canActOnAlert('alerts.acknowledge', { role_key }, alert)).toBe(allowed)
})
