/*
 * Decides from the store of a record which screen a person can open for it, and under what label.
 * Label and path come from one function, so the button and its destination cannot drift apart. A
 * record without such a screen gives no label, and opening it does nothing.
 */
import type { Router } from 'vue-router'
import { readSession } from '@/records/access/session'
import { STORES } from '@/records/database/stores'
import { referralUuidOf } from '@/records/serverCase'
import type { SyncStore } from '@/records/sync'
import { screeningObstacle } from '@/screening/primary/form/screeningRight'
import { t } from '@/shell/language/translate'
import type { RefusedTraveller } from '@/shell/refusals'
import { type CentreRecord, shortId } from './centreStores'

export type ListedRecord = CentreRecord & {
  _storeKey: SyncStore
  /** Of a refused screening or case. */
  traveller?: RefusedTraveller
}

/** The screen on which a record lives; some kinds have none. */
function sourceOf(record: ListedRecord): { label: string; path: string } | null {
  switch (record._storeKey) {
    case STORES.PRIMARY_SCREENINGS: {
      // The list is opened with the short id as its search text, not the full uuid.
      const path = `/secondary-screening/records?q=${shortId(record.client_uuid)}`
      return { label: t('Open the screening'), path }
    }
    case STORES.SECONDARY_SCREENINGS: {
      // The case view is addressed by the referral, not by the case itself. If none is found, the
      // list of primary screenings is opened instead.
      const referral = referralUuidOf(record)
      const path = referral ? `/secondary-screening/${referral}` : '/primary-screening/records'
      return { label: t('Open case view to resolve'), path }
    }
    case STORES.ALERTS:
      return { label: t('Open in alert history'), path: '/alerts/history' }
    case STORES.ALERT_FOLLOWUPS:
      // Without an alert id there is no single alert to open, so the path leads to the list.
      return record.alert_id
        ? { label: t('Open the alert'), path: `/alerts/${record.alert_id}/war-room` }
        : { label: t('Open alerts'), path: '/alerts' }
    case STORES.AGGREGATED_SUBMISSIONS:
      return { label: t('Open aggregated history'), path: '/aggregated-data/history' }
    case STORES.POE_NOTIFICATION_CONTACTS:
      return { label: t('Open POE contacts'), path: '/admin/poe-contacts' }
    case STORES.SELF_SCREEN_ROUTES:
      // Recording by hand is offered only to a user whom nothing keeps from screening, so the
      // session is read at each call.
      if (screeningObstacle(readSession())) return null
      // The reference is encoded because it goes into the query. A missing one leaves the
      // parameter empty.
      return {
        label: t('Record by hand'),
        path: `/PrimaryScreening?byHand=${encodeURIComponent(record.public_ref ?? '')}`,
      }
    default:
      return null
  }
}

export const recordSourceLabel = (record: ListedRecord) => sourceOf(record)?.label

export async function openRecordSource(router: Router, record: ListedRecord) {
  const source = sourceOf(record)
  // The router itself tells of a screen that does not load.
  if (source) await router.push(source.path).catch(() => {})
}
