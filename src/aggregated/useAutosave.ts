import { useDocumentVisibility, useTimeoutFn, whenever } from '@vueuse/core'
import { useView } from '@/shell/screen/useView'

/** Does what must not be lost, when the screen is left or the phone is put away. */
export function useLastChance(work: () => unknown) {
  const visibility = useDocumentVisibility()
  whenever(() => visibility.value === 'hidden', work)
  useView({ leave: work })
}

/**
 * Saves `waitMs` after the last change, and at once when the screen is left or the phone is put
 * away. `save` copies what it needs before its first wait: the screen may move on right after it.
 */
export function useAutosave(save: () => unknown, waitMs: number) {
  const { start, stop, isPending } = useTimeoutFn(() => save(), waitMs, { immediate: false })

  function flush() {
    if (!isPending.value) return
    stop()
    void save()
  }

  useLastChance(flush)
  return { schedule: () => start(), cancel: stop, flush, isPending }
}
