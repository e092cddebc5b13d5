/*
 * Holds the state of the dashboard and fills it for the chosen period. A load shows the phone's
 * copy first, then, when online, lays the server's answers over it and saves the result if nothing
 * failed. Loads can overtake each other, so after each wait for figures an aborted one stops
 * before it touches the shared state. The sections read all this through one provided object.
 */
import { reactive, ref, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { defineScreenState } from '@/shell/screen/screenState'
import { useUser } from '@/shell/screen/useUser'
import type { PeriodRange } from '../periodRange'
import { type DrillDownKind, openRegisterDrillDown } from '../registerDrillDown'
import { type Load, type LoadFailure, noAnswer } from '../reportGet'
import { useLiveLoad } from '../useLiveLoad'
import { askForDatasets } from './figures/askForDatasets'
import { type PhoneCounts, readDatasets } from './figures/datasets'
import { copyKey, countUnsent, readCopy, writeCopy } from './figures/onThisPhone'
import { usePeriodFilter } from './figures/usePeriodFilter'

/**
 * Its keys are also the type of a section's name, so a new section starts here.
 */
const OPEN_AT_FIRST = {
  analysis: true,
  trend: true,
  pipeline: true,
  secondary: false,
  alerts: false,
  epi: false,
  weekly: false,
  officers: false,
  devices: false,
}

/** What the figures on the screen cover, whatever is being chosen in the period's panel. */
export interface LoadedPeriod {
  range: PeriodRange
  englishLabel: string
}

export type SectionKey = keyof typeof OPEN_AT_FIRST

/** The figures of the chosen period: first the phone's copy of them, then the server's. */
function useScreeningDashboard() {
  const user = useUser()
  const router = useRouter()
  // Replaced as a whole on every load. A change made inside it would not redraw the screen.
  const datasets = shallowRef(readDatasets(null))
  const loadedPeriod = shallowRef<LoadedPeriod | null>(null)
  const trendCapped = ref(false)
  const phone = shallowRef<PhoneCounts>({ unsent: 0, failed: 0 })
  const lastSyncAt = ref<string | null>(null)
  const error = shallowRef<LoadFailure | null>(null)

  const {
    loading,
    reload: loadAll,
    startOver,
  } = useLiveLoad(load, { onLate: () => (error.value = noAnswer()) })
  // The filter needs `startOver` and `load` needs the filter, so `load` may run only after this
  // line.
  const period = reactive(usePeriodFilter(startOver))

  async function load({ signal, goOn }: Load): Promise<void> {
    period.followClock()
    // Held fast: a tap in the panel changes the range without starting a load.
    const { range, englishLabel, todayKey } = period
    // Made from the range held above, so that the copy is read and written under the same period
    // even if the choice changes meanwhile.
    const key = copyKey(user, range)
    // Not awaited: the counts arrive when they are ready and do not hold up the figures.
    void countUnsent().then(counts => (phone.value = counts))

    const copy = await readCopy(key)
    if (signal.aborted) return
    // Without a copy the figures are emptied, or those of the previous period would stand under
    // the new label.
    datasets.value = copy?.datasets ?? readDatasets(null)
    loadedPeriod.value = { range, englishLabel }
    trendCapped.value = copy?.trendCapped ?? false
    lastSyncAt.value = copy?.savedAt ?? null
    if (!isOnline.value) {
      const message = t('Offline, and no saved copy for this period on this phone')
      error.value = copy ? null : { status: 0, message }
      return
    }

    const fresh = await askForDatasets(user, range, todayKey, { signal, goOn })
    if (signal.aborted) return
    // Datasets missing from the answers keep what the copy gave.
    datasets.value = readDatasets({ ...datasets.value, ...fresh.answered })
    trendCapped.value = fresh.trendCapped
    error.value = fresh.failure
    // An incomplete answer is shown but not saved, so the last full copy and its time stay.
    if (fresh.failure) return

    const savedAt = await writeCopy(key, {
      datasets: datasets.value,
      trendCapped: fresh.trendCapped,
    })
    if (savedAt && !signal.aborted) lastSyncAt.value = savedAt
  }

  return reactive({
    period,
    datasets,
    loadedPeriod,
    trendCapped,
    phone,
    lastSyncAt,
    error,
    loading,
    loadAll,
    /** Kept here, since a section is gone while another period loads. */
    openSections: { ...OPEN_AT_FIRST },
    // The default is worked out at each tap and is the range chosen then, which may differ from
    // the loaded one.
    drillDown: (kind: DrillDownKind, range: PeriodRange = period.range) =>
      openRegisterDrillDown(router, kind, range, { from: 'dashboard' }),
  })
}

/** Made once by the screen, for all that it draws. */
export const [provideDashboard, useDashboard] = defineScreenState(useScreeningDashboard)
