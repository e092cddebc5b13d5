// @vitest-environment node
import { afterEach, expect, it, vi } from 'vitest'
import { sha256HexOfText, uuidV7 } from './identifiers'

afterEach(() => vi.useRealTimers())

it('makes rising identifiers, also within one millisecond and after the clock steps back', () => {
  const now = 0x0190_0000_0000
  vi.useFakeTimers({ now })
  // One more than the counter's 4096 steps, so it wraps exactly once from any random start and
  // must push the time part on by one.
  const ids = Array.from({ length: 4097 }, uuidV7)
  expect([ids[0], ids.at(-1)].map(id => id?.slice(0, 13))).toEqual([
    '01900000-0000',
    '01900000-0001',
  ])
  vi.setSystemTime(now - 60_000)
  ids.push(uuidV7())
  // Comparing with the sorted set proves two things at once: no identifier repeats, and text order
  // equals creation order.
  expect([...new Set(ids)].sort()).toEqual(ids)
  const form = /^[\da-f]{8}-[\da-f]{4}-7[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/
  expect(ids.filter(id => !form.test(id))).toEqual([])
})

it('gives the standard digest of a text', async () => {
  expect(await sha256HexOfText('')).toBe(
    'e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855',
  )
})
