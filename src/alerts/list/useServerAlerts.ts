import { computed, type Ref, ref, watch } from 'vue'
import type { SessionUser } from '@/records/access/session'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { askPatiently } from '@/records/server/askPatiently'
import { readCount } from '@/records/values'
import { isOnline } from '@/shell/screen/isOnline'
import { useAlertPages } from '../useAlertPages'
import { listAlert } from './listedAlert'

const PAGE_SIZE = 50

/** The server's alerts `since` a date, a page at a time; `keep` is given every page that counts. */
export function useServerAlerts(
  user: SessionUser,
  since: Readonly<Ref<string>>,
  keep: (alerts: ServerAlertRow[]) => Promise<void>,
) {
  const { pages, ...list } = useAlertPages({
    ask(page, signal) {
      const query = { per_page: PAGE_SIZE, page, date_from: since.value, user_id: user.id }
      return askPatiently('/alerts', { query, signal })
    },
    keep,
  })
  /** Null until the server has answered for the chosen period. */
  const rows = computed(() => pages.value?.alerts.map(listAlert) ?? null)
  /** Only the server's last page says that there is nothing more. */
  const hasMore = computed(() => pages.value?.hasMore ?? true)
  /** The user's alerts of all time. */
  const scope = computed(() => ({
    total: readCount(pages.value?.data.scope_total),
    newestCreatedAt: pages.value?.data.newest_created_at,
  }))

  /** An answer proves a network, whatever the platform says. */
  const online = ref(isOnline.value)
  watch(isOnline, isOn => (online.value = isOn))
  watch(list.answeredAt, () => (online.value = true))

  /** For another period. */
  function startOver() {
    pages.value = null
    return list.reload()
  }

  return { ...list, rows, hasMore, scope, online, startOver }
}
