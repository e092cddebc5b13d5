/*
 * Checks that one screening sent by a phone raises the live figures of its post, its district and
 * the nation, and leaves another post's figures alone.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createAppServer } from '../appServer'
import { ask } from '../testing'

afterEach(() => {
  vi.useRealTimers()
})

test('counts what phones send for everybody whose area it lies in', async () => {
  // Only Date stands still: the day cannot change between the two counts, while real timers go on
  // serving the requests.
  vi.useFakeTimers({ toFake: ['Date'] })
  const server = createAppServer({ practice: true })
  const askers = {
    post: 'user_id=1',
    district: 'user_id=6',
    nation: 'user_id=8',
    otherPost: 'user_id=8&scope_poe=Greywater Land Post',
  }
  const count = async () => {
    const figures: Record<string, number[]> = {}
    for (const [asker, query] of Object.entries(askers)) {
      const { data: live } = await ask(server, `/home/live?${query}`)
      figures[asker] = [live.screened_today, live.open_referrals, live.critical_referrals]
    }
    return figures
  }

  // The practice server already holds rows, so the test compares the gain and not the totals.
  const before = await count()
  await ask(server, '/primary-screenings', {
    client_uuid: 'a',
    captured_by_user_id: 1,
    gender: 'FEMALE',
    captured_at: new Date().toISOString(),
    poe_code: 'Northgate Land Post',
    symptoms_present: 1,
    temperature_value: 39,
  })
  const after = await count()
  const gained = (asker: string) =>
    after[asker]?.map((figure, i) => figure - (before[asker]?.[i] ?? 0))
  expect(Object.keys(askers).map(gained)).toEqual([
    [1, 1, 1],
    [1, 1, 1],
    [1, 1, 1],
    [0, 0, 0],
  ])
})
