// @vitest-environment node
import { expect, test } from 'vitest'
import { createAppServer } from '../appServer'
import { ask } from '../testing'

const [SCREENER, POST_ADMIN, NATIONAL] = [1, 5, 8]
/**
 * A valid request, from which each case below departs in one or two fields.
 */
const NEW_USER = {
  user_id: POST_ADMIN,
  full_name: 'Mercy Daka',
  username: 'm.daka',
  role_key: 'SCREENER',
  is_active: 1,
  password: 'river-stone-42',
  assignment: { poe_code: 'Northgate Land Post' },
}
const ELSEWHERE = { assignment: { poe_code: 'Millfield International Airport' } }

// The same airport account is refused to the post's administrator and granted to the national one,
// so the area decides. An undefined password is dropped from the JSON and arrives as missing.
test.each([
  [{}, 200],
  [{ user_id: SCREENER }, 403],
  [{ role_key: 'NATIONAL_ADMIN' }, 403],
  [ELSEWHERE, 403],
  [{ ...ELSEWHERE, user_id: NATIONAL }, 200],
  [{ password: undefined }, 422],
  [{ assignment: { poe_code: 'Nowhere' } }, 422],
  [{ username: 'Screener' }, 409],
])('a create with %j is answered with %i', async (fields, status) => {
  // A fresh server for each row keeps the username free.
  const answer = await ask(createAppServer(), '/users', { ...NEW_USER, ...fields })
  expect(answer.status).toBe(status)
})

test('an edit keeps the password, and a deactivated account cannot sign in', async () => {
  const server = createAppServer()
  // The password is split off so that the edit goes out without one.
  const { password, ...edit } = NEW_USER
  const signIn = async () =>
    (await ask(server, '/auth/login', { login: 'm.daka', password })).status
  const path = `/users/${(await ask(server, '/users', NEW_USER)).data.id}`
  await ask(server, path, { ...edit, phone: '555' }, 'PATCH')
  expect(await signIn()).toBe(200)
  await ask(server, `${path}/status`, { user_id: POST_ADMIN, is_active: 0 }, 'PATCH')
  // The password is still right, so 403 comes from the deactivation.
  expect(await signIn()).toBe(403)
})

test('a post lists its own staff and those above it, and nobody of another post', async () => {
  const server = createAppServer()
  // Only the national user may create this account, which then makes the difference between the
  // totals of 9 and 8.
  await ask(server, '/users', { ...NEW_USER, ...ELSEWHERE, user_id: NATIONAL })
  const total = async (query: string) => (await ask(server, `/users?${query}`)).data.total
  expect(await total(`user_id=${NATIONAL}`)).toBe(9)
  expect(await total(`user_id=${SCREENER}`)).toBe(8)
  expect(await total(`user_id=${NATIONAL}&role_key=POE_OFFICER`)).toBe(2)
})
