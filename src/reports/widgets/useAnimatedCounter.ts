/*
 * Eases a reactive number over animation frames: `set` notes the start, target and time in `way`,
 * and `step` asks for further frames until the duration is up.
 */
import { tryOnScopeDispose } from '@vueuse/core'
import { reactive } from 'vue'

/** A whole number that eases to each new target, from whatever it shows at that moment. */
export function useAnimatedCounter(initial = 0, durationMs = 700) {
  const counter = reactive({ value: initial, set })
  let way = { from: initial, to: initial, startedAt: 0 }
  let frame: number | null = null

  function set(target: number) {
    if (target === way.to && frame === null) return
    way = { from: counter.value, to: target || 0, startedAt: performance.now() }
    // A pending frame is kept, since the next `step` reads the new `way`; a second loop would run
    // beside it.
    frame ??= requestAnimationFrame(step)
  }

  function step() {
    const progress = Math.min(1, (performance.now() - way.startedAt) / durationMs)
    const eased = 1 - (1 - progress) ** 3
    counter.value = Math.round(way.from + (way.to - way.from) * eased)
    frame = progress < 1 ? requestAnimationFrame(step) : null
  }

  tryOnScopeDispose(() => frame !== null && cancelAnimationFrame(frame))
  return counter
}
