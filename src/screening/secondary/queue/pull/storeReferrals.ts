import type { SessionUser } from '@/records/access/session'
import { isSameCopy } from '@/records/database/serverCopies'
import { type Transaction, transact } from '@/records/database/transact'
import type { ReferralStatus } from '@/records/kinds/codes'
import type { ReferralNotification } from '@/records/kinds/referral'
import { errorText } from '@/records/logger/errorText'
import { nextVersion } from '@/records/recordEnvelope'
import { serverNowIso } from '@/records/time/clock'
import { readCount } from '@/records/values'
import { referralFromServer } from '../../serverReferral'
import { inBatches } from '../store/inBatches'
import { REFERRALS } from '../store/storedReferrals'
import type { QueueServerItem } from './serverPage'

type Referrals = Transaction<typeof REFERRALS>

const STATUS_ORDER: readonly ReferralStatus[] = ['OPEN', 'IN_PROGRESS', 'CLOSED']

/** Fields in which a null of the server leaves the phone's value alone. */
const TAKEN_WHEN_GIVEN = [
  'status',
  'priority',
  'reason_text',
  'gender',
  'traveler_direction',
  'temperature_value',
  'temperature_unit',
  'traveler_full_name',
  'screener_name',
  'public_ref',
  'opened_at',
  'closed_at',
] as const
const TAKEN_WHEN_NAMED = ['assigned_user_id', 'assigned_user_name', 'is_voided_primary'] as const

/** A referral of the server as the phone keeps it. */
export interface Received {
  item: QueueServerItem
  record: ReferralNotification
  /** Nobody on this phone has been told of it. */
  isNew: boolean
}

interface Storing {
  user: SessionUser
  /** The caller tells of what is new; otherwise that waits for the queue. */
  tells: boolean
  /** Hears of each that could not be stored. */
  onFailure: (item: QueueServerItem) => unknown
}

/** Stores the server's referrals, and gives those of each commit. */
export async function* storeReferrals(
  items: readonly QueueServerItem[],
  { user, tells, onFailure }: Storing,
): AsyncGenerator<Received[]> {
  const batches = inBatches(
    [REFERRALS],
    items,
    (tx, item) => storeItem(tx, item, user, tells),
    (error, item) => {
      console.warn('[NQ] writeToIdb skip', item.client_uuid, errorText(error))
      onFailure(item)
    },
  )
  for await (const batch of batches) yield batch.filter(received => received !== null)
}

async function storeItem(tx: Referrals, item: QueueServerItem, user: SessionUser, tells: boolean) {
  const { held, received } = await receive(tx, item, user)
  if (!received) return null
  const record = { ...received.record, is_untold: (received.isNew && !tells) || undefined }
  // A closed referral applies at every poll, and each write has the whole store counted again.
  if (held && isSameCopy(held, record, ['updated_at'])) return { ...received, record: held }
  const stored = held ? tx.putServerCopy(REFERRALS, record) : tx.put(REFERRALS, record)
  return { ...received, record: stored }
}

/** The referrals as they would be stored, had the phone room for them. */
export function withoutStoring(items: readonly QueueServerItem[], user: SessionUser) {
  return transact([REFERRALS], async tx => {
    const all: Received[] = []
    for (const item of items) {
      const { held, received } = await receive(tx, item, user)
      // What is closed on the phone already shows and counts as that.
      if (received && held?.status !== 'CLOSED') all.push(received)
    }
    return all
  })
}

/** What the phone holds of a referral, and what is to be there; none for a second of its screening. */
async function receive(tx: Referrals, item: QueueServerItem, user: SessionUser) {
  const held = (await tx.get(REFERRALS, item.client_uuid)) ?? (await findTwin(tx, item))
  const record = held ? mergeItem(held, item) : referralFromServer(item, user)
  const isNew = !held || held.is_untold === true
  return { held, received: record && { item, record, isNew } }
}

/** The phone's own referral of the same screening: the server gives its one another uuid. */
async function findTwin(tx: Referrals, item: QueueServerItem) {
  const screening = item.primary_uuid ?? item.primary_screening_id
  if (!screening) return null
  const rows = await tx.getAllByIndex(REFERRALS, 'primary_screening_id', screening)
  const live = rows.filter(row => row.notification_type === 'SECONDARY_REFERRAL' && !row.deleted_at)
  return live.find(row => Number(row.id) === item.id) ?? live[0] ?? null
}

/** The row as it is to be stored; null when the item is a second referral of its screening. */
function mergeItem(held: ReferralNotification, item: QueueServerItem): ReferralNotification | null {
  if (held.client_uuid === item.client_uuid) return updated(held, item)
  if (!item.id) return null
  const twin = { ...held, server_uuid: item.client_uuid }
  if (!held.id) return adopted(twin, item)
  return Number(held.id) === item.id ? updated(twin, item) : null
}

function isAhead(held: ReferralNotification, { status }: QueueServerItem) {
  return STATUS_ORDER.indexOf(held.status) > STATUS_ORDER.indexOf(status ?? held.status)
}

function asSent(id: QueueServerItem['id']) {
  const now = serverNowIso()
  return {
    ...(id && { id, server_id: readCount(id) }),
    sync_status: 'SYNCED' as const,
    last_sync_error: null,
    synced_at: now,
    updated_at: now,
  }
}

/** The server has the screening, although its answer with the referral's id never came. */
function adopted(held: ReferralNotification, item: QueueServerItem) {
  const status = isAhead(held, item) ? held.status : (item.status ?? held.status)
  return { ...held, ...asSent(item.id), status, record_version: nextVersion(held.record_version) }
}

function updated(held: ReferralNotification, item: QueueServerItem) {
  const heldVersion = held.record_version ?? 0
  const version = item.record_version ?? 1
  const isNews =
    version > heldVersion ||
    item.status === 'CLOSED' ||
    (item.closed_at && !held.closed_at) ||
    (item.status === 'IN_PROGRESS' && held.status === 'OPEN')
  if (!isNews) {
    const { created_at } = item
    return held.device_id === 'SERVER' && created_at ? { ...held, created_at } : held
  }

  const taken = [
    ...TAKEN_WHEN_GIVEN.filter(field => (item[field] ?? null) !== null),
    ...TAKEN_WHEN_NAMED.filter(field => item[field] !== undefined),
  ]
  const isUnheard = held.sync_status === 'UNSYNCED' && isAhead(held, item)
  return {
    ...held,
    ...Object.fromEntries(taken.map(field => [field, item[field]])),
    ...asSent(item.id),
    record_version: Math.max(version, heldVersion),
    ...(isUnheard && { status: held.status, sync_status: 'UNSYNCED' as const }),
  }
}
