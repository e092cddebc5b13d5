import { until, whenever } from '@vueuse/core'
import { computed, onMounted, ref, shallowRef } from 'vue'
import { recordList } from '@/records/guards'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { type JsonAnswer, requestJson } from '@/records/server/requestJson'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { listCachedAlerts } from '../lifecycle/caseFile/caseFileCache'
import { dataOf, LIST_TIMEOUT_MS, listErrorText, readAlertRows } from '../listAnswer'
import { sortIntoTabs } from './caseTabs'

const MOST_ALERTS = 100

/** The user's alerts in their tabs: the server's newest, else those of the case files on the phone. */
export function useMyCases() {
  const user = useUser()
  /** Null until the server has given a list. */
  const served = shallowRef<ServerAlertRow[] | null>(null)
  const cached = shallowRef<ServerAlertRow[]>([])
  const error = ref('')
  const { run, loading } = useLatest()
  const { isShown } = useView()

  const tabs = computed(() =>
    sortIntoTabs(served.value?.length ? served.value : cached.value, user),
  )
  /** An empty tab would say that there is nothing, which nobody knows. */
  const isUnchecked = computed(() => error.value !== '' || served.value === null)

  function askServer(signal: AbortSignal) {
    return requestJson('/alerts', {
      query: { user_id: user.id, per_page: MOST_ALERTS },
      headers: { 'X-User-Id': String(user.id) },
      timeoutMs: LIST_TIMEOUT_MS,
      signal,
    })
  }

  function takeAnswer(answer: JsonAnswer) {
    const { items, alerts } = dataOf(answer)
    const rows = recordList([items, alerts, answer.data].find(Array.isArray))
    error.value = rows ? '' : listErrorText(answer)
    if (rows) served.value = readAlertRows(rows)
  }

  async function reload() {
    cached.value = listCachedAlerts().flatMap(({ alert }) => alert ?? [])
    if (isOnline.value) await run(askServer, takeAnswer)
  }

  onMounted(reload)
  whenever(isOnline, () => until(isShown).toBe(true).then(reload))

  return { tabs, loading, error, isUnchecked, reload }
}
