import { heldRows, recordsOver } from '@/records/database/heldRows'
import { storeServerRows } from '@/records/database/serverCopies'
import { transact, transactServersWord } from '@/records/database/transact'
import { readFrom } from '@/records/database/transactions'
import { isRecord } from '@/records/guards'
import type { JsonObject } from '@/records/server/requestJson'
import { DASHBOARD_CACHE_PREFIX } from '@/records/storageKeys'
import { sqlTimestampNow } from '@/records/time/timestamps'
import { isFlagSet, looseText, readCount } from '@/records/values'
import { mapFields } from '../../answers'
import {
  orderAccounts,
  PLACE_CODES,
  readAccount,
  readServerId,
  serverKey,
  type UserAccount,
} from './account'

export const USERS = 'users_local'

/** The dashboards keep large copies in the same store; they are never read here. */
export async function readAccounts() {
  const around = [
    IDBKeyRange.upperBound(`${DASHBOARD_CACHE_PREFIX}:`, true),
    IDBKeyRange.lowerBound(`${DASHBOARD_CACHE_PREFIX};`),
  ]
  const stored = await Promise.all(around.map(range => readFrom(USERS, all => all.getAll(range))))
  const rows = recordsOver<JsonObject>(USERS, heldRows(USERS), stored.flat(), (_, key) =>
    around.some(range => range.includes(key)),
  )
  return orderAccounts(rows.map(readAccount))
}

/**
 * Changes a row from its stored copy, in one transaction, and raises its version. `change` gets
 * null for a row that is not there, and gives null to write nothing. Gives the row as it is then.
 */
export function writeAccount(
  key: string,
  change: (stored: UserAccount | null) => object | null,
  write = transact,
) {
  return write(USERS, async tx => {
    const row = await tx.get(USERS, key)
    const stored = row && readAccount(row)
    const changes = change(stored)
    if (!changes) return stored
    const record_version = (stored?.record_version ?? 0) + 1
    return readAccount(tx.put(USERS, { ...row, client_uuid: key, record_version, ...changes }))
  })
}

/** As `writeAccount`, for a row that must not come back once it is gone. */
export function changeAccount(key: string, change: (stored: UserAccount) => object | null) {
  return writeAccount(key, stored => stored && change(stored))
}

/** As `changeAccount`, for how the sending goes: what waits must also leave a phone without space. */
export function markAccount(key: string, change: (stored: UserAccount) => object | null) {
  return writeAccount(key, stored => stored && change(stored), transactServersWord)
}

export function uploadedFields() {
  return {
    sync_status: 'SYNCED',
    synced_at: sqlTimestampNow(),
    last_sync_error: null,
    author_id: null,
    before_status: null,
    sets_status: false,
    sets_role: false,
  }
}

/** Notes the server's status beside what waits, unless it was changed here since `sent`. */
export function noteStatus(sent: UserAccount, is_active: boolean) {
  return markAccount(sent.client_uuid, stored => {
    const isSame = stored.is_active === sent.is_active && stored.sets_status === sent.sets_status
    return isSame ? { record_version: stored.record_version, is_active, sets_status: false } : null
  })
}

/** The server has refused the one change that waited. */
export function takeBackStatus(key: string) {
  return markAccount(key, ({ before_status, synced_at }) => ({
    ...before_status,
    ...uploadedFields(),
    synced_at,
  }))
}

/** One more create is under way, or (-1) one was answered. No change of the account itself. */
export function countOpenCreate(key: string, by: 1 | -1) {
  return markAccount(key, ({ record_version, open_creates, created_as }) => {
    const open = open_creates + by
    return { record_version, open_creates: open, created_as: open ? created_as : '' }
  })
}

/**
 * The server has the account of a create that it never answered. A row that has changed since then
 * learns the `id` and still waits; any other makes room for the server's. True when it waits.
 */
export function settleOpenCreate(key: string, id: number) {
  return transactServersWord(USERS, async tx => {
    const row = await tx.get(USERS, key)
    const waits = row !== null && readAccount(row).created_as !== ''
    if (waits) tx.put(USERS, { ...row, id, sync_status: 'UNSYNCED' })
    else tx.delete(USERS, key)
    return waits
  })
}

/** The server took `sent`. A row that has changed since only learns its id, and still waits. */
export function markAccepted(sent: UserAccount, answered: unknown) {
  return markAccount(sent.client_uuid, stored => ({
    id: (isRecord(answered) && readServerId(answered.id)) || stored.id,
    ...(stored.record_version === sent.record_version && {
      ...uploadedFields(),
      updated_at: sqlTimestampNow(),
    }),
  }))
}

export function markNotAccepted(key: string, sync_status: 'UNSYNCED' | 'FAILED', reason: string) {
  return markAccount(key, () => ({ sync_status, last_sync_error: reason }))
}

/** What a row holds of the person and the place, with the copies that its indexes and older readers use. */
export function describedFields(user: JsonObject) {
  const assignment = isRecord(user.assignment) ? user.assignment : null
  return {
    ...mapFields(
      ['role_key', 'country_code', 'full_name', 'username', 'email', 'phone'],
      field => user[field] ?? null,
    ),
    name: user.full_name ?? null,
    username_ci: looseText(user.username).toLowerCase(),
    email_ci: looseText(user.email).toLowerCase(),
    is_active: isFlagSet(user.is_active),
    ...mapFields(PLACE_CODES, code => assignment?.[code] ?? null),
    assignment,
  }
}

/**
 * Merges the server's accounts in. What the server has not taken stays: the whole row, or only its
 * status where nothing else waits.
 */
export function upsertServerUsers(users: readonly JsonObject[]) {
  return storeServerRows(
    USERS,
    users,
    (stored, user) => {
      if (stored && stored.sync_status !== 'SYNCED') {
        if (!stored.before_status) return null
        return { ...stored, ...describedFields(user), is_active: stored.is_active }
      }
      return {
        client_uuid: serverKey(user.id),
        id: user.id,
        ...describedFields(user),
        ...mapFields(['last_login_at', 'created_at', 'updated_at'], time => user[time] ?? null),
        ...uploadedFields(),
        sync_attempt_count: 0,
        record_version: (readCount(stored?.record_version) ?? 0) + 1,
      }
    },
    { keyOf: user => user.id && serverKey(user.id), write: transactServersWord },
  )
}
