/*
 * Expands the chips of a screening, stored as JSON text or as a list, into symptom codes; without
 * a screening the result is empty.
 */
import { parseJson } from '@/records/keyValueStorage'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { looseText } from '@/records/values'
import { PRIMARY_CHIP_SYMPTOMS } from '../data/symptomGroups'
import { listOf } from './declaration'

/** The codes of all that the screener's chips stand for. */
export function markedSymptoms(screening: PrimaryScreeningRecord | null) {
  const stored = screening?.quick_symptoms_json
  const chips = listOf(typeof stored === 'string' ? parseJson(stored) : stored).map(looseText)
  // A chip without an entry is taken as a code itself.
  return chips.flatMap(chip => PRIMARY_CHIP_SYMPTOMS.get(chip) ?? chip)
}
