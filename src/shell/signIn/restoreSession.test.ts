/*
 * Puts a session into the tab's storage, lets restoreSession decide on it, and looks at where the
 * decision shows: the stored entry, currentUser and the recent journey kept on the device. An
 * accepted session comes back with its older parts brought up to date; a refused one leaves
 * nothing behind and is announced once. Each case starts with nobody signed in and a planted
 * journey, whose survival tells whether the drafts were cleared.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { AUTH_KEY } from '@/records/access/session'
import { onAppEvent } from '@/records/appEvents'
import { currentUser } from './currentUser'
import { restoreSession } from './restoreSession'

const SERVER = 'https://server.test/api'
const SESSION = {
  id: 7,
  role_key: 'POE_PRIMARY',
  is_active: true,
  _logged_in_at: '2026-03-01T08:00:00.000Z',
  _server_key: SERVER,
}

beforeEach(() => {
  // serverScopeKey strips the slash at the end, so a session key without one still matches.
  globalThis.SERVER_URL = `${SERVER}/`
  currentUser.value = null
  sessionStorage.clear()
  localStorage.setItem('ps.recent.v1', '[]')
  for (const method of ['info', 'warn', 'groupCollapsed'] as const) {
    vi.spyOn(console, method).mockReturnValue()
  }
})

const restore = (stored: object | string) => {
  // Text goes in as it is, which lets a case store broken JSON.
  sessionStorage.setItem(AUTH_KEY, typeof stored === 'string' ? stored : JSON.stringify(stored))
  restoreSession()
  return JSON.parse(sessionStorage.getItem(AUTH_KEY) ?? 'null')
}

it.each([
  ['a complete session', SESSION, {}],
  ['one without a server', { ...SESSION, _server_key: undefined }, { _server_key: SERVER }],
  [
    'one with an older role key',
    { ...SESSION, role_key: 'POE_OFFICER' },
    {
      role_key: 'SCREENER',
      server_role_key: 'POE_OFFICER',
      _permissions: expect.objectContaining({ can_do_primary_screening: true }),
    },
  ],
])('takes up %s', (_, stored, changes) => {
  expect(restore(stored)).toEqual({ ...SESSION, ...changes })
  expect(currentUser.value).toEqual({ ...SESSION, ...changes })
  expect(localStorage.getItem('ps.recent.v1')).toBe('[]')
})

it.each([
  ['another server’s session', { ...SESSION, _server_key: 'https://other.test' }],
  ['an inactive user', { ...SESSION, is_active: false }],
  ['a session without its time', { ...SESSION, _logged_in_at: null }],
  ['what is no session', '{"id":'],
])('clears %s with what the user began', (_, stored) => {
  const cleared = vi.fn()
  const stop = onAppEvent('poe-auth-cleared', cleared)
  expect(restore(stored)).toBe(null)
  stop()
  expect(currentUser.value).toBe(null)
  expect(localStorage.getItem('ps.recent.v1')).toBe(null)
  expect(cleared).toHaveBeenCalledOnce()
})
