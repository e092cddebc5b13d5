/*
 * Checks that the built-in bundle agrees with itself, and that the application picks, refreshes
 * and stores the bundle in `POE_MAIN` as it should. Storage and the global outlive a single test,
 * so both are emptied before each one. Fake timers hold the deferred refresh back until a test
 * runs them. Requests go to a simulated server, whose bundle or answers a test can change.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { connectAppServer } from '../../app-server/testing'
import { onAppEvent } from '../records/appEvents'
import { BUILTIN_POE_BUNDLE } from './poeBundle'
import { initPoeMain, POE_CACHE_KEY, refreshBundle, refreshPoeBundle } from './pointsOfEntry'

/**
 * Passes `isValidPoeBundle`, since both lists are arrays and the two empty objects are truthy.
 * With `traveler_notes` set to null it fails, and the built-in bundle is used instead.
 */
const EMPTY_BUNDLE = { metadata: {}, traveler_notes: {}, administrative_groups: [], poes: [] }

/**
 * A missing entry is parsed as the text 'null' and gives null, so a test can tell that nothing was
 * stored.
 */
function cached() {
  return JSON.parse(localStorage.getItem(POE_CACHE_KEY) ?? 'null')
}

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  globalThis.POE_MAIN = undefined
})

describe('the built-in bundle', () => {
  it('lists every district of a row under its province, and no other', () => {
    const { metadata, administrative_groups, poes } = BUILTIN_POE_BUNDLE
    for (const { admin_level_1, districts } of administrative_groups) {
      const rows = poes.filter(poe => poe.admin_level_1 === admin_level_1)
      // Only the districts found in the rows are sorted here, so the bundle itself must list its
      // districts in sorted order and without duplicates.
      expect([...new Set(rows.map(poe => poe.district))].sort()).toEqual(districts)
    }
    expect(new Set(poes.map(poe => poe.id)).size).toBe(metadata.country_entry_counts.total)
    expect(new Set(poes.map(poe => poe.poe_code)).size).toBe(poes.length)
  })
})

describe('initPoeMain', () => {
  it.each([
    ['no stored bundle', null, BUILTIN_POE_BUNDLE],
    ['a damaged text', '{"data":', BUILTIN_POE_BUNDLE],
    [
      'a bundle without notes',
      JSON.stringify({ data: { ...EMPTY_BUNDLE, traveler_notes: null } }),
      BUILTIN_POE_BUNDLE,
    ],
    ['a stored bundle', JSON.stringify({ data: EMPTY_BUNDLE, fetched_at: 0 }), EMPTY_BUNDLE],
  ])('starts with %s', (_, stored, expected) => {
    if (stored) localStorage.setItem(POE_CACHE_KEY, stored)
    initPoeMain()
    expect(globalThis.POE_MAIN).toEqual(expected)
  })

  it('asks the server once the application has started, and again at every return online', async () => {
    const server = connectAppServer()
    const serverUrl = globalThis.SERVER_URL
    // Without an address a refresh returns before it sends anything. The request below is made
    // only because `initPoeMain` defers the refresh by a timer, which runs once the address is
    // back.
    globalThis.SERVER_URL = undefined
    initPoeMain()
    globalThis.SERVER_URL = serverUrl
    await vi.runAllTimersAsync()
    expect(server.requests.map(request => request.path)).toEqual(['/poes/bundle'])

    server.state.poeBundle.poes.splice(1)
    window.dispatchEvent(new Event('online'))
    await vi.runAllTimersAsync()
    expect(globalThis.POE_MAIN?.poes).toHaveLength(1)
  })
})

describe('refreshPoeBundle', () => {
  it('takes over, keeps and announces a new bundle, and leaves an unchanged one alone', async () => {
    const server = connectAppServer()
    globalThis.SERVER_URL += '//'
    const heard = vi.fn()
    // Records `POE_MAIN` at the moment of the event, so the check below also shows that the bundle
    // is replaced before its listeners are told.
    const stop = onAppEvent('poe-main-updated', detail => heard(detail, globalThis.POE_MAIN))

    await refreshPoeBundle()
    const { data, etag, version } = cached()
    expect(data).toEqual(BUILTIN_POE_BUNDLE)
    expect(heard).toHaveBeenCalledWith(
      { etag, version, counts: { poes: 35, administrative_groups: 10 } },
      data,
    )

    const inUse = globalThis.POE_MAIN
    await refreshPoeBundle()
    expect(globalThis.POE_MAIN).toBe(inUse)
    expect(heard).toHaveBeenCalledTimes(1)
    expect(server.requests).toHaveLength(2)
    stop()
  })

  it.each([
    ['a refusal', { status: 500 }],
    ['a broken connection', { drop: true }],
    ['an answer without a bundle', { status: 200, body: { data: { poes: [] } } }],
  ])('keeps the present bundle after %s', async (_, fault) => {
    const server = connectAppServer()
    server.fail('/poes/bundle', fault)
    globalThis.POE_MAIN = BUILTIN_POE_BUNDLE
    await refreshPoeBundle()
    expect(server.requests).toHaveLength(1)
    expect(globalThis.POE_MAIN).toBe(BUILTIN_POE_BUNDLE)
    expect(cached()).toBeNull()
  })
})

describe('refreshBundle', () => {
  it('fetches a bundle that the device already holds, and stores no version for 0', async () => {
    const server = connectAppServer()
    await refreshPoeBundle()
    globalThis.POE_MAIN = undefined
    await refreshBundle()
    expect(globalThis.POE_MAIN).toEqual(server.state.poeBundle)

    // `refreshBundle` names a source, so `||` turns version 0 into null. The routine refresh uses
    // `??` and would keep the 0.
    const body = { success: true, data: EMPTY_BUNDLE, meta: { version: 0 } }
    server.fail('/poes/bundle', { status: 200, body })
    await refreshBundle()
    expect(cached()).toMatchObject({ data: EMPTY_BUNDLE, version: null })
  })
})
