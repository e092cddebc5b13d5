import type { DocumentCategory } from '../identityDraft'

export interface FamilyValue {
  key: string
  value: string
  /** The line that it was read from, or a word on how it came about. */
  raw: string
  confidence: number
}

/** A paper that is no identity document, and what it tells. */
export interface DocumentFamilyResult {
  family: 'icvp' | 'bagtag' | 'boarding' | 'eticket'
  /** The document's name as the officer sees it. */
  label: string
  category: DocumentCategory
  /** How much of the page speaks for this family. */
  score: number
  values: FamilyValue[]
  notes: string[]
}

/** A value that a reader looked for and may not have found. */
export type Finding = [
  key: string,
  value: string | null | undefined,
  raw: string,
  confidence: number,
]

/** What was found, with the first value for each key. */
export function firstValues(findings: Finding[]): FamilyValue[] {
  const values = new Map<string, FamilyValue>()
  for (const [key, value, raw, confidence] of findings) {
    if (value && !values.has(key)) values.set(key, { key, value, raw, confidence })
  }
  return [...values.values()]
}
