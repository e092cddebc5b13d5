import { onTestFinished, vi } from 'vitest'
import type { AppServer } from '../app-server/appServer'
import { slowLine } from '../app-server/faults'
import { randomFrom } from './records/testingRandom'

/** How long an answer is on its way, in ms, and the share of those that get lost. */
const LINES = {
  slow: [[9000, 12_000], 0],
  lossy: [[4000, 25_000], 0.2],
  /** The server takes everything, and nothing of it ever comes back. */
  silent: [[86_400_000, 86_400_000], 1],
} satisfies Record<string, [[number, number], number]>

export type Line = keyof typeof LINES

/** Lays a border post's line between the phone and its server; `server.recover()` mends it. */
export function layLine(server: AppServer, line: Line, seed = 1) {
  const [answerMs, lostShare] = LINES[line]
  server.recover()
  server.fail('', slowLine(randomFrom(seed), answerMs, lostShare), Number.POSITIVE_INFINITY)
}

/** From now on time goes on by `pass` alone, for screens too. */
export function holdTime(now = Date.parse('2026-03-10T08:00:00Z')) {
  const toFake = ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] as const
  vi.useFakeTimers({ toFake: [...toFake], now })
  onTestFinished(() => void vi.useRealTimers())
}

/** Lets time go on, while the database and the server get their turns; gives how long it took. */
export async function pass(most: number, until = () => false) {
  const start = Date.now()
  while (Date.now() - start < most && !until()) {
    vi.advanceTimersByTime(500)
    for (let turn = 0; turn < 30; turn += 1) {
      await new Promise(resolve => setImmediate(resolve))
      vi.advanceTimersByTime(0)
    }
  }
  return Date.now() - start
}
