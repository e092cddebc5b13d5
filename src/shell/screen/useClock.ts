import { readonly, ref } from 'vue'
import { usePoll } from './usePoll'
import { useView } from './useView'

/** The device's time in epoch milliseconds, moved on every `periodMs` while the screen is shown. */
export function useClock(periodMs: number) {
  const now = ref(Date.now())
  function tick() {
    now.value = Date.now()
  }
  useView({ enter: tick })
  usePoll(tick, periodMs)
  return readonly(now)
}
