import { computed, ref, shallowRef } from 'vue'
import { recordList } from '@/records/guards'
import type { ServerAlertRow } from '@/records/kinds/alert'
import type { JsonAnswer, JsonObject } from '@/records/server/requestJson'
import { readCount } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { dataOf, listErrorText, readAlertRows } from './listAnswer'

/** What the server has answered so far, the newest alerts first. */
interface AlertPages {
  alerts: ServerAlertRow[]
  count: number
  hasMore: boolean
  /** Of the last answer. */
  data: JsonObject
}

interface Source {
  ask(page: number, signal: AbortSignal): Promise<JsonAnswer>
  /** Gets the alerts of every page that counts. */
  keep?(alerts: ServerAlertRow[]): unknown
}

function withPage(held: AlertPages | null, answer: JsonAnswer): AlertPages | null {
  const data = dataOf(answer)
  const rows = recordList([data.items, data.alerts, answer.data].find(Array.isArray))
  if (!rows) return null
  // An alert raised between two pages pushes the last row of the one onto the other.
  const heldIds = new Set(held?.alerts.map(({ id }) => id))
  const alerts = readAlertRows(rows).filter(({ id }) => !id || !heldIds.has(id))
  return {
    alerts: [...(held?.alerts ?? []), ...alerts],
    count: (held?.count ?? 0) + 1,
    hasMore: (readCount(data.page) || 1) < (readCount(data.pages) || 1),
    data,
  }
}

/** The server's alerts a page at a time. */
export function useAlertPages({ ask, keep }: Source) {
  /** Null until the server has given a list. */
  const pages = shallowRef<AlertPages | null>(null)
  const error = ref('')
  const answeredAt = ref(0)
  const { run, loading: isAsking } = useLatest()
  const purpose = ref<'reload' | 'follow' | 'more'>('reload')
  const loading = computed(() => isAsking.value && purpose.value === 'reload')
  const loadingMore = computed(() => isAsking.value && purpose.value === 'more')

  /** The pages after `held` up to the `last` one, or why the server gave none. */
  async function read(held: AlertPages | null, last: number, signal: AbortSignal) {
    let longer = held
    do {
      const answer = await ask((longer?.count ?? 0) + 1, signal)
      longer = withPage(longer, answer)
      if (!longer) return listErrorText(answer)
    } while (longer.hasMore && longer.count < last && !signal.aborted)
    return longer
  }

  function setError(reason: string) {
    error.value = reason
  }

  async function load(held: AlertPages | null, last: number, fail = setError) {
    let fresh: ServerAlertRow[] = []

    function show(answered: AlertPages) {
      error.value = ''
      pages.value = answered
      answeredAt.value = Date.now()
      fresh = answered.alerts.slice(held?.alerts.length)
    }

    await run(
      signal => read(held, last, signal),
      answered => (typeof answered === 'string' ? fail(answered) : show(answered)),
    )
    await keep?.(fresh)
  }

  /** Begins again with the first page. */
  async function reload() {
    purpose.value = 'reload'
    await load(null, 1)
  }

  /** Asks again for all that is loaded, and says so only where there is nothing to show yet. */
  async function follow() {
    if (!isOnline.value || loadingMore.value) return
    purpose.value = pages.value || error.value ? 'follow' : 'reload'
    await load(null, pages.value?.count ?? 1)
  }

  async function loadMore(fail?: (reason: string) => void) {
    if (loading.value || loadingMore.value) return
    purpose.value = 'more'
    await load(pages.value, (pages.value?.count ?? 0) + 1, fail)
  }

  return { pages, error, answeredAt, loading, loadingMore, reload, follow, loadMore }
}
