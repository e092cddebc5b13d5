import { computed, type Ref, ref, shallowRef, watch } from 'vue'
import type { SessionUser } from '@/records/access/session'
import { recordList } from '@/records/guards'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { requestJson } from '@/records/server/requestJson'
import { localDateKey } from '@/records/time/timeText'
import { readCount } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { dataOf, LIST_TIMEOUT_MS, listErrorText, readAlertRows } from '../listAnswer'
import { type ListedAlert, listAlert } from './listedAlert'
import { type Period, periodWindow } from './periods'

const PAGE_SIZE = 50

/** The pages of one period that the server has answered so far. */
interface ServerList {
  period: Period
  rows: ListedAlert[]
  page: number
  more: boolean
  /** The user's alerts of all time. */
  scopeTotal: number | null
  newestCreatedAt: unknown
  answeredAt: number
}

/** The server's alerts of a period, a page at a time; `keep` is given every page that counts. */
export function useServerAlerts(
  user: SessionUser,
  period: Readonly<Ref<Period>>,
  keep: (alerts: ServerAlertRow[]) => Promise<void>,
) {
  const last = shallowRef<ServerList | null>(null)
  /** Null until the server has answered for the chosen period. */
  const current = computed(() => (last.value?.period === period.value ? last.value : null))
  const error = ref('')
  /** An answer proves a network, whatever the platform says. */
  const online = ref(isOnline.value)
  const loadingMore = ref(false)
  const { run, loading } = useLatest()

  watch(isOnline, isOn => (online.value = isOn))

  async function pullAlertPage(reset: boolean) {
    const asked = period.value
    const before = reset ? null : current.value
    const page = (before?.page ?? 0) + 1
    const { from, to } = periodWindow(asked, localDateKey(Date.now())) ?? {}
    const query = { per_page: PAGE_SIZE, page, date_from: from, date_to: to, user_id: user.id }

    await run(async signal => {
      const answer = await requestJson('/alerts', { query, signal, timeoutMs: LIST_TIMEOUT_MS })
      if (signal.aborted) return
      const data = dataOf(answer)
      const items = recordList(data.items)
      if (!items) {
        error.value = listErrorText(answer)
        return
      }
      const alerts = readAlertRows(items)
      error.value = ''
      online.value = true
      last.value = {
        period: asked,
        rows: appended(before?.rows ?? [], alerts),
        page,
        more: (readCount(data.page) || 1) < (readCount(data.pages) || 1),
        scopeTotal: typeof data.scope_total === 'number' ? data.scope_total : null,
        newestCreatedAt: data.newest_created_at,
        answeredAt: Date.now(),
      }
      await keep(alerts)
    })
  }

  async function loadMoreAlerts() {
    if (loadingMore.value || !current.value?.more) return
    loadingMore.value = true
    await pullAlertPage(false).finally(() => (loadingMore.value = false))
  }

  const answeredAt = computed(() => last.value?.answeredAt)
  return { current, answeredAt, error, online, loading, loadingMore, pullAlertPage, loadMoreAlerts }
}

/** An alert raised between two pages pushes the last row of the one onto the other. */
function appended(held: ListedAlert[], alerts: ServerAlertRow[]) {
  const heldIds = new Set(held.map(row => row.id))
  return [...held, ...alerts.filter(({ id }) => !id || !heldIds.has(id)).map(listAlert)]
}
