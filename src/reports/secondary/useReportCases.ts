import { computed, ref, shallowRef, watch } from 'vue'
import type { AuthSession } from '@/records/access/session'
import { keptRows } from '@/records/database/keptRows'
import { STORES } from '@/records/database/stores'
import { errorText } from '@/records/logger/errorText'
import { DAY_MS } from '@/records/time/calendar'
import { localDateKey } from '@/records/time/timeText'
import { isOnline } from '@/shell/screen/isOnline'
import { type Reloading, useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import { type Load, type LoadFailure, noAnswer } from '../reportGet'
import { type ReportPeriod, reportPeriodStartMs } from '../reportPeriod'
import { fetchAllPages, storeUnseenRows } from '../serverRows'
import { rowsOfUser } from '../usersArea'
import {
  mergeCachedAndServer,
  type ReportCase,
  stillNewest,
  toListedCase,
  toReportCase,
} from './figures/reportCase'
import { type SuspectedDisease, toSuspectedDisease } from './figures/secondaryFigures'

const PAGE_SIZE = 100
const MAX_PAGES = 50

const readCases = keptRows(STORES.SECONDARY_SCREENINGS, toReportCase)
const readDiseases = keptRows(STORES.SECONDARY_SUSPECTED_DISEASES, toSuspectedDisease)

function fetchReportCases(user: AuthSession, startMs: number, load: Load) {
  // A day earlier, since the server's days are not the phone's.
  const date_from = startMs ? localDateKey(startMs - DAY_MS) : null
  return fetchAllPages(
    {
      path: '/screening-records',
      kind: 'case',
      maxPages: MAX_PAGES,
      queryOf: page => ({ user_id: user.id, page, per_page: PAGE_SIZE, date_from }),
      isLast: ({ page, pages }) => page >= pages,
    },
    load,
  )
}

/** The cases on the phone at once, then with the server's of the period; again at each entry. */
export function useReportCases(user: AuthSession, period: () => ReportPeriod) {
  const cases = shallowRef<readonly ReportCase[]>([])
  /** As the last good load had them: the phone's own copies may be older. */
  let lastListed: readonly ReportCase[] = []
  const suspectedDiseases = shallowRef<readonly SuspectedDisease[]>([])
  const loadedOnce = ref(false)
  const lastServerLoad = ref<number | null>(null)
  const serverError = shallowRef<LoadFailure | 'offline' | null>(null)
  /** Set when the server holds more cases of the period than are read. */
  const partial = shallowRef<{ shown: number; total: number } | null>(null)
  /** Whether the last load has ended with the server's cases. */
  const hasFullAnswer = ref(false)
  /** Moved on by each load: a page that stays open must not call yesterday today. */
  const now = ref(Date.now())

  async function load({ signal, goOn }: Load) {
    now.value = Date.now()
    hasFullAnswer.value = false
    // A store that cannot be read must not keep the server's cases off the screen.
    const [stored, diseases] = await Promise.all([
      readCases().catch(() => []),
      readDiseases().catch(() => []),
    ])
    if (signal.aborted) return
    const device = rowsOfUser(stored, user)
    cases.value = mergeCachedAndServer(device, stillNewest(lastListed, device))
    suspectedDiseases.value = diseases
    if (cases.value.length > 0) loadedOnce.value = true
    if (!isOnline.value || !globalThis.SERVER_URL || !user.id) {
      serverError.value = isOnline.value ? null : 'offline'
      return
    }

    const startMs = reportPeriodStartMs(period(), now.value)
    const listed = await fetchReportCases(user, startMs, { signal, goOn })
    if (signal.aborted) return
    serverError.value = listed.failure
    if (listed.failure) return
    lastListed = listed.items.map(toListedCase)
    cases.value = mergeCachedAndServer(device, lastListed)
    const [shown, total] = [lastListed.length, listed.total]
    partial.value = total > shown ? { shown, total } : null
    lastServerLoad.value = Date.now()
    hasFullAnswer.value = true
    void storeUnseenRows(STORES.SECONDARY_SCREENINGS, listed.items, stored, '[SSR]')
  }

  const latest = useLatest()
  const loading = computed(() => latest.loading.value || !loadedOnce.value)
  const loadSecondaryReport = (how?: Reloading) =>
    latest.run(
      (signal, goOn) =>
        load({ signal, goOn }).catch(error => console.warn('[SSR] load error', errorText(error))),
      () => (loadedOnce.value = true),
      { ...how, onLate },
    )

  function onLate() {
    serverError.value = noAnswer()
    loadedOnce.value = true
  }

  useFollowing(loadSecondaryReport)
  watch(period, () => {
    // What still comes for another period is none of this one's.
    latest.cancel()
    void loadSecondaryReport()
  })
  return {
    cases,
    suspectedDiseases,
    now,
    loading,
    loadedOnce,
    lastServerLoad,
    serverError,
    partial,
    hasFullAnswer,
    loadSecondaryReport,
  }
}
