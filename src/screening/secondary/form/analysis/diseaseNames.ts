import { spaced } from '@/records/values'
import { normaliseSyndromeCode } from '../../syndromeCodes'
import { CASE_VHF_FAMILY, DISEASE_TO_SYNDROME, SYNDROME_CATALOGUE } from '../data/syndromes'

export const titleCase = (code: string) =>
  spaced(code)
    .toLowerCase()
    .replace(/\b\w/g, letter => letter.toUpperCase())

/** Null also for what the engine ranks without a record, such as an acute febrile illness. */
export const diseaseRecord = (id: string) => globalThis.DISEASES?.getDiseaseById(id) ?? null

/** False for a disease that only suits by country, contact or fever: polio without paralysis. */
export function hasRequiredSign(id: string, present: readonly string[]) {
  const required = diseaseRecord(id)?.gates?.required_any
  return !required || required.some(sign => present.includes(sign))
}

export function catalogueDiseaseName(id: string | null | undefined): string {
  return id ? diseaseRecord(id)?.name || titleCase(id) : '—'
}

/** The name that the screens, the summary and the notices give a disease. */
export function diseaseDisplayName(id: string | null | undefined): string {
  return CASE_VHF_FAMILY.get(id ?? '') ?? catalogueDiseaseName(id)
}

export const isVhfFamily = (id: string) => CASE_VHF_FAMILY.has(id)

export const syndromeForDisease = (id: string | undefined) => DISEASE_TO_SYNDROME.get(id ?? '')

export function syndromeDisplayName(code: string | null | undefined): string {
  return code ? (SYNDROME_CATALOGUE.get(normaliseSyndromeCode(code)) ?? spaced(code)) : '—'
}
