/*
 * Lays an officer's suspicion over a scored result as an alert, without touching the diagnosis
 * rows. escalationOf derives the least risk, the reasoning and the flags from the declared disease
 * and the recorded signs, and withOfficerSuspicion merges them into the assessment.
 * suspectedDisease reads the id for both this path and the officer override.
 */
import type { RiskLevel } from '@/records/kinds/codes'
import { type EngineRouting, higherRisk } from '../rules/levels'
import type { EngineOptions } from '../scorer/findings'
import type { EnhancedScoreResult, GlobalFlag } from '../scorer/types'
import { VHF_FAMILY } from '../scorer/vhfBleedingGate'
import { VHF_BLEEDING_EVIDENCE } from './bleedingSigns'
import { overlaps } from './codes'

type Suspicion = NonNullable<EngineOptions['officer_declared_suspicion']>

/** Which level hears of a suspicion by the risk asked for; other cases stay where they are. */
const SUSPICION_ROUTING: Partial<Record<RiskLevel, EngineRouting>> = {
  CRITICAL: 'NATIONAL',
  HIGH: 'PHEOC',
}

export function suspectedDisease(suspicion: Suspicion): string | undefined {
  // A suspicion is either the bare disease id or an object that carries it. The result may be
  // undefined, so callers must cope with no disease.
  return typeof suspicion === 'string' ? suspicion : suspicion.disease_id
}

/** Raises an alert for the disease that the officer suspects, whatever its score. */
export function withOfficerSuspicion(
  result: EnhancedScoreResult,
  suspicion: Suspicion,
  present: readonly string[],
): EnhancedScoreResult {
  const { ihr_risk: assessed, global_flags } = result
  const { minimumRisk, isConfirmedVhf, reasoning, flags } = escalationOf(suspicion, present)
  // The declaration only sets a floor: a case assessed as CRITICAL stays so when the minimum is
  // HIGH.
  const riskLevel = higherRisk(assessed.risk_level, minimumRisk)
  const routing = SUSPICION_ROUTING[minimumRisk] ?? assessed.routing_level
  // Risk and routing are written twice, inside ihr_risk and as suggestions, and must stay equal.
  // The Set keeps a flag that scoring already raised from appearing twice.
  return {
    ...result,
    ihr_risk: {
      risk_level: riskLevel,
      routing_level: routing,
      ihr_alert_required: true,
      ihr_tier: isConfirmedVhf ? 'TIER_1_ALWAYS_NOTIFIABLE' : assessed.ihr_tier,
      triggered_rules: [...assessed.triggered_rules, 'OFFICER_DECLARED_SUSPICION'],
      reasoning: [...assessed.reasoning, reasoning],
    },
    suggested_risk_level: riskLevel,
    suggested_routing: routing,
    ihr_notification_required: true,
    is_non_case: false,
    global_flags: [...new Set([...global_flags, 'OFFICER_DECLARED_SUSPICION' as const, ...flags])],
    officer_declared_suspicion: suspicion,
  }
}

interface Escalation {
  minimumRisk: RiskLevel
  isConfirmedVhf: boolean
  reasoning: string
  flags: GlobalFlag[]
}

function escalationOf(suspicion: Suspicion, present: readonly string[]): Escalation {
  const isVhf = VHF_FAMILY.has(suspectedDisease(suspicion) ?? '')
  // This branch comes before the requested level is read, so a suspicion that asks for HIGH still
  // becomes CRITICAL once bleeding evidence is recorded.
  if (isVhf && overlaps(present, VHF_BLEEDING_EVIDENCE)) {
    return {
      minimumRisk: 'CRITICAL',
      isConfirmedVhf: true,
      reasoning:
        'VHF disease declared by officer with recorded bleeding evidence — CRITICAL risk and NATIONAL routing are mandatory per IHR.',
      flags: ['VHF_PROTOCOL_ACTIVATED', 'NEEDS_IMMEDIATE_ISOLATION', 'NEEDS_IHR_NOTIFICATION'],
    }
  }
  // A bare id cannot carry a level and therefore gets HIGH. An object that asks for MEDIUM keeps
  // MEDIUM as its floor.
  const requestedRisk = typeof suspicion === 'string' ? undefined : suspicion.min_risk_level
  return {
    minimumRisk: requestedRisk ?? 'HIGH',
    isConfirmedVhf: false,
    reasoning: isVhf
      ? 'Officer declared a VHF disease but no bleeding sign is recorded. Per executive policy 2026-05-05, the VHF bleed-gate is unconditional — declaration recorded but VHF protocol NOT activated; alert capped at HIGH / PHEOC routing.'
      : 'Officer-declared clinical suspicion — alert raised regardless of score.',
    flags: isVhf ? ['VHF_DECLARED_BUT_BLEED_GATE_CLOSED'] : [],
  }
}
