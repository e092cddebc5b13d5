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
