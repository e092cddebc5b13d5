import type { DiseaseRecord } from '../diseaseRecord'
import { findRecord } from '../reportTexts/diseaseRecords'
import { namedCountries } from '../reportTexts/journey'
import { completeAnswer, type ReportedAnswer } from '../reportTexts/reportedAnswer'
import type { IHREscalationRule } from '../rules/ihrEscalationRules'
import type { ClinicalReportInput, ClinicalReportSection } from './types'

/** What the report reads of the disease catalogue. */
export interface ReportCatalogue {
  diseases: readonly DiseaseRecord[]
  ihr_escalation_rules?: readonly Pick<IHREscalationRule, 'id' | 'reasoning'>[]
}

export type CaseFacts = ReturnType<typeof readCaseFacts>

/** Writes one section, or null where the case gives it nothing to say. */
export type SectionWriter = (facts: CaseFacts) => Omit<ClinicalReportSection, 'icon'> | null

/** Everything the sections draw on, with a default for each fact that is missing. */
export function readCaseFacts(
  catalogue: ReportCatalogue,
  answer: ReportedAnswer | null | undefined,
  input: ClinicalReportInput | null | undefined,
) {
  const answered = completeAnswer(answer)
  const [topRow] = answered.rows
  return {
    ...answered,
    diseases: catalogue.diseases,
    escalationRules: catalogue.ihr_escalation_rules ?? [],
    topRow,
    topRecord: findRecord(catalogue.diseases, topRow?.disease_id),
    routing: answered.ihrRisk.routing_level ?? 'DISTRICT',
    vitals: input?.vitals ?? {},
    present: input?.presentSymptoms ?? [],
    absent: input?.absentSymptoms ?? [],
    visited: namedCountries(input?.visitedCountries),
    exposures: input?.exposures ?? [],
    direction: input?.travelerDirection,
    poe: input?.poeCode || 'Unknown POE',
    sex: input?.travelerGender,
    age: input?.travelerAge,
    override: input?.officerOverride ?? {},
  }
}
