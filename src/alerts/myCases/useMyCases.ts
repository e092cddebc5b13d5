import { until, whenever } from '@vueuse/core'
import { computed, onMounted, ref, shallowRef, watch } from 'vue'
import { waitingAlertOperations } from '@/records/alertOutbox'
import { recordList } from '@/records/guards'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { type JsonAnswer, requestJson } from '@/records/server/requestJson'
import { readCount } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { useUser } from '@/shell/screen/useUser'
import { useView } from '@/shell/screen/useView'
import { castrelToast } from '@/shell/widgets/toasts'
import { listCachedAlerts } from '../lifecycle/caseFile/caseFileCache'
import { dataOf, LIST_TIMEOUT_MS, listErrorText, readAlertRows } from '../listAnswer'
import { sortIntoTabs } from './caseTabs'

const PAGE_SIZE = 100

/** The user's alerts in their tabs: the server's, a page at a time, else those of the case files on the phone. */
export function useMyCases() {
  const user = useUser()
  /** Null until the server has given a list. */
  const served = shallowRef<ServerAlertRow[] | null>(null)
  /** Pages begin with the newest alerts. 0 after the last one. */
  const nextPage = ref(0)
  const cached = shallowRef<ServerAlertRow[]>([])
  const error = ref('')
  const { run, loading } = useLatest()
  const { isShown } = useView()

  const tabs = computed(() =>
    sortIntoTabs(served.value?.length ? served.value : cached.value, user),
  )
  /** An empty tab would say that there is nothing, which nobody knows. */
  const isUnchecked = computed(() => error.value !== '' || served.value === null)

  function askServer(signal: AbortSignal, page?: number) {
    return requestJson('/alerts', {
      query: { user_id: user.id, per_page: PAGE_SIZE, page },
      headers: { 'X-User-Id': String(user.id) },
      timeoutMs: LIST_TIMEOUT_MS,
      signal,
    })
  }

  /** Gives the reason when the answer brings no list. */
  function takePage(answer: JsonAnswer, held: ServerAlertRow[]) {
    const { items, alerts, page, pages } = dataOf(answer)
    const rows = recordList([items, alerts, answer.data].find(Array.isArray))
    if (!rows) return listErrorText(answer)
    const heldIds = new Set(held.map(({ id }) => id))
    served.value = [...held, ...readAlertRows(rows).filter(({ id }) => !heldIds.has(id))]
    const current = readCount(page) || 1
    nextPage.value = current < (readCount(pages) || 1) ? current + 1 : 0
    return ''
  }

  async function reload() {
    cached.value = listCachedAlerts().flatMap(({ alert }) => alert ?? [])
    if (!isOnline.value) return
    await run(askServer, answer => {
      error.value = takePage(answer, [])
    })
  }

  async function loadOlder() {
    await run(
      signal => askServer(signal, nextPage.value),
      answer => {
        const failure = takePage(answer, served.value ?? [])
        if (failure) void castrelToast(failure, 'danger')
      },
    )
  }

  onMounted(reload)
  whenever(isOnline, () => until(isShown).toBe(true).then(reload))
  // What was queued leaves the phone only after the list has been read again.
  watch(waitingAlertOperations, (count, before) => {
    if (count < before && isShown.value) void reload()
  })

  const hasOlder = computed(() => nextPage.value > 0)
  return { tabs, loading, error, isUnchecked, hasOlder, reload, loadOlder }
}
