/*
 * Wraps a scoring function in a last series of steps that may change its answer. The findings are
 * settled once, and the verdict, the scorer and the ranking all judge those settled lists. The
 * ranking then steers what follows: its gates filter the rows, the officer's override is applied,
 * the rows to show are chosen, and the risk is fitted to them. The order matters, since each step
 * works on the rows that the step before it left.
 */
import { type AnswerOperations, type ClinicalCase, scoreCase } from '../scorer/enhancedScore'
import { getNonCaseVerdict } from '../scorer/nonCaseVerdict'
import type { GetEnhancedScoreResult } from '../scorer/operations'
import type { EnhancedScoreResult } from '../scorer/types'
import { listOf, settleSigns } from './codes'
import { answerWithFloorCases, buildFloorCase } from './floorDiagnoses'
import { type OfficerEngine, withOfficerOverride } from './officerOverride'
import { justifiedFlags } from './protocolFlags'
import { type Ranking, type RankingEngine, readRanking } from './ranking/ranking'
import { chooseShownDiagnoses, settleScores } from './ranking/shownDiagnoses'
import { withRiskOfShown } from './ranking/shownRisk'

/**
 * The outermost layer of the answer for a case. It holds whatever the layers inside decided: an ill
 * traveller is never a non-case, no haemorrhagic fever is named without bleeding, and at most three
 * diseases are shown.
 */
export function applyExecutiveGuardRails(
  engine: RankingEngine & OfficerEngine,
  getEnhancedScoreResult: GetEnhancedScoreResult,
): GetEnhancedScoreResult {
  return (givenPresent, givenAbsent, givenExposures, givenVisited, vitals = {}, options = {}) => {
    const { present, absent } = settleSigns(givenPresent, givenAbsent)
    const exposures = listOf(givenExposures)
    const visited = listOf(givenVisited)
    const clinicalCase = { present, absent, exposures, visited, vitals, options }

    // Judged afresh from the findings, because the layer inside also sets is_non_case when every
    // disease is merely weak. An ill traveller with such an answer is scored again.
    const isIll = !getNonCaseVerdict(present, absent, vitals).isNonCase
    const judged = getEnhancedScoreResult(present, absent, exposures, visited, vitals, options)
    // A forced score replaces the inner answer entirely; only calibration_version is still taken
    // from it, at the end.
    const scored = isIll && judged.is_non_case ? forceScoring(engine, clinicalCase) : judged

    const ranking = readRanking(engine, scored, clinicalCase)
    const { gates, firedRules } = ranking
    // Filtering comes before the override, so a row that the override adds does not pass through
    // isAdmitted here.
    const admitted = {
      ...scored,
      top_diagnoses: scored.top_diagnoses.filter(gates.isAdmitted),
      all_reportable: scored.all_reportable.filter(gates.isAdmitted),
    }
    const declared = withOfficerOverride(engine, admitted, clinicalCase)
    const chosen = { ...declared, top_diagnoses: chooseShownDiagnoses(declared, ranking) }
    const assessed = withUncountedSigns(withRiskOfShown(chosen, ranking), ranking)
    // Comes after the filter and the choice, since either can leave an ill traveller with no row.
    const answer = isIll ? withFloorCase(assessed, present) : assessed

    const shown = answer.top_diagnoses
    settleScores(shown)
    // Added after justifiedFlags has done its work, so a flag that a fired rule demands is not
    // subject to that check.
    const demanded = firedRules.flatMap(rule => rule.demands ?? [])
    // The top disease is read again from the shown rows, as the steps above can change which comes
    // first. A traveller who is not ill is a non-case only when no row is shown.
    return {
      ...answer,
      is_non_case: !isIll && shown.length === 0,
      top_disease_id: shown[0]?.disease_id ?? null,
      top_disease_confidence: shown[0]?.confidence_band ?? null,
      global_flags: [...new Set([...justifiedFlags(answer.global_flags, shown), ...demanded])],
      calibration_version: judged.calibration_version,
      executive_guard_rails: {
        applied: true,
        vhf_gate_open: gates.isVhfGateOpen,
        skin_only_pool: gates.isSkinOnly,
        output_capped: true,
      },
    }
  }
}

/** Scores an ill traveller whom the layers inside took for a non-case. */
function forceScoring(engine: AnswerOperations, clinicalCase: ClinicalCase): EnhancedScoreResult {
  try {
    return {
      ...scoreCase(engine, clinicalCase),
      non_case: {
        isNonCase: false,
        reasoning: 'Forced scoring — symptom present overrides non-case verdict.',
      },
    }
  } catch (error) {
    console.debug('[guard-rails] forced scoring threw, using floor:', error)
    return answerWithFloorCases(clinicalCase.present)
  }
}

/** Says which of the shown diseases were scored without the signs that were ruled out. */
function withUncountedSigns(
  result: EnhancedScoreResult,
  { recount }: Ranking,
): EnhancedScoreResult {
  const uncounted_for = result.top_diagnoses.filter(recount.isRecounted).map(row => row.disease_id)
  // With no recounted row on show, input_summary carries neither of the two fields.
  if (uncounted_for.length === 0) return result
  const uncounted = { uncounted_absent: recount.uncountedSigns, uncounted_for }
  return { ...result, input_summary: { ...result.input_summary, ...uncounted } }
}

/** An ill traveller always gets an answer, if only that an illness is there. */
function withFloorCase(
  result: EnhancedScoreResult,
  present: readonly string[],
): EnhancedScoreResult {
  if (result.top_diagnoses.length > 0) return result
  return {
    ...result,
    top_diagnoses: [buildFloorCase(present)],
    global_flags: [...new Set([...result.global_flags, 'FLOOR_CASE_APPLIED' as const])],
  }
}
