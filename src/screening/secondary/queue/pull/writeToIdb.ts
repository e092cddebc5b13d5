import type { SessionUser } from '@/records/access/session'
import { isSameCopy } from '@/records/database/serverCopies'
import type { Transaction } from '@/records/database/transact'
import type { ReferralStatus } from '@/records/kinds/codes'
import type { ReferralNotification } from '@/records/kinds/referral'
import { errorText } from '@/records/logger/errorText'
import { nextVersion } from '@/records/recordEnvelope'
import { serverNowIso } from '@/records/time/clock'
import { referralFromServer } from '../../serverReferral'
import type { QueueContext } from '../queueList'
import { inBatches } from '../store/inBatches'
import { REFERRALS } from '../store/storedReferrals'
import type { QueueServerItem } from './serverPage'

type Referrals = Transaction<typeof REFERRALS>

const STATUS_ORDER: readonly ReferralStatus[] = ['OPEN', 'IN_PROGRESS', 'CLOSED']
const HIGH_FEVER = 38.5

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

/** Stores the server's referrals, shows them, and tells of each that is new to this phone. */
export async function writeToIdb({ user, list }: QueueContext, items: readonly QueueServerItem[]) {
  const batches = inBatches(
    [REFERRALS],
    items,
    async (tx, item) => ({ item, ...(await storeItem(tx, item, user)) }),
    (error, item) => console.warn('[NQ] writeToIdb skip', item.client_uuid, errorText(error)),
  )
  for await (const results of batches) {
    list.mergeIntoList(results.flatMap(({ stored }) => stored ?? []))
    // Never awaited: a notice may stand at a question for permission.
    for (const { item, isNew } of results) if (isNew) void announce(item)
  }
}

async function storeItem(tx: Referrals, item: QueueServerItem, user: SessionUser) {
  const held = (await tx.get(REFERRALS, item.client_uuid)) ?? (await findTwin(tx, item))
  if (!held) return { stored: tx.put(REFERRALS, referralFromServer(item, user)), isNew: true }
  const merged = mergeItem(held, item)
  if (!merged) return { stored: null }
  // A closed referral applies at every poll, and each write has the whole store counted again.
  if (isSameCopy(held, merged, ['updated_at'])) return { stored: held }
  return { stored: tx.putServerCopy(REFERRALS, merged) }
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
function mergeItem(held: ReferralNotification, item: QueueServerItem): object | null {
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
    ...(id && { id, server_id: id }),
    sync_status: 'SYNCED',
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
    const takesTime = held.device_id === 'SERVER' && item.created_at
    return takesTime ? { ...held, created_at: item.created_at } : held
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
    ...(isUnheard && { status: held.status, sync_status: 'UNSYNCED' }),
  }
}

async function announce(item: QueueServerItem) {
  const isHot = (item.temperature_value ?? 0) >= HIGH_FEVER
  try {
    const { notifyReferralReceived } = await import('@/alerts/notices/alertNotifier')
    await notifyReferralReceived({
      notification_id: item.id ?? item.client_uuid,
      traveler_label: item.traveler_full_name ?? item.gender,
      poe_label: item.poe_code,
      urgency: item.priority ?? (isHot ? 'HIGH' : 'NORMAL'),
    })
  } catch (error) {
    console.debug('[NQ] notifyReferralReceived failed:', errorText(error))
  }
}
