import { normaliseSyndromeCode } from '../../syndromeCodes'
import type { AnalysisResult } from './askEngine'
import { diseaseRecord, syndromeForDisease } from './diseaseNames'
import { protocolBanners } from './resultTexts'

/** A disease can lead by country, contact or fever alone; then its syndrome says nothing. */
function hasRequiredSign(diseaseId: string, present: readonly string[]) {
  const required = diseaseRecord(diseaseId)?.gates?.required_any
  return !required || required.some(sign => present.includes(sign))
}

/** The syndrome that the case is filed under. It never contradicts a banner of the analysis. */
export function caseSyndrome(result: AnalysisResult, present: readonly string[]): string {
  const [first] = result.top_diagnoses
  const ofFirst =
    first && hasRequiredSign(first.disease_id, present)
      ? syndromeForDisease(first.disease_id)
      : undefined
  if (ofFirst === 'MENINGITIS_ENCEPHALITIS') return ofFirst
  const banners = protocolBanners(result, present)
  if (banners.includes('VHF_PROTOCOL_ACTIVATED')) return 'ACUTE_HAEMORRHAGIC_FEVER'
  if (banners.includes('AFP_SURVEILLANCE_ACTIVATED')) return 'ACUTE_FLACCID_PARALYSIS'
  return ofFirst ?? normaliseSyndromeCode(result.syndrome.syndrome)
}
