// The one face of the sync engine.

export { isPrimarySending, isSending } from './attempt/locks'
export { scopeVerdict } from './attempt/tenantGuard'
export { BACKOFF, computeBackoffMs, parseRetryAfter } from './attempt/waits'
export { flushAll } from './flush/flush'
export { kick } from './flush/kick'
export { startSyncEngine, syncEngineState } from './flush/schedule'
export { isKeptExamination, isSecondFiling } from './pushes/parkedCase'
export { queueSelfScreenRoute } from './pushes/queueScanRoute'
export { SYNC_NOW_STORES } from './pushes/registry'
export { type SyncAllResult, syncAllNow, syncAllPrimaryNow } from './sendNow/sendAllNow'
export { type SyncNowOptions, syncPrimaryNow, syncRecordNow } from './sendNow/sendNow'
export type { SyncNowResult } from './sendNow/syncNowResult'
export {
  clearNeedsAttention,
  listNeedsAttention,
  type ParkedRecord,
  resetStaleRecords,
  settleRecord,
  withoutParking,
} from './status/attention'
export { getPendingCounts, type PendingCountRow } from './status/pendingCounts'
export { sendingRecords } from './status/sendingRecords'
export { describeSyncState, SYNC_STATE, type SyncStateDescription } from './status/syncState'
export { onSyncEvent, recentSyncEvents, type SyncEvent } from './syncEvents'
export { isSettled, type SyncFields, type SyncRecord, type SyncStore } from './syncFields'
