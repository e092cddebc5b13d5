// @vitest-environment node
import { expect, it } from 'vitest'
import { base45Decode, base64UrlToBytes, bytesToBase64 } from './encodings'

it.each([
  ['BB8', 'AB'],
  ['%69 VD92EX0', 'Hello!!'],
  ['ujclqe7w581', 'base-45'],
  ['', ''],
])('reads the Base45 text "%s"', (text, plain) => {
  expect(new TextDecoder().decode(base45Decode(text))).toBe(plain)
})

// "GGW" is 16 + 16 * 45 + 32 * 2025 = 65536, one more than two bytes hold, and the "::" after
// "BB8" is 2024, too much for one byte.
it.each([
  ['GGW', 'base45-overflow'],
  ['BB8::', 'base45-overflow'],
  ['BB8A', 'base45-length'],
  ['BB=', 'base45-invalid'],
])('refuses "%s" with %s', (text, message) => {
  expect(() => base45Decode(text)).toThrow(message)
})

it('reads both base64 alphabets, and nothing else', () => {
  expect([...base64UrlToBytes('-_8')]).toEqual([0xfb, 0xff])
  expect([...base64UrlToBytes('+/8=')]).toEqual([0xfb, 0xff])
  expect(() => base64UrlToBytes('a*b')).toThrow()
})

it('writes an image of a megabyte as base64', () => {
  // The length needs 31 slices of 32,768 bytes, so the joins between slices are tested; values
  // past 255 wrap round in the array.
  const bytes = Uint8Array.from({ length: 1_000_000 }, (_, index) => index * 7)
  expect(bytesToBase64(bytes)).toBe(Buffer.from(bytes).toString('base64'))
})
