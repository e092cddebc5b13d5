import { computed, ref, watch } from 'vue'
import { isOnline } from '@/shell/screen/isOnline'
import { type Reloading, useFollowing } from '@/shell/screen/useFollowing'
import { useLatest } from '@/shell/screen/useLatest'
import type { Load } from './reportGet'

const DASHBOARD_POLL_MS = 60_000

interface LiveLoadOptions {
  /** The figures may still come, but nobody waits for them any more. */
  onLate: () => unknown
  /** The figures come from the device too: it loads again when the network goes. */
  alsoOffline?: boolean
}

/**
 * Keeps a screen of figures current, every minute while it is looked at. The newest load wins, so
 * `load` tests its signal after every wait.
 */
export function useLiveLoad(
  load: (load: Load) => Promise<void>,
  { onLate, alsoOffline = false }: LiveLoadOptions,
) {
  const latest = useLatest()
  const hasStarted = ref(false)
  /** True from the first drawing on, so that no empty state flashes before the first load. */
  const loading = computed(() => !hasStarted.value || latest.loading.value)

  async function reload(how?: Reloading) {
    hasStarted.value = true
    await latest.run((signal, goOn) => load({ signal, goOn }), undefined, { ...how, onLate })
  }

  /** For another question, to which no late answer is one. */
  function startOver() {
    latest.cancel()
    return reload()
  }

  useFollowing(reload, { everyMs: DASHBOARD_POLL_MS })
  watch(isOnline, online => !online && alsoOffline && reload())
  return { loading, reload, startOver }
}
