import { useDocumentVisibility, whenever } from '@vueuse/core'
import { readonly, ref } from 'vue'
import { usePoll } from './usePoll'
import { useView } from './useView'

/**
 * The device's time in epoch milliseconds, moved on every `periodMs` while the screen is shown, and
 * when the phone wakes.
 */
export function useClock(periodMs: number) {
  const now = ref(Date.now())
  const visibility = useDocumentVisibility()
  function tick() {
    now.value = Date.now()
  }
  useView({ enter: tick })
  usePoll(tick, periodMs)
  whenever(() => visibility.value === 'visible', tick)
  return readonly(now)
}
