/*
 * Picks the case definition to show for a disease id. The record is looked up first, through
 * `findDisease`, and an unknown id ends there with null. The definition on the record goes before
 * the imported WHO table, and a definition built from guideline fields comes last.
 */
import type { DiseaseId } from '../data/diseaseIds'
import type { CaseDefinition } from '../diseaseRecord'
import whoCaseDefinitions from './data/whoCaseDefinitions.json'
import { type DiseaseLookup, findDisease } from './diseaseLookup'

export const WHO_CASE_DEFINITIONS: Partial<Record<DiseaseId, CaseDefinition>> = whoCaseDefinitions

/** The WHO case definition of a disease, else that of the surveillance guideline. */
export function getWHOCaseDefinition(catalogue: DiseaseLookup, id: string): CaseDefinition | null {
  const record = findDisease(catalogue, id)
  if (!record) return null
  // A record without a category gets no fallback: its own definition is the whole answer, even
  // when that is null.
  if (!record.category) return record.who_case_definition
  return (
    record.who_case_definition ??
    WHO_CASE_DEFINITIONS[record.id] ?? {
      suspected: record.case_definition.suspected,
      probable: null,
      confirmed: null,
      ihr_category: record.idsr_category,
      source: `Brennia IDSR Annex 1A (${record.idsr_source_ref})`,
    }
  )
}
