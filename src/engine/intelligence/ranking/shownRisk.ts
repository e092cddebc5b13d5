import { hasAhfContact, hasGraveContact } from '../../rules/graveContact'
import { assessRisk, SCORE_FALLBACK_HIGH, SCORE_FALLBACK_MEDIUM } from '../../scorer/ihrRisk'
import type { EnhancedScoreResult, IHRRiskAssessment, ScoredDiagnosis } from '../../scorer/types'
import { hasBleedingSign, hasFeverSignal } from '../clinicalSigns'
import { overlaps } from '../codes'
import type { Ranking } from './ranking'
import { placeOf } from './shownDiagnoses'

const DIARRHOEA = ['diarrhea', 'watery_diarrhea', 'rice_water_diarrhea']

interface SuspectPicture {
  holds: (ranking: Ranking) => boolean
  reasoning: string
}

/** Suspected cases by definition: no ranking makes their risk a low one. */
const SUSPECT_PICTURES: SuspectPicture[] = [
  {
    holds: ({ clinicalCase: { present, exposures, vitals }, scored }) =>
      hasFeverSignal(present, vitals) || hasBleedingSign(present)
        ? hasGraveContact(exposures)
        : present.length > 0 && hasAhfContact(exposures, scored.outbreak_context_used),
    reasoning:
      'Ill after contact with body fluids or the dead — an outbreak disease must be excluded.',
  },
  {
    holds: ({ clinicalCase: { present, vitals } }) =>
      hasFeverSignal(present, vitals) && present.includes('rash_maculopapular'),
    reasoning: 'Fever with a maculopapular rash — measles must be excluded.',
  },
  {
    holds: ({ clinicalCase: { present } }) => present.includes('rash_vesicular_pustular'),
    reasoning: 'Vesicular or pustular rash — mpox must be excluded.',
  },
  {
    holds: ({ clinicalCase: { present } }) =>
      overlaps(present, DIARRHOEA) && present.includes('severe_dehydration'),
    reasoning: 'Diarrhoea with severe dehydration — cholera must be excluded.',
  },
  {
    holds: ({ clinicalCase: { present } }) => hasBleedingSign(present),
    reasoning: 'Unexplained bleeding — a physician must find its cause.',
  },
]

/** Lets the risk follow what the officer sees. */
export function withRiskOfShown(
  answer: EnhancedScoreResult,
  ranking: Ranking,
): EnhancedScoreResult {
  const assessed = withoutUnseenCauses(answer, ranking)
  if (assessed.ihr_risk.risk_level !== 'LOW') return assessed

  const medium = assessRisk([], SCORE_FALLBACK_MEDIUM, assessed.global_flags)
  const suspicions = SUSPECT_PICTURES.filter(({ holds }) => holds(ranking))
  if (suspicions.length > 0) {
    return withRisk(assessed, {
      ...medium,
      reasoning: suspicions.map(({ reasoning }) => reasoning),
    })
  }
  // A disease that leads through a reserved place: the scores above know nothing of it.
  const leadingScore = assessed.top_diagnoses[0]?.final_score ?? 0
  return leadingScore < SCORE_FALLBACK_MEDIUM ? assessed : withRisk(assessed, medium)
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
