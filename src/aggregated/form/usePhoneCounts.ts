/*
 * Counts the primary screenings on this phone for the user's `poe_code` and the report's period,
 * and writes the totals into the form. `fillFromPhone` checks the period, has the form take its
 * dates, then counts and hands the result to `take`. What came of it, good or bad, is left in
 * `outcome` for the screen.
 */
import { ref, watch } from 'vue'
import { capturedWithin } from '@/records/database/capturedWithin'
import { errorText } from '@/records/logger/errorText'
import { addDays } from '@/records/time/calendar'
import { tf, tn } from '@/shell/language/translate'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import type { Period } from '../model/periods'
import { countsFromPrimaryScreenings } from '../model/screeningCounts'
import { useFormReport } from './useFormReport'

async function countAt(poeCode: string, period: Period) {
  // Times are stored in UTC: a day to spare at each end holds the phone's days in any zone.
  const range = IDBKeyRange.bound(addDays(period.start, -1), addDays(period.end, 2))
  // For 3 to 9 March the range runs from 2 March up to the bare date 11 March, which as text sorts
  // before any time on that day. Being wider than the period, it needs the period again for the
  // count.
  const screenings = (await capturedWithin(range)).filter(({ poe_code }) => poe_code === poeCode)
  return countsFromPrimaryScreenings(screenings, period)
}

/** Fills the report's totals from the screenings that lie on this phone. */
export function usePhoneCounts() {
  const { poe_code } = useUser()
  const { values, dates, setCounts, checkPeriod, takeDates } = useFormReport()
  const { run, loading: isCounting } = useLatest()
  const outcome = ref<{ text: string; hasFailed?: true } | null>(null)

  // The message speaks of the dates it was counted for, so other dates clear it.
  watch(dates, () => (outcome.value = null))

  function take(counts: Awaited<ReturnType<typeof countAt>>) {
    // Counts without a field in this report are dropped.
    setCounts(Object.entries(counts).filter(([key]) => values.value.has(key)))
    const text = tn(
      counts.total_screened,
      'Filled in from {n} screening saved on this phone. They may include some made on other phones, and may not be all — check the numbers.',
      'Filled in from {n} screenings saved on this phone. They may include some made on other phones, and may not be all — check the numbers.',
    )
    outcome.value = { text }
  }

  async function fillFromPhone() {
    const period = poe_code ? checkPeriod() : null
    if (!poe_code || !period) return
    outcome.value = null
    try {
      await takeDates()
      await run(() => countAt(poe_code, period), take)
    } catch (error) {
      const text = tf("Couldn't fill in: {message}", { message: errorText(error) })
      outcome.value = { text, hasFailed: true }
    }
  }

  return { isCounting, outcome, fillFromPhone }
}
