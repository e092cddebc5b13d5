import { spaced } from '@/records/values'
import type { DiseaseRecord } from '../diseaseRecord'
import type { InputSummary } from '../scorer/types'
import { diseaseName } from './diseaseRecords'
import { listed } from './wording'

/** Tells which diseases were scored without the signs that the officer ruled out, if any were. */
export function uncountedSignsNote(
  { uncounted_for = [], uncounted_absent = [] }: Partial<InputSummary>,
  diseases: readonly DiseaseRecord[],
): string[] {
  if (uncounted_for.length === 0) return []
  const names = listed(uncounted_for.map(id => diseaseName(diseases, id)))
  return [
    `NOT COUNTED against ${names}, which they would have hidden, are these signs confirmed absent: ${listed(uncounted_absent.map(spaced))}. They count against every other disease.`,
  ]
}
