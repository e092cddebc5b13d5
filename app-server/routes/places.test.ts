// @vitest-environment node
import { expect, it } from 'vitest'
import { createAppServer } from '../appServer'
import { rowsOf } from '../state'
import { ask } from '../testing'

/**
 * User ids of accounts that a fresh server already holds.
 */
const [SCREENER, POST_ADMIN, DISTRICT, NATIONAL] = [1, 5, 6, 8]

// The administrator of a post may add a contact only at that post and only at its own level: the
// same user gets 403 for a district contact and for another post. The last row expects 422 rather
// than 403, so a bad value is told apart from a missing right.
it.each([
  [POST_ADMIN, 'Northgate Land Post', 'POE', 200],
  [POST_ADMIN, 'Northgate Land Post', 'DISTRICT', 403],
  [POST_ADMIN, 'Millstream Land Post', 'POE', 403],
  [DISTRICT, 'Millstream Land Post', 'DISTRICT', 200],
  [SCREENER, 'Northgate Land Post', 'POE', 403],
  [NATIONAL, 'Nowhere', 'WHO', 422],
])(
  'answers user %i, who adds a contact at %s for %s, with %i',
  async (user_id, poe_code, level, status) => {
    const contact = { user_id, poe_code, level, full_name: 'Ann Zulu' }
    expect(await ask(createAppServer(), '/poe-contacts', contact)).toMatchObject({ status })
  },
)

it.each([
  ['Daniel Soko', 'PATCH', { level: 'POE' }],
  ['Grace Phiri', 'PATCH', { level: 'DISTRICT' }],
  ['Faith Daka', 'DELETE', {}],
])('keeps a post’s administrator from %s by %s %j', async (name, method, changes) => {
  const server = createAppServer({ practice: true })
  // The contact is looked up by name in the server's own state, so the test does not depend on its
  // id.
  const contact = rowsOf(server.state, 'poe_notification_contacts').find(
    row => row.full_name === name,
  )
  // The user id goes into both the query and the body, so the answer does not hinge on which of
  // them the route reads.
  const path = `/poe-contacts/${contact?.id}?user_id=${POST_ADMIN}`
  const answer = await ask(server, path, { user_id: POST_ADMIN, ...changes }, method)
  expect(answer.status).toBe(403)
})

it('lets only the national administrator add a place, which changes nothing else', async () => {
  const server = createAppServer()
  // A clone is needed because a live reference would follow any change to the bundle and so be
  // compared with itself.
  const { poes, administrative_groups } = structuredClone(server.state.poeBundle)
  const addAs = (user_id: number) =>
    ask(server, '/geo/provinces', { user_id, name: 'Far North', admin_level_1_type: 'REGION' })

  // The order matters: the refused call must leave the name free for the second, and the third
  // then repeats a name that is taken.
  expect((await addAs(DISTRICT)).status).toBe(403)
  expect((await addAs(NATIONAL)).status).toBe(200)
  expect((await addAs(NATIONAL)).status).toBe(409)
  expect((await ask(server, '/poes/bundle')).data).toMatchObject({
    poes,
    administrative_groups: [...administrative_groups, { admin_level_1: 'Far North' }],
  })
})
