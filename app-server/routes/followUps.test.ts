// @vitest-environment node
import { afterEach, expect, test, vi } from 'vitest'
import { createAppServer } from '../appServer'
import { followNamed } from '../practice/followUps'
import { seedPractice } from '../practice/world'
import { rowsOf } from '../state'
import { ask } from '../testing'

// Puts the real clock back even after a failed test, so the faked date does not reach the next
// one.
afterEach(() => {
  vi.useRealTimers()
})

// The second time is late evening in UTC, when the next day has already begun in places two hours
// or more ahead.
test.each(['2026-03-11T10:00:00Z', '2026-03-10T22:05:00Z'])(
  'the practice world of %s fills every group, one beyond a page, and asks nobody twice',
  async now => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) })
    const server = createAppServer({ practice: true })
    const { data } = await ask(server, '/follow-up/queue?summary=1&user_id=1')
    // The total is taken out so that the smallest and largest sizes compare the groups alone.
    const { active_total, ...groups } = data.counts
    const sizes = Object.values<number>(groups)
    expect(Math.min(...sizes)).toBeGreaterThan(0)
    // A page holds 50 rows by default, so a larger group needs a second one.
    expect(Math.max(...sizes)).toBeGreaterThan(50)

    // A copy is needed because seeding could change the rows in place, and live rows compared with
    // themselves would always agree.
    const before = structuredClone(rowsOf(server.state, 'traveller_followups'))
    seedPractice(server.state)
    expect(rowsOf(server.state, 'traveller_followups')).toEqual(before)
  },
)

test('a traveller is kept from other areas, and from answers that make no sense', async () => {
  const server = createAppServer()
  const row = followNamed(server.state, { name: 'Ada', day: 3, answeredUntil: 1 })
  const answer = (body: object) => ask(server, `/follow-up/${row.id}/outcome?user_id=1`, body)
  // The first answer is not a known outcome. The second has a body temperature in Fahrenheit,
  // which lies outside 30 to 45.
  for (const body of [{ outcome: 'FINE' }, { outcome: 'OK', temperature: '98.6' }]) {
    expect(await answer(body)).toMatchObject({ status: 422 })
  }
  expect(await ask(server, '/follow-up/0?user_id=1')).toMatchObject({ status: 404 })

  // Changing the stored row moves the traveller out of user 1's area. The answer is then refused
  // and the queue no longer shows the row.
  row.poe_code = 'Elsewhere'
  expect(await answer({ outcome: 'OK' })).toMatchObject({ status: 403 })
  const { data } = await ask(server, '/follow-up/queue?group=overdue&user_id=1')
  expect(data.rows).toEqual([])
})
