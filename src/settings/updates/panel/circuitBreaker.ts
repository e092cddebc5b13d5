/*
 * Counts failed polls in a row, and the fourth opens a circuit that shows a countdown and closes
 * after a minute. Callers report through `recordFailure` and `closeCircuit`, and read
 * `circuit.open` to know whether to hold back.
 */
import { useIntervalFn } from '@vueuse/core'
import { reactive, ref } from 'vue'
import { useView } from '@/shell/screen/useView'
import type { LogEvent } from './eventLog'

const OTA_BREAKER_THRESHOLD = 4
const OTA_BREAKER_COOLDOWN_MS = 60_000

export interface OtaCircuitBreaker {
  /** Failed polls in a row. */
  failures: number
  open: boolean
  openedAt: number | null
}

const CLOSED: OtaCircuitBreaker = { failures: 0, open: false, openedAt: null }

export type Breaker = ReturnType<typeof useCircuitBreaker>

/** Keeps a tester from hammering a service that fails: no forced poll for a minute. */
export function useCircuitBreaker(logEvent: LogEvent) {
  const circuit = reactive({ ...CLOSED })
  /** Seconds until it closes by itself. */
  const countdown = ref(0)
  const ticker = useIntervalFn(tick, 1000, { immediate: false })
  useView({ leave: ticker.pause })

  function tick() {
    // Measured from the clock and not by counting ticks, so a late tick does not stretch the
    // minute. With 47.7 s left the countdown shows 48.
    const leftMs = OTA_BREAKER_COOLDOWN_MS - (Date.now() - (circuit.openedAt ?? 0))
    if (leftMs > 0) countdown.value = Math.ceil(leftMs / 1000)
    else closeCircuit()
  }

  function recordFailure() {
    circuit.failures += 1
    // Further failures are counted while it is open, but must not start the minute again.
    if (circuit.open || circuit.failures < OTA_BREAKER_THRESHOLD) return
    circuit.open = true
    circuit.openedAt = Date.now()
    logEvent('error', 'circuit', `Circuit OPENED after ${circuit.failures} consecutive failures`)
    ticker.resume()
    // The interval first fires after a second; this shows 60 at once.
    tick()
  }

  function closeCircuit() {
    Object.assign(circuit, CLOSED)
    countdown.value = 0
    ticker.pause()
  }

  function resetCircuit() {
    closeCircuit()
    logEvent('info', 'circuit', 'Circuit reset manually')
  }

  return { circuit, countdown, recordFailure, closeCircuit, resetCircuit }
}
