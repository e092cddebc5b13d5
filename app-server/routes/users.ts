/*
 * Lists, creates, edits and deactivates accounts. Each change first settles that the sender may
 * administer accounts, then that the account lies within the sender's rank and area. An edit is
 * tested twice, on the account as it stands and as it would become, so nobody can take over a
 * higher account or raise one above themselves. Refusals are thrown, which ends the route before
 * anything is stored.
 */
import type { Context, Hono } from 'hono'
import { hasPermission } from '@/records/access/permissions'
import { canonicalRole, isRole, ROLE_RANK } from '@/records/access/roles'
import { isFlagSet, trimmedText } from '@/records/values'
import { type Account, findAccount, newAccount } from '../accounts'
import { paged, refusal, success } from '../answers'
import { setPassword } from '../passwords'
import { placeCodes } from '../place'
import { readSentAccount } from '../rows/sentAccount'
import { isInScope, userOf } from '../scope'
import type { Fields, ServerState } from '../state'
import { serverTime } from '../time'

const SEARCHED = [
  'full_name',
  'username',
  'email',
  'phone',
  'role_key',
  'poe_code',
  'district_code',
]

export function userRoutes(app: Hono, state: ServerState) {
  /** Ends the route unless the sender administers accounts. */
  function administratorOf(c: Context, body: Fields) {
    // Null keeps a body without a user apart from the list route, which leaves this argument out.
    const user = userOf(c, state, body.user_id ?? null)
    if (hasPermission('admin.users', user)) return user
    throw refusal(c, 403, 'Your role may not manage accounts.')
  }

  function accountManagedBy(c: Context, user: Account) {
    const account = findAccount(state.accounts, c.req.param('id'))
    if (!account) throw refusal(c, 404, 'Not found.')
    refuseUnmanaged(c, user, account)
    return account
  }

  /** The account as the body describes it, once nothing speaks against it. */
  function describedAccount(c: Context, body: Fields, user: Account, known?: Account) {
    const { person, password, details } = readSentAccount(c, state, body, !known)
    // A new account gets the highest id plus one: after 1, 5 and 8 comes 9.
    const id = Number(known?.id ?? Math.max(...state.accounts.map(({ id }) => Number(id))) + 1)
    const account = { ...newAccount(id, person), ...details, updated_at: serverTime() }
    refuseUnmanaged(c, user, account)
    // The account being edited is skipped, or it could not keep its own username.
    if (state.accounts.some(other => other !== known && other.username === account.username)) {
      throw refusal(c, 409, 'This username is already in use.')
    }
    // This waits until every check has passed, so a refused request changes no password. An edit
    // without one skips it.
    if (password) setPassword(state, account, password)
    return account
  }

  app.get('/users', c => {
    const user = userOf(c, state)
    const { role_key, poe_code, search } = c.req.query()
    const sought = trimmedText(search).toLowerCase()
    // Scope is tested both ways, which shows the accounts in the user's area and also those whose
    // area includes the user's. An empty search is contained in every text and so excludes nobody.
    // The filter copies the array, so the sort leaves the stored order alone.
    const items = state.accounts
      .filter(
        account =>
          (isInScope(user, placeCodes(account)) || isInScope(account, placeCodes(user))) &&
          (!role_key || account.role_key === canonicalRole(role_key)) &&
          (!poe_code || account.poe_code === poe_code) &&
          SEARCHED.some(field => trimmedText(account[field]).toLowerCase().includes(sought)),
      )
      .sort((a, b) => a.full_name.localeCompare(b.full_name))
    return success(c, paged(c, items))
  })

  app.post('/users', async c => {
    const body = await c.req.json<Fields>()
    const described = describedAccount(c, body, administratorOf(c, body))
    // On creation both times are the same.
    const account = { ...described, created_at: described.updated_at }
    state.accounts.push(account)
    return success(c, account)
  })

  app.patch('/users/:id', async c => {
    const body = await c.req.json<Fields>()
    const user = administratorOf(c, body)
    const known = accountManagedBy(c, user)
    // The described account is built anew, so these two values are saved here and written back
    // last.
    const { created_at, last_login_at } = known
    // The description is complete before the assignment begins, so a refusal leaves the account as
    // it was. Assigning into the stored object keeps its place in the list.
    Object.assign(known, describedAccount(c, body, user, known), { created_at, last_login_at })
    return success(c, known)
  })

  app.patch('/users/:id/status', async c => {
    const body = await c.req.json<Fields>()
    const account = accountManagedBy(c, administratorOf(c, body))
    Object.assign(account, { is_active: isFlagSet(body.is_active), updated_at: serverTime() })
    return success(c, account)
  })
}

/**
 * A role that is not recognised ranks as 0.
 */
const rankOf = ({ role_key }: Account) => (isRole(role_key) ? ROLE_RANK[role_key] : 0)

function refuseUnmanaged(c: Context, user: Account, account: Account) {
  // Equal ranks pass, so administrators can manage their peers within their area.
  if (rankOf(account) > rankOf(user)) throw refusal(c, 403, 'This role ranks above your own.')
  if (!isInScope(user, placeCodes(account))) {
    throw refusal(c, 403, 'This account belongs to another area.')
  }
}
