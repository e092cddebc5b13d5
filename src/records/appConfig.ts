import { buildSettings } from '@/buildSettings'

export const APP_CONFIG = {
  VERSION: buildSettings.version,
  REFERENCE_DATA_VER: 'rda-2026-02-01',
  COUNTRY_CODE: buildSettings.tenant,
  DB_NAME: 'poe_offline_db',
  MIN_SCHEMA_VERSION: 16,
  SYNC_RETRY_MS: 10_000,
  SYNC_TIMEOUT_MS: 8_000,
  DEVICE_ID_KEY: 'qw_poe_device_id',
  DAY_COUNT_DAY_KEY: 'qw_poe_ps_day',
  DAY_COUNT_CNT_KEY: 'qw_poe_ps_cnt',
} as const

export const SYNC_STATUS = {
  /** Not yet accepted by the server in its present form. */
  UNSYNCED: 'UNSYNCED',
  SYNCED: 'SYNCED',
  /** An upload failed; the sync engine turns the record back to `UNSYNCED` before it tries again. */
  FAILED: 'FAILED',
  LABELS: { UNSYNCED: 'Pending', SYNCED: 'Uploaded', FAILED: 'Queued' },
} as const

export type SyncStatus = keyof typeof SYNC_STATUS.LABELS
