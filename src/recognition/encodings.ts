export const BASE45_ALPHABET = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ $%*+-./:'

/** The bytes of a Base45 text (RFC 9285) in either letter case; throws on any other text. */
export function base45Decode(text: string): Uint8Array {
  const digits = Array.from(text.toUpperCase(), character => BASE45_ALPHABET.indexOf(character))
  if (digits.includes(-1)) throw new Error('base45-invalid')
  const bytes: number[] = []
  for (let start = 0; start < digits.length; start += 3) {
    const group = digits.slice(start, start + 3)
    if (group.length === 1) throw new Error('base45-length')
    const value = group.reduceRight((higher, digit) => higher * 45 + digit, 0)
    const isWhole = group.length === 3
    if (value > (isWhole ? 0xffff : 0xff)) throw new Error('base45-overflow')
    if (isWhole) bytes.push(value >> 8)
    bytes.push(value & 0xff)
  }
  return Uint8Array.from(bytes)
}

/** Reads base64 and base64url, with or without padding; throws on any other text. */
export function base64UrlToBytes(text: string): Uint8Array {
  const binary = atob(text.replace(/-/g, '+').replace(/_/g, '/'))
  return Uint8Array.from(binary, character => character.charCodeAt(0))
}

/** A whole image would be more arguments than one call may take. */
const SLICE_BYTES = 32_768

export function bytesToBase64(bytes: Uint8Array): string {
  let binary = ''
  for (let start = 0; start < bytes.length; start += SLICE_BYTES) {
    binary += String.fromCharCode(...bytes.subarray(start, start + SLICE_BYTES))
  }
  return btoa(binary)
}
