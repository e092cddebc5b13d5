/*
 * Ranks the levels at which a contact is alerted and ties administrator roles to them. One ordered
 * list supplies both the display data and the rank, so moving an entry changes how contacts are
 * sorted. A separate map by role tells which levels a role may keep and at which one it stands,
 * with a fall-back for roles outside it.
 */
import type { AuthSession } from '@/records/access/session'
import type { RoleTone } from '../roleTone'

interface ContactLevel {
  level: string
  tone: RoleTone
  hint: string
}

/** In the order in which an alert escalates. */
export const CONTACT_LEVELS: readonly ContactLevel[] = [
  { level: 'POE', tone: 'brand', hint: 'Gets alerted when this specific POE raises an alert.' },
  {
    level: 'DISTRICT',
    tone: 'info',
    hint: 'Gets alerted for any alert escalated to District level.',
  },
  { level: 'PHEOC', tone: 'pheoc', hint: 'Gets alerted for any alert escalated to PHEOC level.' },
  { level: 'NATIONAL', tone: 'national', hint: 'Gets alerted for any alert escalated nationally.' },
  { level: 'WHO', tone: 'warning', hint: 'Gets Tier-1 IHR notifications only (WHO contacts).' },
]

/** The levels that an administrator keeps, and the one at which the role itself stands. */
const CONTACT_LEVELS_BY_ROLE = new Map([
  ['NATIONAL_ADMIN', { own: 'NATIONAL', allowed: ['POE', 'DISTRICT', 'PHEOC', 'NATIONAL', 'WHO'] }],
  ['PHEOC_OFFICER', { own: 'PHEOC', allowed: ['POE', 'DISTRICT', 'PHEOC'] }],
  ['DISTRICT_SUPERVISOR', { own: 'DISTRICT', allowed: ['POE', 'DISTRICT'] }],
  ['POE_ADMIN', { own: 'POE', allowed: ['POE'] }],
])

type RoleHolder = Pick<AuthSession, 'role_key'>

/**
 * An empty list for a role outside the map, which useRosterFilters takes as not being an
 * administrator.
 */
export const allowedLevels = ({ role_key }: RoleHolder) =>
  CONTACT_LEVELS_BY_ROLE.get(role_key ?? '')?.allowed ?? []

export const levelOfRole = ({ role_key }: RoleHolder) =>
  CONTACT_LEVELS_BY_ROLE.get(role_key ?? '')?.own ?? 'POE'

/** From 0; -1 for a level that is not known. */
export const levelRank = (level: string) => CONTACT_LEVELS.findIndex(known => known.level === level)

/**
 * Undefined for an unknown level, since its rank of -1 points at no entry.
 */
export const findLevel = (level: string) => CONTACT_LEVELS[levelRank(level)]
