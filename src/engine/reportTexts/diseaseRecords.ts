import { ENGINE_SETTINGS } from '../data/engineSettings'
import type { DiseaseRecord } from '../diseaseRecord'

type Diseases = readonly DiseaseRecord[]

/** Illnesses that stand in for a disease of unknown cause have no record. */
export function findRecord(diseases: Diseases, id?: string): DiseaseRecord | undefined {
  return diseases.find(record => record.id === id)
}

/** The name of a disease that the engine scores, else the id itself. */
export function diseaseName(diseases: Diseases, id: string): string {
  return findRecord(diseases, id)?.name ?? id
}

/** The points for a stay where the disease is endemic, as the scorer gives them. */
export function outbreakBonus(record?: DiseaseRecord): number {
  return record?.outbreak_bonus || ENGINE_SETTINGS.formula.outbreak_bonus_default
}

/** The diseases that are endemic in a country, in catalogue order. */
export function endemicDiseases(diseases: Diseases, countryCode: string): DiseaseRecord[] {
  return diseases.filter(record => record.endemic_countries?.includes(countryCode))
}
