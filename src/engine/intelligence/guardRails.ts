import { type AnswerOperations, type ClinicalCase, scoreCase } from '../scorer/enhancedScore'
import type { GetEnhancedScoreResult } from '../scorer/operations'
import type { EnhancedScoreResult, ScoringCatalogue } from '../scorer/types'
import { hasFeverSignal } from './clinicalSigns'
import { listOf, settleSigns } from './codes'
import { answerWithFloorCases, buildFloorCase } from './floorDiagnoses'
import { withGraveRisk } from './graveCases'
import { type OfficerEngine, withOfficerOverride } from './officerOverride'
import { justifiedFlags } from './protocolFlags'
import { rankingGates } from './rankingGates'
import { chooseShownDiagnoses } from './shownDiagnoses'
import { findRedFlagDiseases, findUrgentDiseases } from './urgentDiseases'

/**
 * The outermost layer of the answer for a case. It holds whatever the layers inside decided: an ill
 * traveller is never a non-case, no haemorrhagic fever is named without bleeding, and at most three
 * diseases are shown.
 */
export function applyExecutiveGuardRails(
  engine: AnswerOperations & OfficerEngine & ScoringCatalogue,
  getEnhancedScoreResult: GetEnhancedScoreResult,
): GetEnhancedScoreResult {
  return (givenPresent, givenAbsent, givenExposures, givenVisited, vitals = {}, options = {}) => {
    const { present, absent } = settleSigns(givenPresent, givenAbsent)
    const exposures = listOf(givenExposures)
    const visited = listOf(givenVisited)
    const clinicalCase = { present, absent, exposures, visited, vitals, options }

    const isIll = present.length > 0 || hasFeverSignal(present, vitals)
    const judged = getEnhancedScoreResult(present, absent, exposures, visited, vitals, options)
    const assessed = isIll && judged.is_non_case ? forceScoring(engine, clinicalCase) : judged
    const scored = isIll ? withGraveRisk(assessed, clinicalCase) : assessed

    const redFlagDiseases = findRedFlagDiseases(engine.engine, scored.overrides_fired)
    // With no more points than its gate gives, nothing speaks for a disease.
    const leastScore = isIll ? engine.engine.formula.gate_pass_bonus + 1 : 0
    const gates = rankingGates(engine, scored.top_diagnoses, {
      present,
      redFlagDiseases,
      leastScore,
    })
    const admitted = {
      ...scored,
      top_diagnoses: scored.top_diagnoses.filter(gates.isAdmitted),
      all_reportable: scored.all_reportable.filter(gates.isAdmitted),
    }

    const declared = withOfficerOverride(engine, admitted, clinicalCase)
    const ranked = isIll ? withFloorCase(declared, present) : declared
    const reserves = [...scored.top_diagnoses, ...scored.all_reportable].filter(gates.isPossible)
    const shown = chooseShownDiagnoses({
      ranked: [...ranked.top_diagnoses, ...ranked.all_reportable],
      reserves,
      redFlagDiseases,
      urgentDiseases: findUrgentDiseases(
        reserves,
        present,
        scored.outbreak_context_used,
        redFlagDiseases,
      ),
    })
    return {
      ...ranked,
      top_diagnoses: shown,
      is_non_case: !isIll && shown.length === 0,
      top_disease_id: shown[0]?.disease_id ?? null,
      top_disease_confidence: shown[0]?.confidence_band ?? null,
      global_flags: justifiedFlags(ranked.global_flags, shown),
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
