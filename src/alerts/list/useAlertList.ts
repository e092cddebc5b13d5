import { whenever } from '@vueuse/core'
import { computed, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { localDateKey } from '@/records/time/timeText'
import { trimmedText } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import { useClock } from '@/shell/screen/useClock'
import { usePoll } from '@/shell/screen/usePoll'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { compareAlertsForList } from './listedAlert'
import { DEFAULT_PERIOD, isInPeriod, type Period, periodWindow } from './periods'
import { useAlertFilters } from './useAlertFilters'
import { useServerAlerts } from './useServerAlerts'
import { useStoredAlerts } from './useStoredAlerts'

const POLL_MS = 30_000
const CLOCK_MS = 60_000

export type AlertList = ReturnType<typeof useAlertList>

/** The alerts of the user's area: the phone's copy at once, the server's list once it has answered. */
export function useAlertList() {
  const user = useUser()
  const route = useRoute()
  const now = useClock(CLOCK_MS)
  const today = computed(() => localDateKey(now.value))
  const period = shallowRef<Period>(DEFAULT_PERIOD)
  const stored = useStoredAlerts(user)
  const server = useServerAlerts(user, period, stored.mergeServerAlerts)

  const scopeList = computed(() => {
    const window = periodWindow(period.value, today.value)
    const local = stored.rows.value.filter(row => isInPeriod(row.day, window))
    const pulled = server.current.value?.rows
    const pulledUuids = new Set(pulled?.map(row => row.client_uuid))
    const unsent = local.filter(row => row.isUnsent && !pulledUuids.has(row.client_uuid))
    return unsent.concat(pulled ?? local.filter(row => !row.isUnsent)).sort(compareAlertsForList)
  })
  const openCount = computed(() => scopeList.value.filter(row => row.isOpen).length)
  const filtering = useAlertFilters(scopeList, now)

  async function reloadAlerts() {
    await Promise.all([stored.loadLocalAlerts(), server.pullAlertPage(true)])
  }

  function selectPeriod(chosen: Period) {
    if (chosen === period.value) return
    period.value = chosen
    void server.pullAlertPage(true)
  }

  function applyRouteSearch() {
    const text = route.path === '/alerts' && trimmedText(route.query.q)
    if (text) filtering.searchOnly(text)
  }

  /** Rests while later pages are loaded, which the first page alone would replace. */
  function poll() {
    const page = server.current.value?.page ?? 1
    return server.online.value && !server.loading.value && page === 1 && server.pullAlertPage(true)
  }

  const { isShown } = useView({
    enter() {
      applyRouteSearch()
      return reloadAlerts()
    },
  })
  watch(() => route.query.q, applyRouteSearch)
  whenever(isOnline, () => isShown.value && reloadAlerts())
  usePoll(poll, POLL_MS)

  return {
    user,
    period,
    server,
    reading: stored.reading,
    scopeList,
    openCount,
    filtering,
    reloadAlerts,
    selectPeriod,
  }
}
