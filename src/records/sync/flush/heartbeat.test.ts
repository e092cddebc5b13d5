/*
 * Checks the sums of a heartbeat report and the gate that decides which flushes get a line in the
 * log. The gate runs through the same calls twice, with storage that works and with storage that
 * refuses writes, and must give the same answers.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { heartbeatReport, pickHeartbeatPing } from './heartbeat'

beforeEach(() => {
  localStorage.clear()
})

const tally = (counts: object) => ({
  pushed: 0,
  deferred: 0,
  errored: 0,
  parked: 0,
  oldestMs: 0,
  ...counts,
})

it('counts a case once although two passes see it', () => {
  const report = heartbeatReport('test', 12, {
    primary: tally({ pushed: 2, oldestMs: 1000 }),
    secondaryP1: tally({ deferred: 3, parked: 1, oldestMs: 60_400 }),
    secondaryP2: tally({ pushed: 1, deferred: 1, errored: 1, parked: 1 }),
  })
  // Phase 1 leaves 3 cases waiting and phase 2 leaves 1 + 1 = 2, so 3 wait in all: 1 errored, 2
  // deferred. The depth is 3 + 2 + 1 + 1 = 7, and 60.4 seconds round to 60.
  expect(report).toMatchObject({
    pushed: 3,
    deferred: 2,
    errored: 1,
    parked: 1,
    queue_depth: 7,
    oldest_unsynced_s: 60,
  })
  expect(Object.keys(report.stores)).toEqual(['primary', 'secondary'])
})

it.each(['works', 'refuses writes'])(
  'logs a flush only when there is news, while storage %s',
  state => {
    if (state === 'refuses writes') {
      vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
        throw new Error('QuotaExceededError')
      })
    }
    const quiet = tally({ deferred: 1 })
    const minute = 60_000
    // The gate outlives a test in memory: the first ping of a later case may be for another reason.
    pickHeartbeatPing(quiet, 0, '0.9')
    // Only a ping that goes out restarts the interval: minute 109 is 9 after the last one and
    // stays quiet, minute 110 is 10 after it. The last call lies before the ping of minute 112,
    // like a clock set back.
    const whys = [
      pickHeartbeatPing(quiet, 100 * minute, '1.0'),
      pickHeartbeatPing(quiet, 109 * minute, '1.0'),
      pickHeartbeatPing(quiet, 110 * minute, '1.0'),
      pickHeartbeatPing(tally({ pushed: 1, deferred: 1 }), 111 * minute, '1.0'),
      pickHeartbeatPing(tally({ parked: 1 }), 112 * minute, '1.0'),
      pickHeartbeatPing(tally({ parked: 1 }), 90 * minute, '1.0'),
    ].map(({ why }) => why)
    expect(whys).toEqual(['change', null, 'interval', 'push', 'change', 'interval'])
  },
)
