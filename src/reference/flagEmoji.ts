import { alpha2 } from '@/records/values'

const REGIONAL_INDICATOR_OFFSET = 0x1f1e6 - 'A'.charCodeAt(0)

/** The flag of a country by its two-letter code; empty for anything else. */
export function flagEmoji(value: unknown): string {
  const letters = [...alpha2(value)].map(letter => letter.charCodeAt(0) + REGIONAL_INDICATOR_OFFSET)
  return String.fromCodePoint(...letters)
}
