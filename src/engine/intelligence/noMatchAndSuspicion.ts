import { RISK_RANK } from '../rules/levels'
import type { GetEnhancedScoreResult } from '../scorer/operations'
import type { IHRRiskAssessment, ScoringCatalogue } from '../scorer/types'
import { hasNoCurrentMatch, withNoMatchVerdict } from './noMatchVerdict'
import { withOfficerSuspicion } from './officerSuspicion'

/** The middle layer of the answer for a case: says when no disease matches, and heeds the officer. */
export function applyNoMatchAndSuspicion(
  catalogue: ScoringCatalogue,
  getEnhancedScoreResult: GetEnhancedScoreResult,
): GetEnhancedScoreResult {
  return (present = [], absent, exposures = [], visited, vitals, options = {}) => {
    const { calibration } = catalogue.engine.formula
    const assessed = getEnhancedScoreResult(present, absent, exposures, visited, vitals, options)
    const judged = hasNoCurrentMatch(assessed, exposures, calibration)
      ? withNoMatchVerdict(assessed, calibration)
      : assessed

    const suspicion = options.officer_declared_suspicion
    // The verdict plays the risk down, which the officer's suspicion must not help it to do.
    const ihr_risk = graverRisk(assessed.ihr_risk, judged.ihr_risk)
    const answer = suspicion
      ? withOfficerSuspicion({ ...judged, ihr_risk }, suspicion, present)
      : judged
    return { ...answer, calibration_version: calibration.version }
  }
}

function graverRisk(first: IHRRiskAssessment, second: IHRRiskAssessment): IHRRiskAssessment {
  return RISK_RANK[second.risk_level] > RISK_RANK[first.risk_level] ? second : first
}
