import { STORES } from '../../database/stores'
import type { PushOutcome, SyncRecord, SyncStore } from '../syncFields'
import { pushAggregatedSubmission } from './pushAggregated'
import { pushAlert, pushAlertFollowup } from './pushAlerts'
import { pushPoeContact } from './pushContact'
import { type PrimaryPushOptions, pushPrimaryScreening } from './pushPrimary'
import { pushScanRoute } from './pushScanRoute'
import { pushSecondaryCase } from './sendCase'

interface RegisteredPush {
  /** A method, not a function: each push takes the records of its own store only. */
  push(record: SyncRecord, options: PrimaryPushOptions): Promise<PushOutcome>
}

/** The kinds of records that a person can send at once, in the order of their sending. */
export const PUSH_REGISTRY: ReadonlyMap<SyncStore, RegisteredPush> = new Map<
  SyncStore,
  RegisteredPush
>([
  [STORES.PRIMARY_SCREENINGS, { push: pushPrimaryScreening }],
  [STORES.SECONDARY_SCREENINGS, { push: pushSecondaryCase }],
  [STORES.ALERTS, { push: pushAlert }],
  [STORES.ALERT_FOLLOWUPS, { push: pushAlertFollowup }],
  [STORES.AGGREGATED_SUBMISSIONS, { push: pushAggregatedSubmission }],
  [STORES.SELF_SCREEN_ROUTES, { push: pushScanRoute }],
  [STORES.POE_NOTIFICATION_CONTACTS, { push: pushPoeContact }],
])

export const SYNC_NOW_STORES: readonly SyncStore[] = [...PUSH_REGISTRY.keys()]
