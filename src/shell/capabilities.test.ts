/*
 * Checks how the phone's switches are read, stored and announced, with `localStorage` as the state
 * between writing and reading. It is emptied before each test, so a test starts from the defaults
 * unless it stores something first. The last test loads the module anew, because part of the
 * module's work happens at import.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { onAppEvent } from '@/records/appEvents'
import {
  CAPABILITY_KEYS,
  getValue,
  isCastrelFeatureOn,
  isEnabled,
  setEnabled,
  snapshot,
  subscribe,
} from './capabilities'

const { APP_LOCK, APP_LOCK_MIN, CASTREL_MASTER, KEEPAWAKE, MRZ, TOUR_SEEN, VOICE } = CAPABILITY_KEYS

beforeEach(() => localStorage.clear())

test('a fresh phone behaves by the defaults', () => {
  expect([isEnabled(KEEPAWAKE), isEnabled(APP_LOCK), isEnabled('cap.unknown')]).toEqual([
    true,
    false,
    true,
  ])
  expect([getValue(APP_LOCK_MIN), getValue(TOUR_SEEN), getValue('cap.unknown')]).toEqual([
    5,
    '',
    undefined,
  ])
  // Every key in `CAPABILITY_KEYS` gets an entry, stored or not, so a new key changes this count.
  expect(Object.keys(snapshot())).toHaveLength(25)
})

test.each([
  [APP_LOCK, '1', true, true],
  [APP_LOCK, 'true', true, true],
  [KEEPAWAKE, 'TRUE', false, false],
  [KEEPAWAKE, 'on', false, false],
  [APP_LOCK_MIN, '10', '10', 10],
  [APP_LOCK_MIN, '10.0', '10.0', '10.0'],
  [APP_LOCK_MIN, '1e1', '1e1', '1e1'],
  [TOUR_SEEN, '', '', ''],
])('%s stored as "%s" reads as %j and has the value %j', (key, stored, enabled, value) => {
  localStorage.setItem(key, stored)
  expect(isEnabled(key)).toBe(enabled)
  // Text becomes a number only if that number prints back the same: '10' gives 10, but '10.0'
  // would print as '10' and '' as '0', so both stay text.
  expect(getValue(key)).toBe(value)
})

test('a feature behind the master switch is off while the master is off', () => {
  expect(isCastrelFeatureOn(MRZ)).toBe(true)
  setEnabled(CASTREL_MASTER, false)
  expect(isEnabled(MRZ)).toBe(true)
  expect(isCastrelFeatureOn(MRZ)).toBe(false)
})

test('a change reaches every listener once and then the application, even when not stored', () => {
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('full')
  })
  const heard: unknown[] = []
  const listener = (value: unknown) => heard.push(value)
  subscribe(APP_LOCK_MIN, () => {
    throw new Error('broken listener')
  })
  subscribe(APP_LOCK_MIN, listener)
  const unsubscribe = subscribe(APP_LOCK_MIN, listener)
  const stop = onAppEvent('capability-changed', detail => heard.push(detail))

  setEnabled(APP_LOCK_MIN, 15)
  // Listeners are kept in a set, so the one added twice heard 15 once, and this single call
  // removes it.
  unsubscribe()
  setEnabled(APP_LOCK_MIN, 20)
  stop()

  expect(heard).toEqual([15, { key: APP_LOCK_MIN, value: 15 }, { key: APP_LOCK_MIN, value: 20 }])
})

test('voice input is switched off once, and stays on when someone wants it back', async () => {
  localStorage.setItem(VOICE, '1')
  const start = async () => {
    // A new import runs `retireVoice` again: the first start writes '0' and a marker, the second
    // finds the marker and leaves the '1' alone.
    vi.resetModules()
    return import('./capabilities')
  }
  expect((await start()).isEnabled(VOICE)).toBe(false)
  setEnabled(VOICE, true)
  expect((await start()).isEnabled(VOICE)).toBe(true)
})
