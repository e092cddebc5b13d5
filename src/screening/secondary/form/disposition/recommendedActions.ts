/*
 * Works out which actions to suggest for a case, how urgent each is and why. `recommendedActions`
 * gathers codes from banners, bites and grave signs, then from the disease or else the syndrome,
 * and last from the risk; `urgencyOf` sets the time for those that are not already wanted at once.
 * Only when no code is found can release be suggested. `recommendationSubject` names what the
 * suggestions are about, from the same result and evidence.
 */
import type { ReportedFlag } from '@/engine/reportTexts/reportedAnswer'
import type { RiskLevel } from '@/records/kinds/codes'
import { LEGACY_SYNDROME_MAP, normaliseSyndromeCode } from '../../syndromeCodes'
import type { AnalysisResult, Evidence } from '../analysis/askEngine'
import { diseaseDisplayName, titleCase } from '../analysis/diseaseNames'
import { mayBeReleased } from '../analysis/release'
import { ANIMAL_BITE, diagnosesToActOn, isBitten, mustSeePhysician } from '../analysis/resultTexts'
import type { ActionCode } from '../data/decisionOptions'
import {
  ALWAYS_NOTIFIABLE,
  DISEASE_ACTIONS,
  RISK_ACTIONS,
  SYNDROME_ACTIONS,
} from '../data/responseTables'

type Risk = RiskLevel | ''

export interface RecommendedAction {
  code: ActionCode
  urgency: 'now' | '24h' | 'routine'
  /** English: shown through `t`. */
  rationale: string
}

const RATIONALES: Record<ActionCode, string> = {
  ISOLATION_PRECAUTIONS: 'Limit exposure while diagnosis is confirmed.',
  CASE_INVESTIGATION: 'Document exposures, contacts, travel — needed for any onward action.',
  SPECIMEN_COLLECTION: 'Lab confirmation drives treatment and notification thresholds.',
  REFERRAL_HEALTH_FACILITY: 'Definitive assessment beyond the POE capacity.',
  CONTACT_TRACING_INITIATED:
    'Identify travel companions and same-conveyance contacts before they disperse.',
  IHR_NOTIFICATION_INITIATED:
    'District relays through the PHEOC → National ladder; start the clock now.',
  NO_ACTION_REQUIRED:
    'No priority condition or risk indicator detected — traveller may be released.',
}

const GRAVER_RATIONALES: Partial<Record<Risk, Partial<typeof RATIONALES>>> = {
  HIGH: { REFERRAL_HEALTH_FACILITY: 'Higher-level care is required for this risk tier.' },
  CRITICAL: {
    ISOLATION_PRECAUTIONS: 'Stop transmission before any further handling.',
    REFERRAL_HEALTH_FACILITY: 'Higher-level care is required for this risk tier.',
  },
}

/** The febrile illness is also the syndrome of every traveller who is no case, and has no row. */
function syndromeActions(syndrome: string) {
  const code = normaliseSyndromeCode(syndrome)
  if (code === 'ACUTE_FEBRILE_ILLNESS') return undefined
  // The map leads from the engine's codes to those of the case, while the action table is keyed by
  // the engine's, so it is searched by value and the first match counts.
  const [engineCode = ''] = [...LEGACY_SYNDROME_MAP].find(([, ofCase]) => ofCase === code) ?? []
  return SYNDROME_ACTIONS.get(engineCode)
}

/**
 * A disease that is always notifiable is tested before the risk, so its actions are due now even
 * at LOW. Contact tracing is the exception and gets 24h there, as it does at CRITICAL.
 */
function urgencyOf(code: ActionCode, diseaseKey: string, risk: Risk): RecommendedAction['urgency'] {
  if (risk === 'CRITICAL' || ALWAYS_NOTIFIABLE.has(diseaseKey)) {
    return code === 'CONTACT_TRACING_INITIATED' ? '24h' : 'now'
  }
  if (risk !== 'HIGH') return 'routine'
  return code === 'ISOLATION_PRECAUTIONS' || code === 'REFERRAL_HEALTH_FACILITY' ? 'now' : '24h'
}

