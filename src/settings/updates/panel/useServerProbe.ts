/*
 * Asks the update service for its health and keeps the latest outcome for the panel, logging each
 * step. An HTTP error, an unreadable body and a failed connection all end as a result with ok
 * false, so probeServer can clear its busy flag without a catch.
 */
import { ref, shallowRef } from 'vue'
import { errorText } from '@/records/logger/errorText'
import type { LogEvent } from './eventLog'
import { askUpdateService, HEALTH_PATH, type Health, healthText, readHealth } from './updateService'

const PROBE_LIMIT_MS = 8000

/** The health's fields are there after a readable answer, the error otherwise. */
export interface OtaServerProbeResult extends Partial<Health> {
  ok: boolean
  latencyMs: number
  error?: string
}

async function probeHealth(logEvent: LogEvent): Promise<OtaServerProbeResult> {
  logEvent('info', 'probe', `Server health probe started — fetching ${HEALTH_PATH}`)
  const startedAt = Date.now()
  try {
    const { ok, status, json } = await askUpdateService(
      'GET',
      HEALTH_PATH,
      PROBE_LIMIT_MS,
      'server probe',
    )
    // The body has been read by now, so the latency includes it.
    const latencyMs = Date.now() - startedAt
    if (!ok) {
      logEvent('error', 'probe', `healthz returned HTTP ${status} in ${latencyMs}ms`)
      return { ok: false, error: `HTTP ${status}`, latencyMs }
    }
    // The text is parsed only here, so a body that is not JSON goes to the catch below.
    const health = readHealth(json())
    logEvent(
      health.shapeOk ? 'ok' : 'warn',
      'probe',
      `healthz ok in ${latencyMs}ms. ${healthText(health)} disk=${health.diskPct}%`,
    )
    // Only db and bundles decide the shape; a missing disk alone gives no warning.
    if (!health.shapeOk) {
      const missing = health.missingFields.join(', ')
      logEvent(
        'warn',
        'probe',
        `Shape mismatch — missing fields: ${missing} — has Item 1 been deployed?`,
      )
    }
    // The status alone decides ok: an answer with status 'ok' but no bundles count gives ok true
    // beside shapeOk false.
    return { ok: health.status === 'ok', latencyMs, ...health }
  } catch (error) {
    const latencyMs = Date.now() - startedAt
    logEvent('error', 'probe', `healthz threw after ${latencyMs}ms: ${errorText(error)}`)
    return { ok: false, error: errorText(error), latencyMs }
  }
}

export function useServerProbe(logEvent: LogEvent) {
  const result = shallowRef<OtaServerProbeResult | null>(null)
  const isProbing = ref(false)

  async function probeServer() {
    if (isProbing.value) return
    isProbing.value = true
    result.value = await probeHealth(logEvent)
    isProbing.value = false
  }

  return { result, isProbing, probeServer }
}
