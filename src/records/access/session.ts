import { isRecord } from '../guards'
import { parseJson, sessionStore } from '../keyValueStorage'

export const AUTH_KEY = 'AUTH_DATA'

export interface UserAssignment {
  country_code: string | null
  province_code: string | null
  pheoc_code: string | null
  district_code: string | null
  poe_code: string | null
  is_primary: boolean | number
  is_active: boolean | number
}

/** What a role may do, by the flag's name. */
export type PermissionFlags = Record<string, boolean>

/** What the application reads of the signed-in user; the server's other fields stay as they came. */
export interface SessionUser {
  id?: number | string | null
  role_key?: string | null
  server_role_key?: string | null
  full_name?: string | null
  name?: string | null
  username?: string | null
  email?: string | null
  phone?: string | null
  country_code?: string | null
  province_code?: string | null
  pheoc_code?: string | null
  district_code?: string | null
  poe_code?: string | null
  province_name?: string | null
  pheoc_name?: string | null
  district_name?: string | null
  poe_name?: string | null
  is_active?: boolean
  assignment?: UserAssignment | null
  all_assignments?: UserAssignment[]
  _permissions?: PermissionFlags
  _logged_in_at?: string
  _server_key?: string
  _offline_login?: boolean
  [field: string]: unknown
}

/** A user whose sign-in succeeded: such a record always has an id. */
export type AuthSession = SessionUser & { id: number | string }

/** The signed-in user as the session holds it now, or null when nobody is signed in. */
export function readSession(): AuthSession | null {
  const stored = parseJson(sessionStore.get(AUTH_KEY))
  return isRecord(stored) && stored.id ? (stored as AuthSession) : null
}