/** What the banners of the analysis call for at once. */
const BANNER_ACTIONS: Partial<Record<ReportedFlag, ActionCode>> = {
  NEEDS_IMMEDIATE_ISOLATION: 'ISOLATION_PRECAUTIONS',
  BIOTERRORISM_PROTOCOL_ACTIVATED: 'ISOLATION_PRECAUTIONS',
  NEEDS_EMERGENCY_REFERRAL: 'REFERRAL_HEALTH_FACILITY',
  CHOLERA_PROTOCOL_ACTIVATED: 'REFERRAL_HEALTH_FACILITY',
  RABIES_PROTOCOL_ACTIVATED: 'REFERRAL_HEALTH_FACILITY',
  AFP_SURVEILLANCE_ACTIVATED: 'SPECIMEN_COLLECTION',
}

/**
 * What the banners, a bite or a grave sign call for; then by the disease, else by the syndrome, and
 * what the risk alone asks for.
 */
export function recommendedActions(
  result: AnalysisResult | null,
  evidence: Evidence,
  syndrome: string,
  risk: Risk,
): RecommendedAction[] {
  if (!result) return []
  // A disease that the officer put in place of the engine's goes before the first diagnosis to act
  // on.
  const disease = result.officer_override_accepted ?? diagnosesToActOn(result, evidence)[0]
  const key = disease?.disease_id.toUpperCase().replace(/[\s-]/g, '_') ?? ''
  const listed = DISEASE_ACTIONS.get(key) ?? syndromeActions(syndrome || result.syndrome.syndrome)
  // Flags without an action vanish here, as `flatMap` flattens the empty list away.
  const atOnce = result.global_flags.flatMap(flag => BANNER_ACTIONS[flag] ?? [])
  if (
    isBitten(evidence) ||
    mustSeePhysician(evidence) ||
    result.clinical_validation.needs_emergency_triage
  ) {
    atOnce.push('REFERRAL_HEALTH_FACILITY')
  }
  const usual = [...(listed ?? []), ...(RISK_ACTIONS.get(risk) ?? [])]
  // Only codes that are not usual anyway are put in front; the rest keep their place but still
  // become urgent below. With REFERRAL at once and CASE, REFERRAL as usual, MEDIUM gives CASE
  // routine, then REFERRAL now. The set drops what disease and risk both ask for.
  const added = atOnce.filter(code => !usual.includes(code))
  const codes = [...new Set([...added, ...usual])]
  if (codes.length > 0) {
    return codes.map(code => ({
      code,
      urgency: atOnce.includes(code) ? 'now' : urgencyOf(code, key, risk),
      rationale: GRAVER_RATIONALES[risk]?.[code] ?? RATIONALES[code],
    }))
  }
  // An empty list says that there is nothing to suggest, which is not the same as release: MEDIUM
  // ends here even for a traveller who might otherwise go.
  if (risk === 'MEDIUM' || !mayBeReleased(result, evidence)) return []
  const code = 'NO_ACTION_REQUIRED'
  return [{ code, urgency: 'routine', rationale: RATIONALES[code] }]
}

/** Empty when there is neither a disease nor a syndrome to name. */
export function recommendationSubject(
  result: AnalysisResult | null,
  evidence: Evidence,
  syndrome: string,
): string {
  if (!result) return titleCase(syndrome)
  // A disease goes before a bite, and a bite before the syndrome, so a bitten traveller without a
  // disease to act on is not described by a syndrome that says nothing of the bite.
  const [first] = diagnosesToActOn(result, evidence)
  if (first) return diseaseDisplayName(first.disease_id)
  if (isBitten(evidence)) return diseaseDisplayName(ANIMAL_BITE)
  return titleCase(syndrome || result.syndrome.syndrome)
}
