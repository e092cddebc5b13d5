/*
 * Counts, in steps of 100 alerts, how many met their targets, and turns the sums into two
 * percentages. Every new list of rows starts a new count through `useLatest`, whose signal ends
 * the loop of a count before its next step.
 */
import { promiseTimeout } from '@vueuse/core'
import { type Ref, shallowRef, watch } from 'vue'
import { useLatest } from '@/shell/screen/useLatest'
import { computeAlertKpis, onTargetPercent } from '../escalation/alertKpis'
import type { ListedAlert } from './listedAlert'

/** Few enough not to hold up a keystroke on a slow phone. */
const ALERTS_A_STEP = 100

type Compliance = Record<'notify' | 'respond', number | null>

async function complianceOf(rows: readonly ListedAlert[], signal: AbortSignal) {
  const sums = { notify: { on_target: 0, breach: 0 }, respond: { on_target: 0, breach: 0 } }
  for (let start = 0; start < rows.length && !signal.aborted; start += ALERTS_A_STEP) {
    // The pause gives the browser a turn between two steps; 250 rows make steps of 100, 100 and
    // 50, with two pauses.
    if (start > 0) await promiseTimeout(0)
    const kpis = computeAlertKpis(rows.slice(start, start + ALERTS_A_STEP).map(row => row.alert))
    for (const phase of ['notify', 'respond'] as const) {
      // Counts are added up, not percentages, because the last step may be smaller: 90 of 100 and
      // 1 of 10 make 91 of 110, about 83%, where the mean of 90% and 10% would be 50%.
      sums[phase].on_target += kpis[phase].on_target
      sums[phase].breach += kpis[phase].breach
    }
  }
  return { notify: onTargetPercent(sums.notify), respond: onTargetPercent(sums.respond) }
}

/** The percent of alerts that were acknowledged, and closed, within their targets. */
export function useCompliance(rows: Readonly<Ref<readonly ListedAlert[]>>) {
  const compliance = shallowRef<Compliance>({ notify: null, respond: null })
  const { run } = useLatest()
  const count = () =>
    run(
      signal => complianceOf(rows.value, signal),
      counted => (compliance.value = counted),
    )
  watch(rows, count, { immediate: true })
  return compliance
}
