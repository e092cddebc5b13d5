import { isBlank } from '@/records/lists'
import { spaced } from '@/records/values'
import type { DiseaseRecord } from '../diseaseRecord'
import { findRecord } from '../reportTexts/diseaseRecords'
import {
  completeAnswer,
  type ReportedAnswer,
  type ReportedDiagnosis,
} from '../reportTexts/reportedAnswer'
import { readStops } from './journey'
import type {
  ClinicalIntelligenceContext,
  ClinicalIntelligenceSection,
  IntelligenceAlertLevel,
} from './types'

/** How many symptoms could be asked for when the catalogue does not tell. */
const USUAL_SYMPTOM_COUNT = 60

/** What the report reads of the disease catalogue. */
export interface IntelligenceCatalogue {
  diseases: readonly DiseaseRecord[]
  engine?: { name: string }
  symptom_catalog?: readonly unknown[]
  ihr_escalation_rules?: readonly unknown[]
}

export type ReportFacts = ReturnType<typeof readReportFacts>

/** Writes one section or several, or null where the case gives it nothing to say. */
export type SectionWriter = (
  facts: ReportFacts,
) => ClinicalIntelligenceSection | ClinicalIntelligenceSection[] | null

/** Everything the sections draw on, with a default for each fact that is missing. */
export function readReportFacts(
  catalogue: IntelligenceCatalogue,
  answer: ReportedAnswer | null | undefined,
  context: ClinicalIntelligenceContext | null | undefined,
) {
  const answered = completeAnswer(answer)
  const { isNonCase, rows, ihrRisk, inputSummary } = answered
  const alertLevel: IntelligenceAlertLevel = isNonCase ? 'NON_CASE' : (ihrRisk.risk_level ?? 'LOW')
  const present = context?.present_symptoms ?? []
  const absent = context?.absent_symptoms ?? []
  const exposures = context?.exposures_yes ?? []
  return {
    ...answered,
    diseases: catalogue.diseases,
    engineName: catalogue.engine?.name ?? 'RIZ-UDE Unified Matcher v3',
    symptomCount: catalogue.symptom_catalog?.length || USUAL_SYMPTOM_COUNT,
    escalationRuleCount: catalogue.ihr_escalation_rules?.length ?? 0,
    topRow: rows[0],
    hasFailed: answered.flags.includes('ANALYSIS_ERROR'),
    alertLevel,
    routing: ihrRisk.routing_level ?? 'DISTRICT',
    /** The engine leaves out what it did not need for its answer. */
    counts: {
      present: inputSummary.symptoms_count ?? present.length,
      absent: inputSummary.absent_count ?? absent.length,
      exposures: inputSummary.exposures_count ?? exposures.length,
    },
    place: placeText(context ?? {}),
    traveller: travellerText(context ?? {}),
    officer: context?.officer_name,
    present,
    /** The signs whose absence counted against a disease. */
    absentFor: (id: string) =>
      inputSummary.uncounted_for?.includes(id)
        ? absent.filter(sign => !inputSummary.uncounted_absent?.includes(sign))
        : absent,
    visited: readStops(context?.visited_countries),
    exposures,
  }
}

function placeText({ poe_code, district_code }: ClinicalIntelligenceContext): string {
  return [poe_code, district_code].filter(Boolean).join(', ') || 'Point of Entry'
}

function travellerText(context: ClinicalIntelligenceContext): string {
  const { traveler_gender, traveler_age_years, traveler_nationality } = context
  const facts = [
    traveler_gender,
    isBlank(traveler_age_years) ? '' : `${traveler_age_years} y/o`,
    traveler_nationality && `(${traveler_nationality})`,
  ]
  return facts.filter(Boolean).join(' ') || 'Traveller'
}

/** The name of a ranked disease, also of one without a record. */
export function nameOf(
  diseases: readonly DiseaseRecord[],
  { disease_id, name }: Pick<ReportedDiagnosis, 'disease_id' | 'name'>,
): string {
  return name ?? findRecord(diseases, disease_id)?.name ?? spaced(disease_id)
}
