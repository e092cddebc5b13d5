/*
 * Scores every record of a catalogue against one set of findings and returns ranked rows, flags
 * and a summary. Triage overrides are evaluated first, because their boosts and forced level go
 * into the rows. The bleeding gate then adjusts those rows in place, and only after that are they
 * sorted and cut to the top list. The flags are derived last, from the top rows and the overrides
 * that the gate returned.
 */
import { scoreDiseaseRecord, scoreEventRecord } from './diagnosisRows'
import { deriveGlobalFlags, REPORTABLE_MIN_SCORE } from './globalFlags'
import type { ScoreDiseases } from './operations'
import { assignProbabilityLikePercent, compareDiagnoses, totalScore } from './ranking'
import { evaluateTriageOverrides } from './triageOverrides'
import type { ScoringCatalogue } from './types'
import { applyVhfBleedingGate } from './vhfBleedingGate'

const TOP_LIST_LENGTH = 5

/** The innermost layer of the engine: ranks every record of the catalogue and explains each score. */
export function baseScorer(catalogue: ScoringCatalogue): ScoreDiseases {
  return (present, absent = [], exposures = [], options = {}) => {
    const { engine, diseases } = catalogue
    const { clinical_context: context = {}, outbreak_context = [] } = options
    const triage = evaluateTriageOverrides(engine.triage_overrides, present, exposures)
    const findings = { present, absent, exposures, options, boosts: triage.boosts }

    const rows = diseases.map(record =>
      record.category === 'event'
        ? scoreEventRecord(record, context, triage.forcedLevel)
        : scoreDiseaseRecord(record, findings, engine, triage.forcedLevel),
    )
    // Has to run before the sort, since it can pull a leading fever far down. Its result, not
    // `triage.fired`, is what counts from here on.
    const firedOverrides = applyVhfBleedingGate(
      rows,
      present,
      triage.fired,
      engine.normalization.confidence_bands,
    )
    rows.sort(compareDiagnoses)

    const topRows = rows.slice(0, TOP_LIST_LENGTH)
    // The total covers all rows, so the shares shown need not add up to 100.
    assignProbabilityLikePercent(topRows, totalScore(rows))

    // One exposure is enough by itself; a single sign without any is not.
    const hasTooFewFindings = present.length < 2 && exposures.length === 0
    return {
      top_diagnoses: topRows,
      all_reportable: rows.filter(row => row.final_score >= REPORTABLE_MIN_SCORE),
      overrides_fired: firedOverrides,
      global_flags: deriveGlobalFlags({ topRows, firedOverrides, context, hasTooFewFindings }),
      input_summary: {
        symptoms_count: present.length,
        absent_count: absent.length,
        exposures_count: exposures.length,
        outbreak_context,
        confidence_baseline: hasTooFewFindings ? 'very_low' : 'sufficient',
        total_scored: rows.length,
      },
    }
  }
}
