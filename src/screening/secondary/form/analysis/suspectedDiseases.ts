/*
 * Turns an analysis result into ranked rows of suspected diseases, either straight from the
 * engine's ranking or from the officer's own list, with the engine's figures looked up by disease
 * id. Rank comes from the position in the list, so the order of the input decides which disease
 * leads.
 */
import type { CaseChild, SecondarySuspectedDisease } from '@/records/kinds/secondaryCase'
import { spaced } from '@/records/values'
import type { AnalysisResult } from './askEngine'
import { catalogueDiseaseName, diseaseRecord } from './diseaseNames'

export type SuspectedDisease = Omit<SecondarySuspectedDisease, keyof CaseChild>

export function engineSuspects({ top_diagnoses }: AnalysisResult): SuspectedDisease[] {
  return top_diagnoses.map((row, place) => ({
    disease_code: row.disease_id,
    display_name: row.name || catalogueDiseaseName(row.disease_id),
    rank_order: place + 1,
    confidence: row.probability_like_percent ?? null,
    confidence_band: row.confidence_band ?? null,
    source: 'ENGINE',
    final_score: row.final_score ?? null,
    ihr_category: row.ihr_category ?? null,
    reasoning: row.matched_hallmarks.slice(0, 3).join(', ') || null,
  }))
}

/** Only the first declared disease reached the engine; the others have no figures. */
export function officerSuspects(
  ids: readonly string[],
  result: AnalysisResult,
): SuspectedDisease[] {
  // With ids a and b and only a in `top_diagnoses`, b still gets a row: rank 2, null confidence
  // and score, and the band OFFICER.
  return ids.map((id, place) => {
    const row = result.top_diagnoses.find(({ disease_id }) => disease_id === id)
    const record = diseaseRecord(id)
    return {
      disease_code: id,
      display_name: record?.name ?? spaced(id),
      rank_order: place + 1,
      confidence: row?.probability_like_percent ?? null,
      confidence_band: row?.confidence_band ?? 'OFFICER',
      source: 'OFFICER',
      final_score: row?.final_score ?? null,
      ihr_category: row?.ihr_category ?? record?.who_category ?? null,
      reasoning: 'OFFICER_CLINICAL_OVERRIDE',
    }
  })
}

/**
 * The band counts as well as the source, since `engineSuspects` copies the band from the result
 * but sets the source to ENGINE.
 */
export function suspectedDiseaseSource({ source, confidence_band }: SuspectedDisease) {
  return source === 'OFFICER' || confidence_band === 'OFFICER' ? 'OFFICER' : 'ENGINE'
}
