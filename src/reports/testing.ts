import { expect } from 'vitest'
import type { AppServer } from '../../app-server/appServer'

// For the tests of the two reports.

const WAIT = { timeout: 15_000, interval: 20 }

/** Lets the server give this `data`, once or as often as told. */
export function answer(server: AppServer, path: string, data: unknown, times = 1) {
  server.fail(path, { status: 200, body: { success: true, data } }, times)
}

/** The queries with which a path was asked, in order. */
export function queriesTo(server: AppServer, path: string) {
  return server.requests.flatMap(request => request.path.split(`${path}?`)[1] ?? [])
}

/** Waits until what is read is as expected. */
export const eventually = <T>(read: () => T) => expect.poll(read, WAIT)
