import { assessRisk, SCORE_FALLBACK_HIGH, SCORE_FALLBACK_MEDIUM } from '../../scorer/ihrRisk'
import type { EnhancedScoreResult, IHRRiskAssessment, ScoredDiagnosis } from '../../scorer/types'
import type { Ranking } from './ranking'
import { placeOf } from './shownDiagnoses'

/** Lets the risk follow what the officer sees. */
export function withRiskOfShown(
  answer: EnhancedScoreResult,
  ranking: Ranking,
): EnhancedScoreResult {
  const assessed = withoutUnseenCauses(answer, ranking)
  const leadingScore = assessed.top_diagnoses[0]?.final_score ?? 0
  if (assessed.ihr_risk.risk_level !== 'LOW' || leadingScore < SCORE_FALLBACK_MEDIUM) {
    return assessed
  }
  // The disease that leads came through a reserved place, and the scores above know nothing of it.
  return withRisk(assessed, assessRisk([], SCORE_FALLBACK_MEDIUM, assessed.global_flags))
}

/**
 * A disease that found no place raises no alert. One that was scored without its ruled-out signs
 * counts by its score alone, and so gives no IHR tier.
 */
function withoutUnseenCauses(
  answer: EnhancedScoreResult,
  { scored: { top_diagnoses: topRows }, firedRules, recount }: Ranking,
): EnhancedScoreResult {
  // An officer's suspicion raises the alert by itself, and never lowers the one that stood.
  if (answer.officer_declared_suspicion) return answer

  const shown = answer.top_diagnoses
  const isShown = (row: ScoredDiagnosis) => shown.map(placeOf).includes(placeOf(row))
  const standing = firedRules.filter(rule => rule.causes?.(topRows).some(isShown) ?? true)
  const recounted = shown.filter(recount.isRecounted)
  const isUnchanged =
    standing.length === firedRules.length &&
    recounted.length === 0 &&
    topRows.slice(0, 1).every(isShown)
  if (isUnchanged) return answer

  const scores = [...topRows, ...recounted].map(row =>
    isShown(row) ? row.final_score : Math.min(row.final_score, SCORE_FALLBACK_HIGH - 1),
  )
  return withRisk(answer, assessRisk(standing, Math.max(0, ...scores), answer.global_flags))
}

function withRisk(answer: EnhancedScoreResult, risk: IHRRiskAssessment): EnhancedScoreResult {
  return {
    ...answer,
    ihr_risk: risk,
    ihr_notification_required: risk.ihr_alert_required,
    suggested_risk_level: risk.risk_level,
    suggested_routing: risk.routing_level,
  }
}
