/*
 * Supports tests that run against the app server: one helper retries a check until it holds, the
 * other puts an alert straight into the server's state without sending a request.
 */
import { vi } from 'vitest'
import type { AppServer } from '../../app-server/appServer'
import { type AlertRow, insertAlert } from '../../app-server/rows/alerts'
import { HOUR_MS } from '../../app-server/time'

/**
 * A check fails by throwing, as `expect` does; one that merely returns false counts as passed.
 */
export const eventually = (check: () => unknown) =>
  vi.waitFor(check, { timeout: 15_000, interval: 20 })

/** An open alert for the district, raised at its post some hours ago. */
export function raise(
  server: AppServer,
  title: string,
  hoursAgo = 1,
  more: Partial<AlertRow> = {},
) {
  const alert = insertAlert(
    server.state,
    {
      client_uuid: crypto.randomUUID(),
      created_by_user_id: 3,
      secondary_screening_id: null,
      generated_from: 'RULE_BASED',
      risk_level: 'HIGH',
      alert_code: 'RULE',
      alert_title: title,
      alert_details: null,
      routed_to_level: 'DISTRICT',
      ihr_tier: null,
      reference_data_version: '1',
      device_id: 'test',
      app_version: '1',
      platform: 'WEB',
      record_version: 1,
      country_code: 'QV',
      province_code: 'Northern Province',
      pheoc_code: 'Northern Province',
      district_code: 'Northgate District',
      poe_code: 'Northgate Land Post',
    },
    Date.now() - hoursAgo * HOUR_MS,
  )
  // Assigned after the insert, so `more` overrides the values above and `insertAlert` never sees
  // it.
  return Object.assign(alert, more)
}
