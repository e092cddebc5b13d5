/*
 * Keeps a note's position current by measuring the page again every second while the note is
 * wanted, and at once when that wish or the route changes.
 */
import { useIntervalFn } from '@vueuse/core'
import { type Ref, ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import { isSafeRoute, isScreenBlocked } from './screenState'

const LOOK_EVERY_MS = 1_000
const TOP_WITHOUT_HEADER = 58
const GAP = 2

/** Where a note has its place below the page's header, in pixels; null while it would disturb. */
export function useBannerPlace(isWanted: Ref<boolean>) {
  const top = ref<number | null>(null)
  const route = useRoute()

  function look() {
    const isShown = isWanted.value && isSafeRoute() && !isScreenBlocked()
    top.value = isShown ? (headerEnd() ?? TOP_WITHOUT_HEADER) : null
  }

  const looking = useIntervalFn(look, LOOK_EVERY_MS, { immediate: false })
  watch(
    isWanted,
    () => {
      if (isWanted.value) looking.resume()
      else looking.pause()
      // Also needed after pausing: this last look sets the place to null, which would otherwise
      // keep its old value.
      look()
    },
    { immediate: true, flush: 'post' },
  )
  watch(() => route.fullPath, look, { flush: 'post' })
  return top
}

function headerEnd(): number | undefined {
  const ends = [...document.querySelectorAll('.screen__head')]
    .filter(header => !header.closest('.ion-page-hidden, [aria-hidden="true"]'))
    .map(header => header.getBoundingClientRect())
    .filter(({ width, height }) => width > 0 && height > 0)
  // The first visible header counts; one ending at 56 gives 58. Without any, the result is
  // undefined and the caller falls back to its fixed height.
  return ends[0] && ends[0].bottom + GAP
}
