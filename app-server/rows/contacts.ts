import type { Account } from '../accounts'
import type { Place } from '../place'
import { isInScope } from '../scope'

/** From the lowest level up. */
const LEVELS = ['POE', 'DISTRICT', 'PHEOC', 'NATIONAL', 'WHO']

const HIGHEST_LEVEL = new Map([
  ['POE_ADMIN', 'POE'],
  ['DISTRICT_SUPERVISOR', 'DISTRICT'],
  ['PHEOC_OFFICER', 'PHEOC'],
  ['NATIONAL_ADMIN', 'WHO'],
])

/** Administrators keep the contacts of their own area, up to their own level. */
export function mayKeepContact(user: Account, place: Partial<Place>, level: unknown) {
  const highest = LEVELS.indexOf(HIGHEST_LEVEL.get(user.role_key ?? '') ?? '')
  return isInScope(user, place) && LEVELS.slice(0, highest + 1).includes(String(level))
}
