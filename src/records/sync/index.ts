// The one face of the sync engine.
export {
  clearNeedsAttention,
  listNeedsAttention,
  type ParkedRecord,
  resetStaleRecords,
} from './attention'
export { flushAll } from './flush'
export { kick } from './kick'
export { isPrimarySending, isSending } from './locks'
export { getPendingCounts, type PendingCountRow } from './pendingCounts'
export { queueSelfScreenRoute } from './queueScanRoute'
export { SYNC_NOW_STORES } from './registry'
export { startSyncEngine, syncEngineState } from './schedule'
export { type SyncAllResult, syncAllNow, syncAllPrimaryNow } from './sendAllNow'
export { type SyncNowOptions, syncPrimaryNow, syncRecordNow } from './sendNow'
export { onSyncEvent, recentSyncEvents, type SyncEvent } from './syncEvents'
export type { SyncFields, SyncRecord } from './syncFields'
export type { SyncNowResult } from './syncNowResult'
export { describeSyncState, SYNC_STATE, type SyncStateDescription } from './syncState'
export { scopeVerdict } from './tenantGuard'
export { BACKOFF, computeBackoffMs, parseRetryAfter } from './waits'
