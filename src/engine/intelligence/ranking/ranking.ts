import { findRecord } from '../../reportTexts/diseaseRecords'
import { type AnswerOperations, type ClinicalCase, rankDiseases } from '../../scorer/enhancedScore'
import type { EngineKnowledge } from '../../scorer/operations'
import { compareDiagnoses } from '../../scorer/ranking'
import type {
  DiseaseScoreResult,
  EnhancedScoreResult,
  ScoredDiagnosis,
  ScoringCatalogue,
} from '../../scorer/types'
import { overlaps } from '../codes'
import { rankingGates } from './rankingGates'

export type RankingEngine = AnswerOperations &
  ScoringCatalogue &
  Pick<EngineKnowledge, 'ihr_escalation_rules' | 'IDSR_PHEIC_DISEASES'>

export type Ranking = ReturnType<typeof readRanking>

/** A scored case with all that the choice of its diseases draws on. */
export function readRanking(
  engine: RankingEngine,
  scored: EnhancedScoreResult,
  clinicalCase: ClinicalCase,
) {
  const { present, absent } = clinicalCase
  const gates = rankingGates(present)
  const recordOf = (row: ScoredDiagnosis) => findRecord(engine.diseases, row.disease_id)
  const possibleRows = ({ top_diagnoses, all_reportable }: DiseaseScoreResult) =>
    [...new Set([...top_diagnoses, ...all_reportable])]
      .filter(row => row.final_score > 0 && gates.isPossible(row))
      .sort(compareDiagnoses)

  // What the thermometer says always counts.
  const counted = absent.filter(sign => sign === 'fever')
  const uncountedSigns = absent.filter(sign => sign !== 'fever')
  const mayRecount = uncountedSigns.length > 0 && scored.top_diagnoses.length > 0
  let recounted: ScoredDiagnosis[] | undefined
  const recountRows = () =>
    possibleRows(
      rankDiseases(engine, { ...clinicalCase, absent: counted }, scored.outbreak_context_used),
    ).filter(row => !overlaps(absent, recordOf(row)?.gates?.hard_fail_if_absent ?? []))

  return {
    engine,
    scored,
    clinicalCase,
    gates,
    /** The diseases that may be named, the highest score first. */
    rows: possibleRows(scored),
    firedRules: engine.ihr_escalation_rules.filter(({ id }) =>
      scored.ihr_risk.triggered_rules.includes(id),
    ),
    /** The same diseases as if no sign had been ruled out; scored only when somebody asks. */
    recount: {
      uncountedSigns,
      rows: () => {
        recounted ??= mayRecount ? recountRows() : []
        return recounted
      },
      isRecounted: (row: ScoredDiagnosis) => recounted?.includes(row) ?? false,
    },
    /** The disease's own level: a fired triage rule gives every row the same. */
    alertLevelOf: (row: ScoredDiagnosis) =>
      recordOf(row)?.alert_level_if_top_ranked ?? row.alert_level,
    /** False for a disease that only suits by fever, country or exposure: polio without paralysis. */
    hasRequiredSign: (row: ScoredDiagnosis) => {
      const required = recordOf(row)?.gates?.required_any
      return !required || overlaps(present, required)
    },
  }
}
