/*
 * Decides whether a case raises an alert, under which code and to which level, and builds the
 * record for it. `buildAlert` first asks `decideLocalAlert`, which follows the engine if that
 * requires an alert and otherwise falls back on `ownRule`. Null means no alert at each of these
 * steps. A notification that the engine requires can still raise one when they find no ground.
 */
import type { SessionUser } from '@/records/access/session'
import type { Alert } from '@/records/kinds/alert'
import type { RiskLevel, RoutingLevel } from '@/records/kinds/codes'
import { newRecordEnvelope } from '@/records/recordEnvelope'
import { spaced } from '@/records/values'
import { normaliseSyndromeCode } from '../../syndromeCodes'
import type { AnalysisResult } from '../analysis/askEngine'
import { NATIONAL_ROUTE_DISEASES, PRIORITY1_DISEASES } from '../data/responseTables'
import type { Decision } from './useDecision'

export interface AlertGrounds {
  decision: Pick<Decision, 'risk_level' | 'syndrome_classification' | 'officer_notes'>
  result: AnalysisResult | null
  /** The code of the first suspected disease. */
  disease: string | undefined
}

export interface LocalAlertDecision {
  alertCode: string
  routedTo: RoutingLevel
  riskLevel: RiskLevel
}

const GRAVE_SYNDROMES = ['ACUTE_HAEMORRHAGIC_FEVER', 'MENINGITIS_ENCEPHALITIS']

/**
 * The order decides the name: CRITICAL comes before all else, and a grave syndrome before a
 * priority disease. Cholera at HIGH under ACUTE_WATERY_DIARRHOEA thus becomes PRIORITY1_CHOLERA,
 * to PHEOC; typhoid fever at HIGH gets HIGH_RISK_ACUTE_FEBRILE_ILLNESS, to DISTRICT.
 */
function ownRule(risk: RiskLevel, syndrome: string, disease: string) {
  if (risk === 'CRITICAL') return ['CRITICAL_RISK_CASE', 'PHEOC'] as const
  if (risk !== 'HIGH') return null
  const highRisk = `HIGH_RISK_${syndrome || 'CASE'}`
  if (GRAVE_SYNDROMES.includes(normaliseSyndromeCode(syndrome))) return [highRisk, 'PHEOC'] as const
  if (PRIORITY1_DISEASES.has(disease))
    return [`PRIORITY1_${disease.toUpperCase()}`, 'PHEOC'] as const
  return [highRisk, 'DISTRICT'] as const
}

/** The alert that the engine asks for, else the one that the form's own rule sees a need for. */
export function decideLocalAlert({
  decision,
  result,
  disease = '',
}: AlertGrounds): LocalAlertDecision | null {
  const riskLevel = decision.risk_level
  if (!riskLevel) return null
  if (result?.ihr_risk.ihr_alert_required) {
    const { triggered_rules, routing_level } = result.ihr_risk
    return {
      alertCode: triggered_rules[0] ?? `CASE_${riskLevel}`,
      routedTo: routing_level,
      riskLevel,
    }
  }
  const rule = ownRule(riskLevel, decision.syndrome_classification, disease)
  if (!rule) return null
  const [alertCode, level] = rule
  // The disease can raise the level but not the code: Ebola at CRITICAL stays CRITICAL_RISK_CASE
  // and goes to NATIONAL instead of PHEOC.
  return {
    alertCode,
    routedTo: NATIONAL_ROUTE_DISEASES.has(disease) ? 'NATIONAL' : level,
    riskLevel,
  }
}

/** The alert that filing raises, if any. The engine's rule and routing go before the form's. */
export function buildAlert(
  user: SessionUser,
  caseUuid: string,
  grounds: AlertGrounds,
): Alert | null {
  const { decision, result } = grounds
  const local = decideLocalAlert(grounds)
  if (!local && !result?.ihr_notification_required) return null
  const assessed = result?.ihr_risk
  // Once an alert is due, the engine's first rule names it even if `ihr_alert_required` is false.
  const alert_code =
    assessed?.triggered_rules[0] ?? local?.alertCode ?? `CASE_${decision.risk_level || 'HIGH'}`
  return {
    ...newRecordEnvelope(user),
    secondary_screening_id: caseUuid,
    generated_from: 'RULE_BASED',
    risk_level: decision.risk_level || null,
    alert_code,
    alert_title: spaced(alert_code),
    alert_details: decision.officer_notes || null,
    routed_to_level: assessed?.routing_level ?? local?.routedTo ?? 'PHEOC',
    ihr_tier: assessed?.ihr_tier ?? null,
    status: 'OPEN',
    acknowledged_by_user_id: null,
    acknowledged_at: null,
    closed_at: null,
  }
}
