import { tryOnScopeDispose } from '@vueuse/core'
import { readonly, ref } from 'vue'

/**
 * For reads that may overtake each other: only the newest one shows its result, and none does
 * once the screen has ended. A write must be seen through, and never goes this way.
 */
export function useLatest() {
  let running: AbortController | null = null
  const loading = ref(false)
  let hasEnded = false

  function cancel() {
    running?.abort()
    running = null
    loading.value = false
  }

  /**
   * Aborts the run before; true when this one was still the newest at its end. A `load` that shows
   * something on its way (the device's rows, then the server's) tests `signal.aborted` first. A
   * `silent` run, which nobody has asked for, does not count as `loading`.
   */
  async function run<T>(
    load: (signal: AbortSignal) => Promise<T>,
    apply?: (result: T) => unknown,
    { silent = false } = {},
  ) {
    if (hasEnded) return false
    running?.abort()
    const current = new AbortController()
    running = current
    // Whoever waits for the run before waits for this one now.
    loading.value ||= !silent
    try {
      const result = await load(current.signal)
      if (current.signal.aborted) return false
      apply?.(result)
      return true
    } catch (error) {
      if (current.signal.aborted) return false // Nobody waits for it any more.
      throw error
    } finally {
      if (running === current) {
        running = null
        loading.value = false
      }
    }
  }

  tryOnScopeDispose(() => {
    hasEnded = true
    cancel()
  })
  return { run, cancel, loading: readonly(loading) }
}
