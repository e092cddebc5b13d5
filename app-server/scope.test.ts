// @vitest-environment node
import { Hono } from 'hono'
import { expect, test } from 'vitest'
import { parseTimestamp } from '@/records/time/timestamps'
import { paged, success, updatedAfter, withinDates } from './answers'
import { findInScope, rowsInScope } from './scope'
import { insertRow, newServerState } from './state'

/**
 * Both apps below read this one state, and no test changes it. The ids come from a counter that
 * starts at 0, so the rows are 1 to 4 in the order of the list.
 */
const state = newServerState()
for (const [poe_code, time] of [
  ['Northgate Land Post', '2026-03-10T21:59:59Z'],
  ['Millstream Land Post', '2026-03-10T22:00:00Z'],
  ['Greywater Land Post', '2026-03-11T21:59:59Z'],
  ['Harbourview Port', '2026-03-11T22:00:00Z'],
] as const) {
  // The times lie a second either side of 22:00 UTC, where the server's day turns. So 11 March on
  // its calendar holds rows 2 and 3 but neither 1 nor 4.
  insertRow(state, 'notes', { poe_code }, Date.parse(time))
}

const app = new Hono()
app.get('/notes', c => {
  const rows = updatedAfter(c, rowsInScope(c, state, 'notes'))
  // `created_at` carries no zone and has to be read as the server's own clock.
  const dated = withinDates(c, rows, row => parseTimestamp(row.created_at, 'server'))
  return success(c, paged(c, dated, { most: 3 }))
})
app.get('/notes/:id', c => success(c, findInScope(c, state, 'notes', { outside: 403 })))
app.get('/hidden/:id', c => success(c, findInScope(c, state, 'notes', { outside: 404 })))

// User 1 gets row 1 even when asking for another post: only a national administrator's scope
// parameters count. `per_page=500` is cut to 3, which leaves row 4 for page 2.
test.each([
  ['user_id=1', [1]],
  ['user_id=1&scope_poe=Harbourview Port', [1]],
  ['user_id=6', [1, 2]],
  ['user_id=7', [1, 2, 3]],
  ['user_id=8&scope_pheoc=Lakeland Province', [4]],
  ['user_id=8&per_page=500&page=2', [4]],
  ['user_id=8&date_from=2026-03-11&date_to=2026-03-11', [2, 3]],
  ['user_id=8&updated_after=2026-03-11 21:59:59', [3, 4]],
])('a list asked with %s has the rows %j', async (query, ids) => {
  const { data } = await (await app.request(`/notes?${query}`)).json()
  expect(data.items.map((row: { id: number }) => row.id)).toEqual(ids)
})

// Row 2 exists outside user 1's area, so the two routes differ only in admitting it. Row 9 does
// not exist and gives 404 even where `outside` is 403.
test.each([
  ['/notes?user_id=99', 401],
  ['/notes?user_id=1&date_to=2026-02-30', 422],
  ['/notes/1?user_id=1', 200],
  ['/notes/2?user_id=1', 403],
  ['/hidden/2?user_id=1', 404],
  ['/notes/9?user_id=8', 404],
])('%s is answered with %i', async (path, status) => {
  const answer = await app.request(path)
  expect([answer.status, (await answer.json()).success]).toEqual([status, status === 200])
})
