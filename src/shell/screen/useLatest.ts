import { tryOnScopeDispose } from '@vueuse/core'
import { readonly, ref } from 'vue'

interface RunOptions {
  /** Nobody has asked for it: no sign of loading shows. */
  silent?: boolean
  /** Shows the screen as without an answer, once somebody has waited too long for one. */
  onLate?: () => unknown
}

interface Read {
  abort: () => void
  /** Ends the wait for it. Its answer is as welcome later. */
  goOn: () => void
}

/**
 * For reads that may overtake each other: only the newest one shows its result, and none does
 * once the screen has ended. A write must be seen through, and never goes this way.
 */
export function useLatest() {
  let running: Read | null = null
  /** Those that nobody waits for any more, the oldest first. */
  const late = new Set<Read>()
  const loading = ref(false)
  let hasEnded = false

  function stopWaiting() {
    running = null
    loading.value = false
  }

  function cancel() {
    running?.abort()
    for (const read of late) read.abort()
    late.clear()
    stopWaiting()
  }

  /** Older answers are of no use any more, and who waits for a newer one has this one for now. */
  function noteAnswer(answered: Read) {
    for (const read of late) {
      if (read === answered) break
      read.abort()
      late.delete(read)
    }
    if (running !== answered) running?.goOn()
  }

  /**
   * Aborts the run before; true when this one was still the newest at its end. A `load` that shows
   * something on its way (the device's rows, then the server's) tests `signal.aborted` first. One that
   * takes too long to be waited for calls `goOn`: the run is over, and its result shows when it comes,
   * unless a newer one has.
   */
  async function run<T>(
    load: (signal: AbortSignal, goOn: () => void) => Promise<T>,
    apply?: (result: T) => unknown,
    { silent = false, onLate }: RunOptions = {},
  ) {
    // What is late already will tell as much.
    if (hasEnded || (silent && late.size > 0)) return false
    running?.abort()
    const controller = new AbortController()
    const { signal } = controller
    // Whoever waits for the run before waits for this one now.
    loading.value ||= !silent

    return new Promise<boolean>((resolve, reject) => {
      const current: Read = {
        abort: () => controller.abort(),
        goOn() {
          late.add(current)
          stopWaiting()
          resolve(false)
        },
      }
      running = current

      function giveUp() {
        if (running !== current || !loading.value) return
        current.goOn()
        onLate?.()
      }

      async function read() {
        try {
          const result = await load(signal, giveUp)
          if (signal.aborted) return false
          noteAnswer(current)
          apply?.(result)
          return true
        } catch (error) {
          if (signal.aborted) return false // Nobody waits for it any more.
          throw error
        } finally {
          late.delete(current)
          if (running === current) stopWaiting()
        }
      }
      read().then(resolve, reject)
    })
  }

  tryOnScopeDispose(() => {
    hasEnded = true
    cancel()
  })
  return { run, cancel, loading: readonly(loading) }
}
