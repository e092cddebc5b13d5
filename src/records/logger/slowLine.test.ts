/*
 * Runs the logger through four stretches of ten simulated minutes: a slow line, a silent one, a
 * server that answers wrongly, and a recovered one. The stretches share one log queue, so their
 * order matters: what the bad ones leave behind is what the last one has to deliver. `uploads`
 * empties the request list first and so counts its own stretch alone.
 */
import { expect, test } from 'vitest'
import { holdTime, layLine, pass } from '@/testingLine'
import { startPhone } from '../sync/testing'
import { install } from './install'
import { logger } from './logger'
import { readLogQueue } from './logQueue'

const MINUTE = 60_000

test('on a bad line the log costs little data, and loses and repeats nothing', async () => {
  holdTime()
  const server = startPhone()
  install()

  /** The entries of each upload within ten minutes, in which all that asks for one happens. */
  async function uploads() {
    server.requests.length = 0
    for (let minute = 0; minute < 10; minute += 1) {
      logger.error('reported at once')
      await pass(MINUTE / 2)
      window.dispatchEvent(new Event('online'))
      window.dispatchEvent(new Event('pagehide'))
      document.dispatchEvent(new Event('visibilitychange'))
      await pass(MINUTE / 2)
    }
    return server.requests.map(({ body }) =>
      Object(body).records.map((entry: { client_uuid: string }) => entry.client_uuid),
    )
  }

  layLine(server, 'slow')
  const sent = (await uploads()).flat()
  expect(sent.length).toBeGreaterThanOrEqual(10)
  expect(new Set(sent).size).toBe(sent.length)

  layLine(server, 'silent')
  // An unanswered upload costs 30 s of patience and then a 60 s pause, so one starts every 90 s at
  // most: 600 / 90 allows 7.
  expect((await uploads()).length).toBeLessThanOrEqual(7)
  for (const status of [502, 200]) {
    server.recover()
    server.fail('', { status, body: '<html>Not the server</html>' }, Number.POSITIVE_INFINITY)
    // Here the answer comes at once and only the 60 s pause spaces the uploads: 10 in ten minutes,
    // and one at the edge.
    expect((await uploads()).length).toBeLessThanOrEqual(11)
  }

  const waiting = readLogQueue().map(({ client_uuid }) => client_uuid)
  // Three failed stretches of ten entries each; the 200 with a page instead of JSON must not have
  // removed its share.
  expect(waiting.length).toBeGreaterThanOrEqual(30)
  server.recover()
  const late = (await uploads()).flat()
  expect(late.slice(0, waiting.length)).toEqual(waiting)
  expect(new Set(late).size).toBe(late.length)
})
