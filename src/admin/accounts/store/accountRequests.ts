import type { AuthSession } from '@/records/access/session'
import { tenantCountryCode } from '@/records/countryRules'
import {
  type JsonAnswer,
  type JsonObject,
  type Query,
  type RequestOptions,
  requestJson,
} from '@/records/server/requestJson'
import { readCount, trimmedText } from '@/records/values'
import { t } from '@/shell/language/translate'
import { listedRows, listTotal, mapFields } from '../../answers'
import { hasServerKey, PLACE_CODES, readAccount, readServerId, type UserAccount } from './account'
import { countOpenCreate, noteStatus, settleOpenCreate, upsertServerUsers } from './storedAccounts'

/** What an upload says of an account; the editor's form holds the same. */
export type AccountDetails = Pick<
  UserAccount,
  'full_name' | 'username' | 'email' | 'phone' | 'role_key' | 'country_code' | 'is_active'
> & { assignment: Omit<UserAccount['assignment'], 'is_primary' | 'is_active'> }

export type UserUploadPayload = ReturnType<typeof buildUserPayload>

/** The server judges the change by the rights of `author`. */
export function buildUserPayload(key: string, details: AccountDetails, author: AuthSession['id']) {
  const country_code = details.country_code || tenantCountryCode()
  return {
    client_uuid: key,
    full_name: details.full_name,
    username: details.username,
    email: details.email || null,
    phone: details.phone || null,
    role_key: details.role_key,
    country_code,
    is_active: Number(details.is_active),
    assignment: {
      country_code: details.assignment.country_code || country_code,
      ...mapFields(PLACE_CODES, code => details.assignment[code] || null),
      is_primary: 1,
      is_active: 1,
    },
    user_id: readCount(author) ?? undefined,
  }
}

/** What waits goes with its author's rights, whoever sends it. */
export const authorOf = ({ author_id }: UserAccount, user: AuthSession) => author_id ?? user.id

/** How long an answer is waited for: 8 s each unless given. */
export type Patience = Pick<RequestOptions, 'timeoutMs' | 'signal'>

/** Updates the account, or creates one that the server does not know. */
export async function sendAccount(
  account: UserAccount,
  user: AuthSession,
  password?: string,
  patience?: Patience,
): Promise<JsonAnswer> {
  const { client_uuid: key, id, sets_status, sets_role } = account
  const bodyOf = (details: AccountDetails) => ({
    ...buildUserPayload(key, details, authorOf(account, user)),
    password: password || undefined,
  })
  if (!id) {
    await countOpenCreate(key, 1)
    const answer = await requestJson('/users', { body: bodyOf(account), ...patience })
    if (!isUnanswered(answer)) await countOpenCreate(key, -1)
    return answer
  }
  const details = { ...account }
  if (!sets_status || !sets_role) {
    const { known, answer } = await askAccount(account, user, patience)
    if (!known) return answer
    const { is_active, role_key, assignment } = known
    if (!sets_status) {
      await noteStatus(account, is_active)
      details.is_active = is_active
    }
    if (!sets_role) Object.assign(details, { role_key, assignment })
  }
  return requestJson(`/users/${id}`, { method: 'PATCH', body: bodyOf(details), ...patience })
}

/**
 * The account as the server has it now: a colleague may have dismissed the officer, or given them
 * less to do, since this phone has heard. When it does not tell, the answer that the update gets.
 */
async function askAccount(account: UserAccount, user: AuthSession, patience?: Patience) {
  const user_id = authorOf(account, user)
  const poe_code = String(user_id) === String(user.id) ? user.poe_code : null
  const isSought = ({ id }: JsonObject) => readServerId(id) === account.id
  const { answer, listed } = await requestUsers({ user_id, poe_code }, { ...patience, isSought })
  const known = listed?.find(isSought)
  if (known) return { known: readAccount(known), answer }
  if (isUnanswered(answer)) return { answer }
  const refusal = { ...answer, ok: false, accepted: false }
  return {
    answer: listed?.length
      ? { ...refusal, status: 404, message: t('The server no longer lists this account.') }
      : { ...refusal, status: Math.max(answer.status, 500) },
  }
}

interface UserStatusBody {
  is_active: number
  /** Only of an account that was made on this phone. */
  client_uuid: string | null
  user_id: AuthSession['id']
}

/** The server judges it by the rights of `author`. */
export function sendStatus(account: UserAccount, author: AuthSession['id'], patience?: Patience) {
  const body: UserStatusBody = {
    is_active: Number(account.is_active),
    client_uuid: hasServerKey(account) ? null : account.client_uuid,
    user_id: author,
  }
  return requestJson(`/users/${account.id}/status`, { method: 'PATCH', body, ...patience })
}

/** Nothing came, or a page that is not the server's: a public network's sign-in, say. */
export function isUnanswered({ accepted, failure, ok, body }: JsonAnswer) {
  return !accepted && (failure !== null || (ok && body?.success !== false))
}

/**
 * Reads the server's list page after page, to its end or to the account that is sought. `listed` is
 * null when the server does not list them, for whatever reason: `answer` has it.
 */
async function requestUsers(
  query: Query,
  { isSought, ...patience }: Patience & { isSought?: (user: JsonObject) => boolean } = {},
) {
  const headers = { 'Content-Type': 'application/json' }
  const listed: JsonObject[] = []
  for (let page = 1; ; page++) {
    const asked = page === 1 ? query : { ...query, page }
    const answer = await requestJson('/users', { query: asked, headers, ...patience })
    const rows = listedRows(answer)
    if (!rows) return { answer, listed: null }
    listed.push(...rows)
    const isEnd = !rows.length || listed.length >= (listTotal(answer) ?? 0)
    if (isEnd || (isSought && rows.some(isSought))) return { answer, listed }
  }
}

/** Null when the server does not list them, for whatever reason. */
export async function fetchServerUsers(query: Query, patience?: Patience) {
  return (await requestUsers(query, patience)).listed
}

/** All that the administrator may see, whatever the list is narrowed to. */
export const fetchAllUsers = ({ id, poe_code }: AuthSession, patience?: Patience) =>
  fetchServerUsers({ user_id: id, poe_code }, patience)

/** Whether the account to be created meets its user name on the server. */
export const isNameTaken = ({ id }: UserAccount, { status }: JsonAnswer) => !id && status === 409

/**
 * A create that was taken but never answered meets its own user name at the next try. Null unless the
 * server has this very person: then its row stands for the account, and what has changed here since
 * the create `waits` to go as an update. Throws when the server does not tell.
 */
export async function reconcileUsernameConflict(
  account: UserAccount,
  user: AuthSession,
  patience?: Patience,
) {
  const isSame = (a: unknown, b: string) => trimmedText(a).toLowerCase() === b.trim().toLowerCase()
  if (!account.username.trim()) return null
  const listed = await fetchAllUsers(user, patience)
  // Nobody is to choose another name for an account that the server may have already.
  if (!listed && account.open_creates)
    throw new Error(t('The answer did not come from the server.'))
  const holder = listed?.find(({ username }) => isSame(username, account.username))
  const names = [account.full_name, account.created_as || account.full_name]
  const id = readServerId(holder?.id)
  if (!holder || !id || !names.some(name => isSame(holder.full_name, name))) return null
  await upsertServerUsers([holder])
  return { id, waits: await settleOpenCreate(account.client_uuid, id) }
}
