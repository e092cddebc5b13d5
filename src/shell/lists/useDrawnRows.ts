import { useTimeoutFn } from '@vueuse/core'
import { computed, ref, watchEffect } from 'vue'

/** Drawn at one go. Hundreds would keep a slow phone from showing the first. */
const CARDS_A_STEP = 4

/** The first rows of a list of cards, and a few more every moment until all are drawn. */
export function useDrawnRows<Row>(rows: () => readonly Row[]) {
  const drawn = ref(CARDS_A_STEP)
  const nextStep = useTimeoutFn(() => (drawn.value += CARDS_A_STEP), 30, { immediate: false })
  watchEffect(() => rows().length > drawn.value && nextStep.start(), { flush: 'post' })
  return computed(() => rows().slice(0, drawn.value))
}
