import { tryOnScopeDispose } from '@vueuse/core'
import { computed, shallowRef } from 'vue'

/**
 * For reads that may overtake each other: only the newest one shows its result, and none does
 * once the screen has ended. A write must be seen through, and never goes this way.
 */
export function useLatest() {
  const running = shallowRef<AbortController | null>(null)
  let hasEnded = false

  function cancel() {
    running.value?.abort()
    running.value = null
  }

  /**
   * Aborts the run before; true when this one was still the newest at its end. A `load` that shows
   * something on its way (the device's rows, then the server's) tests `signal.aborted` first.
   */
  async function run<T>(load: (signal: AbortSignal) => Promise<T>, apply?: (result: T) => unknown) {
    if (hasEnded) return false
    running.value?.abort()
    const current = new AbortController()
    running.value = current
    try {
      const result = await load(current.signal)
      if (current.signal.aborted) return false
      apply?.(result)
      return true
    } catch (error) {
      if (current.signal.aborted) return false // Nobody waits for it any more.
      throw error
    } finally {
      if (running.value === current) running.value = null
    }
  }

  tryOnScopeDispose(() => {
    hasEnded = true
    cancel()
  })
  return { run, cancel, loading: computed(() => running.value !== null) }
}
