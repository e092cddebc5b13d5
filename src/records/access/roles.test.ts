// @vitest-environment node
import { expect, test } from 'vitest'
import { applyRoleAlias, isPoeAdminOrAbove, isPoeLevelRole, userScope } from './roles'

test('an old role key becomes the current one and the key as received is kept', () => {
  const current = { id: 7, role_key: 'POE_ADMIN' }
  // toBe compares identity: a record whose key is current must come back as the very same object,
  // not a copy.
  expect(applyRoleAlias(current)).toBe(current)
  expect(applyRoleAlias({ id: 7, role_key: ' poe_officer ' })).toEqual({
    id: 7,
    role_key: 'SCREENER',
    server_role_key: ' poe_officer ',
  })
  // A server key that was remembered earlier wins over the present role key, so applying the alias
  // again cannot lose the first one.
  expect(applyRoleAlias({ role_key: 'POE_OFFICER', server_role_key: 'FIRST' })).toEqual({
    role_key: 'SCREENER',
    server_role_key: 'FIRST',
  })
  expect(applyRoleAlias(null)).toBe(null)
})

// The key poe_officer resolves to SCREENER, whose rank 1 is below the 2 of POE_ADMIN but which is
// a POE-level role. Plain screener is not an alias and matches no role.
test.each([
  ['NATIONAL_ADMIN', true, false],
  ['POE_ADMIN', true, true],
  ['poe_officer', false, true],
  ['screener', false, false],
  ['toString', false, false],
  [undefined, false, false],
])('%s: POE admin or above %s, POE level %s', (role_key, adminOrAbove, poeLevel) => {
  expect(isPoeAdminOrAbove({ role_key })).toBe(adminOrAbove)
  expect(isPoeLevelRole({ role_key })).toBe(poeLevel)
})

const places = { country_code: 'QV', province_code: 'P1', district_code: '', poe_code: 'KV-1' }

// PHEOC_OFFICER gets P1 because places has no pheoc_code and the province code steps in.
test.each([
  [null, 'NONE', null, 'No scope'],
  [places, 'NONE', null, 'No scope'],
  [{ ...places, role_key: 'NATIONAL_ADMIN' }, 'NATIONAL', 'QV', 'National'],
  [{ ...places, role_key: 'PHEOC_OFFICER' }, 'PHEOC', 'P1', 'PHEOC / Province'],
  [{ ...places, role_key: 'DISTRICT_SUPERVISOR' }, 'DISTRICT', null, 'District'],
  [{ ...places, role_key: 'POE_OFFICER' }, 'POE', 'KV-1', 'POE'],
  [{ ...places, role_key: 'screener' }, 'UNKNOWN', null, 'screener'],
])('the scope of %j is %s', (user, level, code, label) => {
  expect(userScope(user)).toEqual({ level, code, label })
})
