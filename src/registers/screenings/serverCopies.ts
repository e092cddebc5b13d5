import { APP_CONFIG } from '@/records/appConfig'
import { isSent, storeServerRows } from '@/records/database/serverCopies'
import { STORES } from '@/records/database/stores'
import { type Transaction, transact } from '@/records/database/transact'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import type { ReferralNotification } from '@/records/kinds/referral'
import { asListCopy } from '@/records/serverCase'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { looseText, readCount } from '@/records/values'
import { fieldsOrNull, filledFields, type ListedRow, versionOf } from '../listedRows'

const SCREENINGS = STORES.PRIMARY_SCREENINGS
const REFERRALS = STORES.NOTIFICATIONS

/** What a list may change of a stored screening. */
const LISTED_FIELDS = [
  'server_received_at',
  'record_status',
  'void_reason',
  'gender',
  'traveler_full_name',
  'traveler_direction',
  'traveler_origin_country_code',
  'email',
  'phone_number',
  'destination_address_text',
  'temperature_value',
  'temperature_unit',
  'temperature_c',
  'temperature_flag',
  'screener_name',
  'screener_role',
  'screener_username',
  'screener_phone',
  'notification_id',
  'notification_uuid',
  'notification_status',
  'notification_priority',
  'secondary_case_id',
  'secondary_case_status',
  'secondary_risk_level',
  'secondary_syndrome',
  'secondary_disposition',
]

/** What it only tells of a new one. */
const FIRST_FIELDS = [
  'client_uuid',
  'idempotency_key',
  'country_code',
  'province_code',
  'pheoc_code',
  'district_code',
  'poe_code',
  'captured_by_user_id',
  'captured_at',
  'captured_timezone',
  'app_version',
]

function keysAndFlags(row: ListedRow) {
  return {
    id: row.id,
    server_id: row.id,
    record_version: versionOf(row),
    symptoms_present: row.symptoms_present ? 1 : 0,
    referral_created: row.referral_created ? 1 : 0,
  }
}

/**
 * Earlier releases never told the server of the phone's voids, so its word does not undo one. Its
 * first stamp tells when that was: later ones only pass it on.
 */
function standingVoid({ record_status, void_reason, updated_at }: PrimaryScreeningRecord) {
  return record_status === 'VOIDED' && { record_status, void_reason, updated_at }
}

function inserted(row: ListedRow) {
  const now = sqlTimestampNow()
  return asListCopy({
    ...fieldsOrNull(row, [...FIRST_FIELDS, ...LISTED_FIELDS]),
    ...keysAndFlags(row),
    reference_data_version: row.reference_data_version || APP_CONFIG.REFERENCE_DATA_VER,
    device_id: row.device_id || 'SERVER',
    platform: row.platform || 'WEB',
    record_status: row.record_status || 'COMPLETED',
    synced_at: now,
    sync_attempt_count: 0,
    last_sync_error: null,
    created_at: row.created_at || now,
    updated_at: row.updated_at || now,
  })
}

function updated(stored: PrimaryScreeningRecord, row: ListedRow) {
  if (versionOf(row) <= (stored.record_version ?? 0)) return null
  return {
    ...stored,
    ...filledFields(row, LISTED_FIELDS),
    ...keysAndFlags(row),
    updated_at: row.updated_at || sqlTimestampNow(),
    ...standingVoid(stored),
    sync_status: stored.sync_status === 'UNSYNCED' ? 'UNSYNCED' : 'SYNCED',
  }
}

/** Keeps the rows of a list: new ones as partial copies, known ones where the server's is newer. */
export function writeServerItemsToIdb(items: ListedRow[]) {
  return storeServerRows(SCREENINGS, items, (stored, row) =>
    stored ? updated(stored, row) : inserted(row),
  )
}

/** Lays the server's whole screening over the phone's, unless that is unsent or newer. */
export function storeWholeScreening(screening: ListedRow) {
  function laid(stored: PrimaryScreeningRecord | null) {
    if (!stored || !isSent(stored) || stored.record_version > versionOf(screening)) return null
    return {
      ...stored,
      ...screening,
      ...keysAndFlags({ ...stored, ...screening, record_version: versionOf(screening) }),
      ...standingVoid(stored),
      sync_status: 'SYNCED',
    }
  }
  return storeServerRows(SCREENINGS, [screening], laid)
}

/** What the queue shows of the traveller on a referral. */
const TRAVELLER_FIELDS = [
  'gender',
  'traveler_full_name',
  'traveler_direction',
  'temperature_value',
  'temperature_unit',
  'captured_at',
  'screener_name',
]

interface ScreeningKeys {
  client_uuid: string
  id?: unknown
}

/** The phone's referrals of a screening, which copies may name by its server id. */
async function referralsOf(tx: Transaction<'notifications'>, { client_uuid, id }: ScreeningKeys) {
  const keys = [client_uuid, looseText(id), readCount(id)]
  const found = await Promise.all(
    keys.map(key => (key ? tx.getAllByIndex(REFERRALS, 'primary_screening_id', key) : [])),
  )
  return found.flat().filter(referral => !referral.deleted_at)
}

export const storedReferrals = (screening: ScreeningKeys) =>
  transact(REFERRALS, tx => referralsOf(tx, screening))

/** Closes the phone's referral as the server has closed its own. The phone's unsent work stays. */
function closeReferral(
  tx: Transaction<'notifications'>,
  referral: ReferralNotification,
  closed_at: string,
) {
  if (referral.status === 'CLOSED' || !isSent(referral)) return
  const record_version = (referral.record_version || 1) + 1
  tx.putServerCopy(REFERRALS, { ...referral, status: 'CLOSED', closed_at, record_version })
}

/** Keeps the server's referral of a screening, but never beside or over the phone's own work. */
export function storeReferral(referral: ListedRow, screening: ListedRow) {
  return transact(REFERRALS, async tx => {
    const ofScreening = await referralsOf(tx, screening)
    const others = ofScreening.filter(held => held.client_uuid !== referral.client_uuid)
    if (referral.status === 'CLOSED') {
      for (const other of others) closeReferral(tx, other, looseText(referral.closed_at))
    }
    const stored = await tx.get(REFERRALS, referral.client_uuid)
    const isAhead = stored && (!isSent(stored) || stored.record_version > versionOf(referral))
    if (others.length > 0 || isAhead) return
    tx.putServerCopy(REFERRALS, {
      ...(stored ?? fieldsOrNull(screening, TRAVELLER_FIELDS)),
      ...referral,
      primary_screening_id: stored?.primary_screening_id ?? screening.client_uuid,
      record_version: versionOf(referral),
      sync_status: 'SYNCED',
    })
  })
}

/** Notes a void that the server has made, with the referral that it has closed. */
export function storeVoid(clientUuid: string, void_reason: string, at: string) {
  return transact([SCREENINGS, REFERRALS], async tx => {
    const stored = await tx.get(SCREENINGS, clientUuid)
    if (!stored) return
    const voided: PrimaryScreeningRecord = {
      ...stored,
      record_status: 'VOIDED',
      void_reason,
      notification_status: stored.notification_status && 'CLOSED',
      record_version: (stored.record_version || 1) + 1,
      updated_at: at,
    }
    if (isSent(stored)) tx.putServerCopy(SCREENINGS, voided)
    else tx.put(SCREENINGS, voided)
    for (const referral of await referralsOf(tx, stored)) closeReferral(tx, referral, at)
  })
}
