/*
 * Exercises makePluginSandbox with a fake plugin and a clock that moves only when told. Each test
 * builds its own sandbox, since failure count, pause, loaded plugin and platform answer live in
 * its closure. The tests block a call in turn at the pause, the switches, the platform check and
 * the import.
 */
import { Capacitor } from '@capacitor/core'
import { beforeEach, expect, test, vi } from 'vitest'
import { CAPABILITY_KEYS, setEnabled } from '../capabilities'
import { makePluginSandbox } from './sandbox'

const echo = { say: (word: string) => word }
const fail = () => {
  throw new Error('broken')
}

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers()
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  return () => vi.useRealTimers()
})

test('ten failures in a row pause the plugin for ten minutes, and no single success in between', async () => {
  const sandbox = makePluginSandbox({ name: 'echo', importer: async () => echo })
  const call = (fn: () => string) => sandbox.run(fn, { fallback: 'fallback' })
  const failTimes = async (times: number) => {
    for (let n = 0; n < times; n++) expect(await call(fail)).toBe('fallback')
  }

  // Nine failures stop one short of the threshold of ten; the success then zeroes the count, so
  // nine more reach 9, not 18.
  await failTimes(9)
  expect(await call(() => 'fine')).toBe('fine')
  await failTimes(9)
  expect(sandbox.breakerState()).toEqual({ tripped: false, resumesAt: null })

  await failTimes(1)
  const resumesAt = Date.now() + 600_000
  expect(sandbox.breakerState()).toEqual({ tripped: true, resumesAt })
  const refused = vi.fn(() => 'fine')
  expect(await call(refused)).toBe('fallback')
  expect(refused).not.toHaveBeenCalled()

  // The pause holds only while the clock is below its end, so calls pass at exactly this moment,
  // though the old end is still reported.
  vi.setSystemTime(resumesAt)
  expect(sandbox.breakerState()).toEqual({ tripped: false, resumesAt })
  // The count was zeroed when the breaker tripped, so nine fresh failures do not trip it.
  await failTimes(9)
  expect(await call(() => 'fine')).toBe('fine')
})

test('the switch, the master switch and the freeze close the gate; a call may pass it', async () => {
  const { BARCODE, CASTREL_MASTER, CASTREL_FROZEN } = CAPABILITY_KEYS
  const sandbox = makePluginSandbox({
    name: 'echo',
    importer: async () => echo,
    settingsKey: BARCODE,
    castrel: true,
  })
  const say = (bypassGate = false) => sandbox.run(plugin => plugin.say('hello'), { bypassGate })

  // Each pair holds the value that closes the gate; the freeze works the other way round and
  // closes it when on.
  for (const [key, closed] of [
    [BARCODE, false],
    [CASTREL_MASTER, false],
    [CASTREL_FROZEN, true],
  ] as const) {
    expect(await say()).toBe('hello')
    setEnabled(key, closed)
    expect([await say(), await say(true), await sandbox.isAvailable()]).toEqual([
      undefined,
      'hello',
      false,
    ])
    setEnabled(key, !closed)
  }
})

test('a browser gets the fallback unless the plugin works there too', async () => {
  vi.mocked(Capacitor.getPlatform).mockReturnValue('web')
  const importer = async () => echo
  const phoneOnly = makePluginSandbox({ name: 'phone', importer })
  const anywhere = makePluginSandbox({ name: 'any', importer, requiresNative: false })
  expect(await phoneOnly.run(plugin => plugin.say('hello'), { bypassGate: true })).toBe(undefined)
  expect(await anywhere.run(plugin => plugin.say('hello'))).toBe('hello')
  expect([await phoneOnly.isAvailable(), await anywhere.isAvailable()]).toEqual([false, true])
})

test('a plugin that could not be loaded is not asked for again', async () => {
  const importer = vi.fn().mockRejectedValueOnce(new Error('missing')).mockResolvedValue(echo)
  const sandbox = makePluginSandbox({ name: 'echo', importer })
  // The second call arrives while the import is pending and shares its promise; a retry would
  // succeed, so the count of one proves that the failure was remembered.
  await Promise.all([sandbox.run(() => 1), sandbox.run(() => 2)])
  expect(await sandbox.run(() => 3)).toBe(undefined)
  expect(importer).toHaveBeenCalledTimes(1)
  expect(sandbox.breakerState().tripped).toBe(false)
})
