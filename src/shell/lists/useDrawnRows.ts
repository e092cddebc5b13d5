import { useTimeoutFn } from '@vueuse/core'
import { computed, ref, type WatchSource, watch, watchEffect } from 'vue'

/** Drawn at one go. Hundreds would keep a slow phone from showing the first. */
const CARDS_A_STEP = 4

/**
 * The first rows of a list of cards, and a few more every moment until all are drawn. It begins anew
 * when `filters` change, which bring other cards.
 */
export function useDrawnRows<Row>(rows: () => readonly Row[], filters?: WatchSource) {
  const drawn = ref(CARDS_A_STEP)
  if (filters) watch(filters, () => (drawn.value = CARDS_A_STEP))
  const nextStep = useTimeoutFn(() => (drawn.value += CARDS_A_STEP), 30, { immediate: false })
  watchEffect(() => rows().length > drawn.value && nextStep.start(), { flush: 'post' })
  return computed(() => rows().slice(0, drawn.value))
}
