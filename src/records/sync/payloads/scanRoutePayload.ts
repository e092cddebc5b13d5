/*
 * Turns a queued scan into the object that goes to the server, filling its gaps with defaults.
 */
import { APP_CONFIG } from '../../appConfig'
import type { ScanRouteRecord } from '../../kinds/others'

/**
 * An empty token becomes undefined, not null. A temperature of 0 is kept.
 */
export function buildScanRoutePayload(route: ScanRouteRecord) {
  return {
    client_uuid: route.client_uuid,
    token: route.token || undefined,
    observed_temperature_value: route.observed_temperature_value ?? null,
    observed_temperature_unit: route.observed_temperature_unit || 'C',
    force_refer: Boolean(route.force_refer),
    queued_at: route.created_at || null,
    device_id: route.device_id || 'unknown',
    app_version: route.app_version || APP_CONFIG.VERSION,
  }
}
