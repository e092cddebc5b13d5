import { isRecord } from '../guards'
import type { SessionUser } from './session'

export const ROLES = {
  NATIONAL_ADMIN: 'NATIONAL_ADMIN',
  PHEOC_OFFICER: 'PHEOC_OFFICER',
  DISTRICT_SUPERVISOR: 'DISTRICT_SUPERVISOR',
  POE_ADMIN: 'POE_ADMIN',
  POE_PRIMARY: 'POE_PRIMARY',
  POE_SECONDARY: 'POE_SECONDARY',
  POE_DATA_OFFICER: 'POE_DATA_OFFICER',
  SCREENER: 'SCREENER',
} as const

export type Role = keyof typeof ROLES

/** Role keys that older server records still carry. */
export const ROLE_ALIASES: ReadonlyMap<string, Role> = new Map([['POE_OFFICER', 'SCREENER']])

export const ROLE_RANK: Readonly<Record<Role, number>> = {
  NATIONAL_ADMIN: 5,
  PHEOC_OFFICER: 4,
  DISTRICT_SUPERVISOR: 3,
  POE_ADMIN: 2,
  POE_PRIMARY: 1,
  POE_SECONDARY: 1,
  POE_DATA_OFFICER: 1,
  SCREENER: 1,
}

export const POE_LEVEL_ROLES: readonly Role[] = [
  'POE_ADMIN',
  'POE_PRIMARY',
  'POE_SECONDARY',
  'POE_DATA_OFFICER',
  'SCREENER',
]
export const FRONTLINE_ROLES: readonly Role[] = [
  'POE_PRIMARY',
  'POE_SECONDARY',
  'SCREENER',
  'POE_ADMIN',
]
export const SUPERVISOR_ROLES: readonly Role[] = [
  'POE_ADMIN',
  'DISTRICT_SUPERVISOR',
  'PHEOC_OFFICER',
]

/** Whoever is signed in, if anybody is. */
export type MaybeUser = SessionUser | null | undefined

export function isRole(key: string | null | undefined): key is Role {
  return typeof key === 'string' && Object.hasOwn(ROLES, key)
}

/** The current key of a role. Only an old key is looked up loosely; any other comes back as it is. */
export function canonicalRole(roleKey: string | null | undefined): string | null {
  const wanted = String(roleKey ?? '')
    .trim()
    .toUpperCase()
  return ROLE_ALIASES.get(wanted) ?? roleKey ?? null
}

function currentRole(user: MaybeUser): Role | null {
  const role = canonicalRole(user?.role_key)
  return isRole(role) ? role : null
}

/** The same record when its role key is current, else a copy that remembers the server's key. */
export function applyRoleAlias<T>(user: T): T {
  if (!isRecord(user) || typeof user.role_key !== 'string') return user
  const role = canonicalRole(user.role_key)
  if (role === user.role_key) return user
  return { ...user, role_key: role, server_role_key: user.server_role_key || user.role_key }
}

export function isNationalAdmin(user: MaybeUser): boolean {
  return user?.role_key === ROLES.NATIONAL_ADMIN
}

export function isPoeAdminOrAbove(user: MaybeUser): boolean {
  const role = currentRole(user)
  return role !== null && ROLE_RANK[role] >= ROLE_RANK.POE_ADMIN
}

export function isPoeLevelRole(user: MaybeUser): boolean {
  const role = currentRole(user)
  return role !== null && POE_LEVEL_ROLES.includes(role)
}

export interface UserScope {
  level: 'NONE' | 'NATIONAL' | 'PHEOC' | 'DISTRICT' | 'POE' | 'UNKNOWN'
  /** The place code of that level. */
  code: string | null
  label: string
}

/** Where a user stands in the hierarchy of point of entry, district, PHEOC and nation. */
export function userScope(user: MaybeUser): UserScope {
  if (!user?.role_key) return { level: 'NONE', code: null, label: 'No scope' }
  switch (currentRole(user)) {
    case 'NATIONAL_ADMIN':
      return { level: 'NATIONAL', code: user.country_code || null, label: 'National' }
    case 'PHEOC_OFFICER':
      return {
        level: 'PHEOC',
        code: user.pheoc_code || user.province_code || null,
        label: 'PHEOC / Province',
      }
    case 'DISTRICT_SUPERVISOR':
      return { level: 'DISTRICT', code: user.district_code || null, label: 'District' }
    case null:
      return { level: 'UNKNOWN', code: null, label: user.role_key }
    default:
      return { level: 'POE', code: user.poe_code || null, label: 'POE' }
  }
}
