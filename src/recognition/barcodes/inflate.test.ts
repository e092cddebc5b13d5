// @vitest-environment node
import { createHash } from 'node:crypto'
import { deflateRawSync, deflateSync, gzipSync } from 'node:zlib'
import { describe, expect, it } from 'vitest'
import {
  gunzipCapped,
  inflateCapped,
  inflateRawCapped,
  MAX_INFLATED_BYTES,
  MAX_ZLIB_BYTES,
} from './inflate'

/**
 * Gives the same bytes for the same length on every run. They hardly compress, so they tend to be
 * stored as they are, while their hex form has only 16 symbols and is coded.
 */
const noise = (length: number) => createHash('shake128', { outputLength: length }).digest()

describe.each([
  ['zlib', inflateCapped, deflateSync, MAX_ZLIB_BYTES],
  ['raw deflate', inflateRawCapped, deflateRawSync, MAX_INFLATED_BYTES],
  ['gzip', gunzipCapped, gzipSync, MAX_INFLATED_BYTES],
])('inflating %s', (_, inflate, compress, limit) => {
  it('gives the data back wherever its end falls, stored or coded', () => {
    // The growing length moves the end of the compressed data across the slices in which it is
    // fed.
    for (let length = 1; length <= 300; length += 1) {
      for (const data of [noise(length), Buffer.from(noise(length).toString('hex'))]) {
        expect(data.equals(inflate(compress(data))), `${data.length} bytes`).toBe(true)
      }
    }
  })

  it('passes exactly the limit and not a byte more', () => {
    expect(inflate(compress(Buffer.alloc(limit)))).toHaveLength(limit)
    expect(() => inflate(compress(Buffer.alloc(limit + 1)))).toThrow('payload-too-large')
  })

  it('stops a bomb long before it has inflated', () => {
    // Zeros shrink to a tiny fraction, so 32 MiB arrive as a small input; the time limit below
    // shows that inflating ends early.
    const bomb = compress(Buffer.alloc(32 * 1024 * 1024))
    const start = performance.now()
    expect(() => inflate(bomb)).toThrow('payload-too-large')
    expect(performance.now() - start).toBeLessThan(500)
  })
})

it('refuses gzip data wherever it is cut off', () => {
  const whole = gzipSync(noise(300).toString('hex'))
  // Tries every shorter length, from no bytes at all to one byte missing.
  for (let length = 0; length < whole.length; length += 1) {
    expect(() => gunzipCapped(whole.subarray(0, length)), `${length} bytes`).toThrow()
  }
})
