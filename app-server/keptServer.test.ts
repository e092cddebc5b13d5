// @vitest-environment node
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DAY_MS } from '@/records/time/calendar'
import { PRACTICE_PASSWORD } from './accounts'
import { openKeptServer } from './keptServer'
import { findByUuid } from './state'
import { ask } from './testing'

/**
 * Has no client_uuid, so that each request can give its own and the row can be found by it later.
 */
const SCREENING = {
  captured_by_user_id: 1,
  gender: 'MALE',
  captured_at: '2026-03-11 10:00:00',
  poe_code: 'Northgate Land Post',
}

let folder: string
let file: string

// Under fake timers a delayed save runs only when a test moves the clock. The new folder has no
// state file yet, so the first server of a test starts from a new state.
beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-03-11T10:00:00Z') })
  folder = mkdtempSync(join(tmpdir(), 'kept-server-'))
  file = join(folder, 'state')
})
afterEach(() => {
  vi.useRealTimers()
  rmSync(folder, { recursive: true })
})

test('keeps rows, ids and device secrets over a restart, unless told to begin anew', async () => {
  const first = openKeptServer(file)
  const login = await ask(first, '/auth/login', { login: 'screener', password: PRACTICE_PASSWORD })
  const sent = await ask(first, '/primary-screenings', { ...SCREENING, client_uuid: 'a' })
  // Fires the save that the requests put off. Without it the file would hold only what was written
  // on opening, and the second server would not know the row.
  vi.runAllTimers()

  const second = openKeptServer(file)
  const next = await ask(second, '/primary-screenings', { ...SCREENING, client_uuid: 'b' })
  expect(findByUuid(second.state, 'primary_screenings', 'a')?.id).toBe(sent.data.id)
  expect(next.data.id).toBeGreaterThan(sent.data.id)
  expect([...second.state.deviceSecrets.values()]).toEqual([login.device.secret])

  // The file still exists here, so this shows that `fresh` wins over it.
  const fresh = openKeptServer(file, { fresh: true })
  expect(findByUuid(fresh.state, 'primary_screenings', 'a')).toBeUndefined()
})

test('gives a new day its screenings, after a restart and while it runs', async () => {
  const running = openKeptServer(file)
  // A day is more than the hour after which the running server seeds again at its next request.
  // The other server opens from the file written the day before.
  vi.advanceTimersByTime(DAY_MS)
  for (const server of [running, openKeptServer(file)]) {
    const { data } = await ask(server, '/home/live?user_id=1')
    expect(data.screened_today).toBeGreaterThan(10)
  }
})

test('does not overwrite a file that it cannot read', () => {
  // Plain text is not what `deserialize` expects, so opening throws before it reaches its first
  // save.
  writeFileSync(file, 'something else')
  expect(() => openKeptServer(file)).toThrow('--fresh')
})
