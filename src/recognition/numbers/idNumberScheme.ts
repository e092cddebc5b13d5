/** What a valid number tells of its holder; empty when it tells nothing. */
export interface IdNumberReading {
  /** With 00 for what the number leaves out; null when its date is none of the calendar. */
  dob?: string | null
  sex?: 'M' | 'F' | null
  /** The issuer, where several share a scheme and the number names one. */
  a3?: string
  extra?: Record<string, string | undefined>
}

/** Reads a compacted number, or gives null for one that the scheme cannot have issued. */
export type IdNumberParse = (number: string) => IdNumberReading | null

export interface IdNumberScheme {
  id: string
  /** The states that issue such numbers. */
  a3s: string[]
  /** The document's name as the officer sees it. */
  name: string
  category: 'national_id' | 'voter_card'
  /** The number has check characters, and `parse` tests them. */
  checksum: boolean
  /** The number is distinct enough to be sought when the issuer is not known. */
  alone: boolean
  /** Global, over upper-cased text; its first group is the number as printed. */
  find: RegExp
  /** In place of `compactIdNumber`. */
  compact?: (printed: string) => string
  parse: IdNumberParse
}

export const compactIdNumber = (printed: string) => printed.toUpperCase().replace(/[\s./()-]/g, '')
