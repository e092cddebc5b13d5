import { isRecord } from '@/records/guards'
import { serverToUtcSql } from '@/records/time/timestamps'
import { isFlagSet, looseText, readCount } from '@/records/values'
import { mapFields, textFields } from '../../answers'

/** From this many uploads without success, an account needs a person. */
export const DAMAGED_ATTEMPTS = 3

/** Begins the key of a row that was taken from the server's list. */
const SERVER_KEY_PREFIX = 'srv-'

export const PLACE_CODES = ['province_code', 'pheoc_code', 'district_code', 'poe_code'] as const

const TEXTS = ['client_uuid', 'role_key', 'country_code', 'username', 'email', 'phone'] as const
const TIMES = ['created_at', 'updated_at', 'last_login_at', 'synced_at'] as const

/** A row of `users_local` as it is read: a missing text is empty. It never holds a password. */
export type UserAccount = ReturnType<typeof readAccount>

/** Shapes a stored row, which an older release may have written. */
export function readAccount(row: Record<string, unknown>) {
  const assigned = isRecord(row.assignment) ? row.assignment : {}
  return {
    ...textFields(row, [...TEXTS, ...TIMES, 'sync_status', 'last_sync_error']),
    /** Null until the server knows the account. */
    id: readServerId(row.id ?? row.server_user_id ?? row.server_id),
    full_name: looseText(row.full_name || row.name),
    is_active: isFlagSet(row.is_active),
    assignment: {
      country_code: looseText(assigned.country_code),
      ...mapFields(PLACE_CODES, code => looseText(assigned[code] || row[code])),
      is_primary: isFlagSet(assigned.is_primary),
      is_active: isFlagSet(assigned.is_active),
    },
    sync_attempt_count: readCount(row.sync_attempt_count) ?? 0,
    record_version: readCount(row.record_version) ?? 0,
    /** Whose change waits here: it goes with that user's rights, whoever sends it. */
    author_id: readCount(row.author_id),
    /** How the row was before its status changed, while nothing but the status waits. */
    before_status: isRecord(row.before_status)
      ? {
          is_active: isFlagSet(row.before_status.is_active),
          updated_at: looseText(row.before_status.updated_at),
        }
      : null,
    /**
     * What waits changes the status, too; else it goes with the status that the server tells then.
     * Rows of older releases don't say: no dismissal of theirs is lost, and none is undone.
     */
    sets_status: isFlagSet(
      row.sets_status ?? (isRecord(row.before_status) || !isFlagSet(row.is_active)),
    ),
    /** The same of the role and its places. Rows of older releases don't say, and send their own. */
    sets_role: isFlagSet(row.sets_role ?? true),
    /** Creates that were sent and not answered: the server may have the account from one of them. */
    open_creates: readCount(row.open_creates) ?? 0,
    /** The name that such a create carried, once the row has changed since. */
    created_as: looseText(row.created_as),
  }
}

export function readServerId(value: unknown) {
  const id = readCount(value)
  return id !== null && Number.isInteger(id) && id > 0 ? id : null
}

export const serverKey = (id: unknown) => `${SERVER_KEY_PREFIX}${id}`
export const hasServerKey = (account: UserAccount) =>
  account.client_uuid.startsWith(SERVER_KEY_PREFIX)

/** The same for both rows of an account, of which a reload may show the other. */
export const accountIdentity = ({ id, client_uuid }: UserAccount) =>
  id ? serverKey(id) : client_uuid

export const isUploaded = (account: UserAccount) => account.sync_status === 'SYNCED'
export const isPending = (account: UserAccount) => account.sync_status === 'UNSYNCED'
export const isRefused = (account: UserAccount) => account.sync_status === 'FAILED'

/** More than a status waits here, or was refused: the server's newer copy is not laid over it. */
export const hasWaitingEdit = (account: UserAccount) =>
  !isUploaded(account) && !account.before_status

export function isDamagedUser(account: UserAccount) {
  return (
    isRefused(account) || (isPending(account) && account.sync_attempt_count >= DAMAGED_ATTEMPTS)
  )
}

/** The server has yet to hear of the status that stands here. */
export const hasWaitingStatus = (account: UserAccount) =>
  !isUploaded(account) && account.sets_status

export const hasWaitingRole = (account: UserAccount) => !isUploaded(account) && account.sets_role

/** What a change notes on the row, which then outlasts the server's copy from an open create. */
export function nameInOpenCreate({ open_creates, created_as, full_name }: UserAccount) {
  return open_creates ? created_as || full_name : ''
}

/** The account's times on the device's clock, whoever wrote them. */
export function deviceTimes(account: UserAccount) {
  const fromServer = (time: string) => serverToUtcSql(time) ?? ''
  const { created_at, updated_at, last_login_at } = account
  const isMerged = hasServerKey(account)
  return {
    created: isMerged ? fromServer(created_at) : created_at,
    updated: isMerged && isUploaded(account) ? fromServer(updated_at) : updated_at,
    lastLogin: fromServer(last_login_at),
  }
}

/** Of two rows of one account: a change that waits is never hidden, else the one last in step wins. */
function replacesTwin(row: UserAccount, twin: UserAccount) {
  if (isUploaded(row) !== isUploaded(twin)) return isUploaded(twin)
  if (isUploaded(row) && row.synced_at && twin.synced_at) {
    return row.synced_at === twin.synced_at ? hasServerKey(row) : row.synced_at > twin.synced_at
  }
  return row.record_version >= twin.record_version
}

/** One row an account, from rows in key order: those that the server knows first, newest first. */
export function orderAccounts(rows: readonly UserAccount[]) {
  const known = new Map<number, UserAccount>()
  for (const row of rows) {
    if (row.id === null) continue
    const twin = known.get(row.id)
    if (!twin || replacesTwin(row, twin)) known.set(row.id, row)
  }
  const newestFirst = (a: UserAccount, b: UserAccount) =>
    Number(a.created_at < b.created_at) - Number(a.created_at > b.created_at)
  const localOnly = rows.filter(row => row.id === null)
  return [...[...known.values()].sort(newestFirst), ...localOnly.sort(newestFirst)]
}
