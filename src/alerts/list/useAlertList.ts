/*
 * Joins the alerts stored on the phone and the pages pulled from the server into one sorted list,
 * which `filtering` then narrows. The period gives `since`, which goes into the server's query
 * and, as `sinceMs`, cuts the stored rows. Each page pulled is also merged into the stored rows,
 * so the same alert can come from both sides and is matched by its `client_uuid`.
 */
import { computed, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { serverDayStartMs, serverToday } from '@/records/time/calendar'
import { getServerSkewMs } from '@/records/time/clock'
import { trimmedText } from '@/records/values'
import { useClock } from '@/shell/screen/useClock'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useUser } from '@/shell/screen/useUser'
import { compareAlertsForList } from './listedAlert'
import { DEFAULT_PERIOD, firstDay, type Period } from './periods'
import { useAlertFilters } from './useAlertFilters'
import { useServerAlerts } from './useServerAlerts'
import { useStoredAlerts } from './useStoredAlerts'

const CLOCK_MS = 60_000

export type AlertList = ReturnType<typeof useAlertList>

/** The alerts of the user's area: the phone's copy at once, the server's list once it has answered. */
export function useAlertList() {
  const user = useUser()
  const route = useRoute()
  const now = useClock(CLOCK_MS)
  const today = computed(() => serverToday(now.value + getServerSkewMs()))
  const period = shallowRef<Period>(DEFAULT_PERIOD)
  const since = computed(() => firstDay(period.value, today.value))
  const sinceMs = computed(() => (since.value ? serverDayStartMs(since.value) : 0))
  const stored = useStoredAlerts(user)
  const server = useServerAlerts(user, since, stored.mergeServerAlerts)

  const scopeList = computed(() => {
    const local = stored.rows.value
    const pulled = server.rows.value
    const pulledUuids = new Set(pulled?.map(row => row.client_uuid))
    // An unsent alert shows whatever the period, but only until the server's rows bear its uuid;
    // otherwise it would stand in the list twice.
    const unsent = local.filter(row => row.isUnsent && !pulledUuids.has(row.client_uuid))
    // An empty answer is not null, so it too replaces the stored rows that were sent. For all time
    // `sinceMs` is 0, which lets through even a row whose date cannot be read.
    const sent = pulled ?? local.filter(row => !row.isUnsent && row.createdMs >= sinceMs.value)
    return [...unsent, ...sent].sort(compareAlertsForList)
  })
  const openCount = computed(() => scopeList.value.filter(row => row.isOpen).length)
  const filtering = useAlertFilters(scopeList, now)

  async function reloadAlerts() {
    await Promise.all([stored.loadLocalAlerts(), server.reload()])
  }

  function selectPeriod(chosen: Period) {
    if (chosen === period.value) return
    // This comes before the server is asked, since its query takes the date from `since`.
    period.value = chosen
    void server.startOver()
  }

  let opening = ''

  /** Whoever comes back to what a link has opened finds it as they left it. */
  function followLink() {
    // Leaving for another screen can change the query too, and that must not end the search.
    if (route.name !== 'ActiveAlerts') return
    const text = trimmedText(route.query.q)
    const before = opening
    // The position in the history tells two openings with the same words apart: `3 ebola` and then
    // `5 ebola` search anew, while a return to `3 ebola` straight after it leaves the filters
    // alone.
    opening = text && `${window.history.state?.position} ${text}`
    if (opening !== before) filtering.searchByLink(text)
  }

  useFollowing(server.follow, {
    enter() {
      followLink()
      return Promise.all([stored.loadLocalAlerts(), server.follow()])
    },
  })
  watch(() => route.query.q, followLink)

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
