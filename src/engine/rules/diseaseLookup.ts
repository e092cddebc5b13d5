import type { DiseaseRecord, LegacyDiseaseRecord } from '../diseaseRecord'

export interface DiseaseLookup {
  diseases: readonly DiseaseRecord[]
  getDiseaseById?: (id: string) => DiseaseRecord | LegacyDiseaseRecord | null
}

/** The record with an id: a retired one too, where the catalogue has its own lookup. */
export function findDisease(
  catalogue: DiseaseLookup,
  id: string,
): DiseaseRecord | LegacyDiseaseRecord | null {
  if (catalogue.getDiseaseById) return catalogue.getDiseaseById(id)
  return catalogue.diseases.find(record => record.id === id) ?? null
}
