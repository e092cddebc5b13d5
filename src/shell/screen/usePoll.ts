import { useIntervalFn } from '@vueuse/core'
import type { MaybeRefOrGetter } from 'vue'
import { useView } from './useView'

/**
 * Does `work` every `periodMs` while the screen is shown, the first time one period after entering.
 * A turn that finds the last one still running is left out.
 */
export function usePoll(work: () => unknown, periodMs: MaybeRefOrGetter<number>) {
  let isWorking = false

  async function takeTurn() {
    if (isWorking) return
    isWorking = true
    try {
      await work()
    } finally {
      isWorking = false
    }
  }

  const { resume, pause } = useIntervalFn(takeTurn, periodMs, { immediate: false })
  useView({ enter: resume, leave: pause })
}
