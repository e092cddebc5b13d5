import type { RiskLevel, RoutingLevel } from '@/records/kinds/codes'

/** The engine sends no case back to the point of entry that asks. */
export type EngineRouting = Exclude<RoutingLevel, 'POE'>

export const RISK_RANK: Record<RiskLevel, number> = { LOW: 0, MEDIUM: 1, HIGH: 2, CRITICAL: 3 }
export const ROUTING_RANK: Record<EngineRouting, number> = { DISTRICT: 0, PHEOC: 1, NATIONAL: 2 }

export function higherRisk(a: RiskLevel, b: RiskLevel): RiskLevel {
  return RISK_RANK[b] > RISK_RANK[a] ? b : a
}

export function higherRouting(a: EngineRouting, b: EngineRouting): EngineRouting {
  return ROUTING_RANK[b] > ROUTING_RANK[a] ? b : a
}
