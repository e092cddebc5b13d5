import { type DiseaseLookup, findDisease } from './diseaseLookup'

export type IDSRThresholdKind =
  | 'single_case'
  | 'aggregate_per_facility'
  | 'population_attack_rate'
  | 'seasonal_baseline'
  | 'narrative'
  | 'unknown'

export interface IDSRThresholdClass {
  /** Whether a single traveller can meet the threshold. */
  measurable: boolean
  kind: IDSRThresholdKind
  text: string
}

export interface IDSRThresholds {
  alert: IDSRThresholdClass
  epidemic: IDSRThresholdClass
}

/** The first form that a threshold's wording takes, most specific first. */
const THRESHOLD_FORMS: [IDSRThresholdKind, RegExp][] = [
  ['single_case', /^1\s+(suspected|confirmed)\s+case/i],
  [
    'aggregate_per_facility',
    /\d+\s+confirmed\s+cases?\s*\/\s*(district hospital|DH|HF)\s*\/\s*(month|week)/i,
  ],
  // A rate for 10 000 or 100 000 people, however the number is spaced.
  ['population_attack_rate', /attack rate of\s*\d+(\.\d+)?\s*cases?\s*per\s*100\s*0?00/i],
  ['seasonal_baseline', /reported cases exceeding expected number/i],
]

export function classifyThresholdText(threshold: string | undefined): IDSRThresholdClass {
  const text = threshold?.trim() ?? ''
  if (!text) return { measurable: false, kind: 'unknown', text }
  const kind = THRESHOLD_FORMS.find(([, form]) => form.test(text))?.[0] ?? 'narrative'
  return { measurable: kind === 'single_case', kind, text }
}

/** What kind of rule a disease's alert and epidemic thresholds are; null for an unknown id. */
export function evaluateIDSRThresholds(
  catalogue: DiseaseLookup,
  id: string,
): IDSRThresholds | null {
  const record = findDisease(catalogue, id)
  if (!record) return null
  return {
    alert: classifyThresholdText(record.alert_threshold),
    epidemic: classifyThresholdText(record.epidemic_threshold),
  }
}
