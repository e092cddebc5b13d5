import { STORES } from '@/records/database/stores'
import type { SyncRecord, SyncStore } from '@/records/sync'
import { t } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { IconName } from '@/shell/widgets/icons'

export interface CentreStore {
  key: SyncStore
  label: string
  desc: string
  /** A person can send its records from the sync centre. */
  syncable: boolean
  tone: Tone
  icon: IconName
  /** Where one request sends a record, whose answer brings its id. */
  endpoint?: string
}

/** What the sync centre reads of a record of any kind. */
export interface CentreRecord extends SyncRecord {
  poe_code?: string | null
  captured_at?: string | null
  /** Of a scanned pass. */
  public_ref?: string
  alert_id?: number | string | null
  notification_id?: number | string | null
}

export const SYNC_CENTRE_STORES: readonly CentreStore[] = [
  {
    key: STORES.PRIMARY_SCREENINGS,
    label: 'Primary Screenings',
    desc: 'POE traveler screening records',
    syncable: true,
    tone: 'info',
    icon: 'thermometer',
    endpoint: 'primary-screenings',
  },
  {
    key: STORES.NOTIFICATIONS,
    label: 'Notifications',
    desc: 'Referrals (server auto-creates with primary)',
    syncable: false,
    tone: 'warning',
    icon: 'queue',
  },
  {
    key: STORES.SECONDARY_SCREENINGS,
    label: 'Secondary Cases',
    desc: 'The case, then its details — sent in two steps',
    syncable: true,
    tone: 'brand',
    icon: 'stethoscope',
  },
  {
    key: STORES.ALERTS,
    label: 'IHR Alerts',
    desc: 'Surveillance alerts (auto-generated)',
    syncable: true,
    tone: 'danger',
    icon: 'bell',
    endpoint: 'alerts',
  },
  {
    key: STORES.ALERT_FOLLOWUPS,
    label: 'Alert Follow-ups',
    desc: 'RTSL 14 actions · depends on alert parent',
    syncable: true,
    tone: 'danger',
    icon: 'checklist',
    endpoint: 'alert-followups',
  },
  {
    key: STORES.AGGREGATED_SUBMISSIONS,
    label: 'Aggregated Reports',
    desc: 'Periodic POE-level summaries (template-driven)',
    syncable: true,
    tone: 'success',
    icon: 'chart',
    endpoint: 'aggregated',
  },
  {
    key: STORES.POE_NOTIFICATION_CONTACTS,
    label: 'POE Contacts',
    desc: 'Admin-authored notification recipients',
    syncable: true,
    tone: 'info',
    icon: 'people',
    endpoint: 'poe-contacts',
  },
]

export const SENDABLE_STORES = SYNC_CENTRE_STORES.filter(({ syncable }) => syncable)

/** Of scanned passes, the table has no store: only a refused one is shown. */
export function storeLabel(store: SyncStore) {
  const listed = SYNC_CENTRE_STORES.find(({ key }) => key === store)
  return listed ? t(listed.label) : t('Scanned pass')
}

/** The sync centre shows and sends the records of the user's post, and those that name none. */
export function isOfPost(recordPost: string | null | undefined, post: string | null | undefined) {
  return !recordPost || recordPost === post
}

/** Enough of a `client_uuid` to find the record by. */
export const shortId = (clientUuid: string) => clientUuid.slice(0, 8)
