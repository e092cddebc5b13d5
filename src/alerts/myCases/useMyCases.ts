import { computed, shallowRef, watch } from 'vue'
import { waitingAlertOperations } from '@/records/alertOutbox'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { askPatiently } from '@/records/server/askPatiently'
import { t } from '@/shell/language/translate'
import { isOnline } from '@/shell/screen/isOnline'
import { useClock } from '@/shell/screen/useClock'
import { useFollowing } from '@/shell/screen/useFollowing'
import { useUser } from '@/shell/screen/useUser'
import { castrelToast } from '@/shell/widgets/toasts'
import { listCachedAlerts } from '../lifecycle/caseFile/caseFileCache'
import { useAlertPages } from '../useAlertPages'
import { sortIntoTabs } from './caseTabs'

const PAGE_SIZE = 100
const CLOCK_MS = 60_000

/** The user's alerts in their tabs: the server's, a page at a time, else those of the case files on the phone. */
export function useMyCases() {
  const user = useUser()
  const cached = shallowRef<ServerAlertRow[]>([])
  const served = useAlertPages({
    ask: (page, signal) =>
      askPatiently('/alerts', {
        query: { user_id: user.id, per_page: PAGE_SIZE, page },
        headers: { 'X-User-Id': String(user.id) },
        signal,
      }),
  })
  const { pages, loading, loadingMore } = served
  const now = useClock(CLOCK_MS)

  const tabs = computed(() => {
    const alerts = pages.value?.alerts
    return sortIntoTabs(alerts?.length ? alerts : cached.value, user, now.value)
  })
  const hasAnswered = computed(() => pages.value !== null)
  /** Why the server does not tell of the present. */
  const error = computed(() => {
    if (served.error.value || isOnline.value || !hasAnswered.value) return served.error.value
    return t('No connection to the server')
  })
  /** An empty tab would say that there is nothing, which nobody knows. */
  const isUnchecked = computed(() => error.value !== '' || !hasAnswered.value)
  const hasOlder = computed(() => pages.value?.hasMore ?? false)

  function readCached() {
    cached.value = listCachedAlerts().flatMap(({ alert }) => alert ?? [])
  }

  async function reload() {
    readCached()
    if (isOnline.value) await served.reload()
  }

  async function follow() {
    readCached()
    await served.follow()
  }

  const loadOlder = () => served.loadMore(reason => void castrelToast(reason, 'danger'))

  const { isShown } = useFollowing(follow)
  // What was queued leaves the phone only after the list has been read again.
  watch(waitingAlertOperations, (count, before) => {
    if (count < before && isShown.value) void follow()
  })

  return {
    now,
    tabs,
    loading,
    loadingMore,
    hasAnswered,
    error,
    isUnchecked,
    hasOlder,
    reload,
    follow,
    loadOlder,
  }
}
