/*
 * Turns stored answers to the exposure questionnaire into codes for the disease engine, into
 * high-risk signals and into a written summary. Three data lists are joined into one frozen list,
 * and answers reach its records through getByCode, which first swaps a retired code for its
 * successor. The Yes answers are filtered, resolved to records and then mapped, ranked or
 * narrated, so damaged or unknown answers fall away before any result is built. The functions keep
 * no state between calls; startExposureCatalogue has to run before other code can reach them
 * through globalThis.
 */
import { isRecord } from '@/records/guards'
import { ANIMALS_AND_FOOD } from './data/animalsAndFood'
import { BITES_WORK_AND_CROWDS } from './data/bitesWorkAndCrowds'
import { PEOPLE_AND_PLACES } from './data/peopleAndPlaces'
import {
  type ActivatedCode,
  CATEGORY_LABELS,
  type ExposureCategory,
  type ExposureRecord,
} from './exposureRecord'
import { LEGACY_CODE_SHIMS } from './retiredCodes'

/** An officer's or a traveller's answer, as cases and passes store it. */
export interface ExposureAnswer {
  /** The code of a question, perhaps one that has been retired. */
  exposure_code: string
  /** YES, NO or UNKNOWN, in any case of letters. */
  response?: string | null
}

/** What comes from storage may be missing, and anything may stand in the list. */
type Answers = readonly ExposureAnswer[] | null | undefined

export interface ExposureSummary {
  /**
   * Counts answers and not questions, so a repeated answer or one with an unknown code is
   * included. It can therefore exceed the number of records behind the other fields.
   */
  yes_count: number
  no_count: number
  unknown_count: number
  high_risk_exposures: string[]
  engine_codes_activated: ActivatedCode[]
  critical_flags: string[]
  clinical_narrative: string
}

/**
 * The order of the spreads is the order of the questionnaire, which getAll and the groups pass on.
 * Freezing covers the list and each record, because callers receive these very objects and not
 * copies.
 */
const RECORDS: readonly ExposureRecord[] = Object.freeze(
  [...PEOPLE_AND_PLACES, ...ANIMALS_AND_FOOD, ...BITES_WORK_AND_CROWDS].map(record =>
    Object.freeze(record),
  ),
)

function getByCode(code: string | null | undefined): ExposureRecord | null {
  if (!code) return null
  // Own keys only: a code such as `toString` would otherwise pick up an inherited function. The
  // swap is made once, so a retired code must point straight at a current one.
  const current = Object.hasOwn(LEGACY_CODE_SHIMS, code) ? LEGACY_CODE_SHIMS[code] : code
  return RECORDS.find(record => record.code === current) ?? null
}

function answersWith(response: string, answers: Answers): ExposureAnswer[] {
  if (!Array.isArray(answers)) return []
  // `response` has to be given in upper case. A missing response becomes the text `UNDEFINED` and
  // matches none of the three answers, while `yes` matches YES.
  return answers.filter(
    answer => isRecord(answer) && String(answer.response).toUpperCase() === response,
  )
}

function confirmedRecords(answers: Answers): ExposureRecord[] {
  // An unknown code yields an empty list, which flatMap removes. Order and repeats of the answers
  // are kept.
  return answersWith('YES', answers).flatMap(answer => getByCode(answer.exposure_code) ?? [])
}

function mapToEngineCodes(answers: Answers): ActivatedCode[] {
  // The Set drops codes that several questions share and keeps the place where each first
  // appeared.
  return [...new Set(confirmedRecords(answers).flatMap(record => record.engine_codes))]
}

function getHighRiskSignals(answers: Answers): ExposureRecord[] {
  const records = confirmedRecords(answers)
  // Two passes keep the order of the answers within each level. Levels below HIGH are left out.
  return [
    ...records.filter(record => record.risk_level === 'VERY_HIGH'),
    ...records.filter(record => record.risk_level === 'HIGH'),
  ]
}

