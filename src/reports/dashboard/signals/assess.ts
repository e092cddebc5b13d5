import type { DashboardDatasets, LoadedDatasets, PhoneCounts } from '../figures/datasets'
import {
  criticalCasesRule,
  feverRule,
  haemorrhagicFeverRule,
  meningitisRule,
  openAlertsRule,
  symptomaticRateRule,
} from './healthRules'
import {
  genderGapRule,
  referralQueueRule,
  unsentRecordsRule,
  volumeRule,
  weeklyChangeRule,
} from './operationRules'
import type { SurveillanceSignal } from './signal'

/** In the order in which their signals are listed. */
const RULES = [
  symptomaticRateRule,
  feverRule,
  referralQueueRule,
  openAlertsRule,
  criticalCasesRule,
  volumeRule,
  unsentRecordsRule,
  weeklyChangeRule,
  haemorrhagicFeverRule,
  meningitisRule,
  genderGapRule,
]

/** The figures of one moment with the signals that they raise: what screen and report show. */
export type Assessment = LoadedDatasets & { signals: SurveillanceSignal[] }

/** Null without a summary: no figures are no all-clear. */
export function assess(datasets: DashboardDatasets, phone: PhoneCounts): Assessment | null {
  const { sum, todaySum } = datasets
  if (!sum) return null
  // Today's fevers are those of the "Fever today" tile, whatever the summary counts as one.
  const { fever_count = 0, high_fever_count = 0 } = todaySum ?? {}
  const today = { ...sum.today, fever_count, high_fever_count }
  const signalSummary = { ...sum, today }
  const figures = { ...datasets, sum: signalSummary }
  return { ...figures, signals: RULES.flatMap(rule => rule({ ...figures, phone }) ?? []) }
}
