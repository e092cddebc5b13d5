import type { Context } from 'hono'
import { isNationalAdmin } from '@/records/access/roles'
import type { PoeRow } from '@/reference/poeBundle'
import { type Account, findAccount } from './accounts'
import { refusal } from './answers'
import type { Place } from './place'
import { findById, rowsOf, type ServerState } from './state'

/** Who asks: the query's `user_id`, or the id given. Ends the route with a 401 for a stranger. */
export function userOf(c: Context, state: ServerState, id: unknown = c.req.query('user_id')) {
  const user = findAccount(state.accounts, id)
  if (!user) throw refusal(c, 401, 'Unknown user.')
  return user
}

/** Whether a place lies in the area that the user answers for. */
export function isInScope(user: Account, place: Partial<Place>) {
  if (isNationalAdmin(user)) return true
  if (user.poe_code) return place.poe_code === user.poe_code
  if (user.district_code) return place.district_code === user.district_code
  return Boolean(user.pheoc_code) && place.pheoc_code === user.pheoc_code
}

/** As `isInScope`; a national administrator may ask for a part of the nation. */
function askedScope(c: Context, user: Account) {
  if (!isNationalAdmin(user)) return (place: Partial<Place>) => isInScope(user, place)
  const { scope_pheoc, scope_district, scope_poe } = c.req.query()
  return (place: Partial<Place>) =>
    (!scope_pheoc || place.pheoc_code === scope_pheoc) &&
    (!scope_district || place.district_code === scope_district) &&
    (!scope_poe || place.poe_code === scope_poe)
}

export function postsInScope(c: Context, state: ServerState, user = userOf(c, state)): PoeRow[] {
  const isAsked = askedScope(c, user)
  return state.poeBundle.poes.filter(({ province, district, poe_code }) =>
    isAsked({ pheoc_code: province, district_code: district, poe_code }),
  )
}

/** The rows of a table that the asking user may see, in a list of its own. */
export function rowsInScope<Table extends string>(
  c: Context,
  state: ServerState,
  table: Table,
  user = userOf(c, state),
) {
  return rowsOf(state, table).filter(askedScope(c, user))
}

interface Search {
  /** The answer for a row of another area: 403 admits that it exists, 404 does not. */
  outside: 403 | 404
  /** The path's `:id` unless given. */
  id?: unknown
  /** The query's user unless given. */
  user?: Account
}

/** The row with a server id. Ends the route with a 404 when there is none. */
export function findInScope<Table extends string>(
  c: Context,
  state: ServerState,
  table: Table,
  { outside, id = c.req.param('id'), user = userOf(c, state) }: Search,
) {
  const row = findById(state, table, id)
  if (row && isInScope(user, row)) return row
  if (row && outside === 403) throw refusal(c, 403, 'This record belongs to another area.')
  throw refusal(c, 404, 'Not found.')
}
