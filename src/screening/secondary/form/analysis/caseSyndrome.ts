import { normaliseSyndromeCode } from '../../syndromeCodes'
import type { AnalysisResult } from './askEngine'
import { hasRequiredSign, syndromeForDisease } from './diseaseNames'
import { isBleeding, protocolBanners } from './resultTexts'

/** What these banners call for says nothing of the illness. */
const NAMELESS_BANNERS = ['NEEDS_IMMEDIATE_ISOLATION', 'NEEDS_EMERGENCY_REFERRAL']

/** Who bleeds is isolated by these, though no haemorrhagic fever is named without a fever. */
const ISOLATING_RULES = ['FEVER_AFTER_CONTACT', 'BLEEDING_WITHOUT_FEVER']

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
  const isIsolated = result.ihr_risk.triggered_rules.some(rule => ISOLATING_RULES.includes(rule))
  if (isIsolated && isBleeding(present)) return 'ACUTE_HAEMORRHAGIC_FEVER'
  const hasStiffNeck = present.includes('fever') && present.includes('stiff_neck')
  if (hasStiffNeck && banners.every(flag => NAMELESS_BANNERS.includes(flag))) {
    return 'MENINGITIS_ENCEPHALITIS'
  }
  return ofFirst ?? normaliseSyndromeCode(result.syndrome.syndrome)
}
