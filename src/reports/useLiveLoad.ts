import { computed, ref, watch } from 'vue'
import { isOnline } from '@/shell/screen/isOnline'
import { useLatest } from '@/shell/screen/useLatest'
import { usePoll } from '@/shell/screen/usePoll'
import { useView } from '@/shell/screen/useView'

const DASHBOARD_POLL_MS = 60_000
const REENTRY_MS = 2000

interface LiveLoadOptions {
  /** The figures come from the device too: it loads without a network, and when that goes. */
  alsoOffline?: boolean
}

/**
 * Keeps a screen of figures current: loads on entering it, every minute while it is looked at, and
 * when the network returns. The newest load wins, so `load` tests its signal after every wait.
 */
export function useLiveLoad(
  load: (signal: AbortSignal) => Promise<void>,
  { alsoOffline = false }: LiveLoadOptions = {},
) {
  const latest = useLatest()
  const startedAt = ref<number | null>(null)
  /** True from the first drawing on, so that no empty state flashes before the first load. */
  const loading = computed(() => startedAt.value === null || latest.loading.value)
  const mayLoad = () => alsoOffline || isOnline.value

  async function reload() {
    startedAt.value = Date.now()
    await latest.run(load)
  }

  useView({ enter: () => Date.now() - (startedAt.value ?? 0) > REENTRY_MS && reload() })
  usePoll(() => !document.hidden && !loading.value && mayLoad() && reload(), DASHBOARD_POLL_MS)
  watch(isOnline, () => mayLoad() && reload())
  return { loading, reload }
}