/**
 * A critical record without a message of its own is reported by its code, so the flag is not lost.
 */
function buildExposureSummary(answers: Answers): ExposureSummary {
  const summary = {
    yes_count: answersWith('YES', answers).length,
    no_count: answersWith('NO', answers).length,
    unknown_count: answersWith('UNKNOWN', answers).length,
    high_risk_exposures: getHighRiskSignals(answers).map(record => record.label),
    engine_codes_activated: mapToEngineCodes(answers),
    critical_flags: confirmedRecords(answers)
      .filter(record => record.critical_flag)
      .map(record => record.critical_message ?? record.code),
  }
  return {
    ...summary,
    clinical_narrative: Array.isArray(answers) ? narrate(summary) : 'No exposures recorded.',
  }
}

function narrate(summary: Omit<ExposureSummary, 'clinical_narrative'>): string {
  const { yes_count, high_risk_exposures: risks, critical_flags: flags } = summary
  // Tests the count of Yes answers, not the records found: a Yes with an unknown code still gives
  // the sentence with the count, without risks or flags.
  if (yes_count === 0) return 'No exposures confirmed by officer assessment.'
  const sentences = [`${yes_count} exposure(s) confirmed (YES).`]
  if (risks.length > 0) sentences.push(`HIGH RISK: ${risks.join('; ')}.`)
  if (flags.length > 0) sentences.push(`CRITICAL FLAGS: ${flags.join(' | ')}`)
  return sentences.join(' ')
}

/** The questions by group, in the order of the questionnaire. */
function getCategoryGroups() {
  // Partial, because a category without questions gets no key at all. Callers must expect
  // undefined for it.
  const groups: Partial<Record<ExposureCategory, ExposureRecord[]>> = {}
  for (const record of RECORDS) {
    groups[record.category] = [...(groups[record.category] ?? []), record]
  }
  return groups
}

const EXPOSURE_CATALOGUE = {
  metadata: {
    version: '2.1.1',
    schema_version: '2.1.1',
    last_updated: '2026-05-05',
    context:
      'Exposure risk factors aligned with the IHR (2005), for secondary screening at points of entry.',
    engine_compatibility: 'Disease catalogue from version 3.0.0 on',
    usage: [
      'Translate the stored answers into engine codes with mapToEngineCodes.',
      'Pass these codes to getEnhancedScoreResult.',
      'Keep all exposure mapping in this module and none in the screens.',
    ],
  },
  LEGACY_CODE_SHIMS,
  exposures: RECORDS,
  getAll: () => RECORDS,
  getByCode,
  mapToEngineCodes,
  getHighRiskSignals,
  buildExposureSummary,
  getCategoryGroups,
  CATEGORY_LABELS,
}

/**
 * Derived from the object, so a member added there is typed for users of the global as well.
 */
export type ExposureCatalogue = typeof EXPOSURE_CATALOGUE

declare global {
  /** The exposure questionnaire; undefined until the disease engine has loaded. */
  var EXPOSURES: ExposureCatalogue | undefined
}

/** Publishes the questionnaire. Its answers mean nothing without the engine, which comes first. */
export function startExposureCatalogue(): void {
  // Published before the check, so the questionnaire can be used even when the engine is missing;
  // the check decides only which message is logged.
  globalThis.EXPOSURES = EXPOSURE_CATALOGUE
  if (globalThis.DISEASES?.getEnhancedScoreResult) {
    console.info(
      `[RIZ-UDE Exposure Catalog] Loaded v${EXPOSURE_CATALOGUE.metadata.version} — ${RECORDS.length} exposures with engine code mapping. Call EXPOSURES.mapToEngineCodes(records) before scoreDiseases().`,
    )
  } else {
    console.warn(
      '[RIZ-UDE Exposure Catalog] WARNING: Ridurodu_zavorazirazu not loaded. Load order: Diseases → Ridurodu_zavorazirazu → exposures',
    )
  }
}
