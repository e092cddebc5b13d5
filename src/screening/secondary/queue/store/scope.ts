/*
 * Decides which referrals belong to a user, by country and by post. Listing is the strict test and
 * counting the wider one; both depend on whether the role has wide scope. Countries are compared
 * through alias groups, because rows and users may spell the same country differently.
 */
import type { SessionUser } from '@/records/access/session'
import { tenantCountryCode } from '@/records/countryRules'
import { upperKey } from '@/shell/wording'

/** @english */
const COUNTRY_ALIAS_GROUPS = [
  ['QU', 'QUS', 'SALDOVA'],
  ['QV', 'QVK', 'KAVELIA'],
  ['QW', 'QWB', 'BRENNIA'],
]

const WIDE_SCOPE_ROLES = ['NATIONAL_ADMIN', 'PHEOC_OFFICER', 'DISTRICT_SUPERVISOR']

export function sameCountry(one: unknown, other: unknown): boolean {
  const [a, b] = [upperKey(one), upperKey(other)]
  // A missing country matches nothing, not even another missing one.
  if (!a || !b) return false
  // QVK and KAVELIA match through the second group.
  return a === b || COUNTRY_ALIAS_GROUPS.some(names => names.includes(a) && names.includes(b))
}

interface Placed {
  country_code: string | null
  poe_code: string | null
}

const isWideScope = (user: SessionUser) => WIDE_SCOPE_ROLES.includes(user.role_key ?? '')

export function isOfUsersCountry({ country_code }: Placed, user: SessionUser) {
  const own = user.country_code || tenantCountryCode()
  return country_code === own || sameCountry(country_code, own)
}

/** Whether the user's queue lists a referral of this place. */
export function isListedFor(place: Placed, user: SessionUser): boolean {
  // Without wide scope, a user who has no post is listed nothing, though `isCountedFor` counts
  // every row for the same user.
  if (!isWideScope(user)) return Boolean(user.poe_code) && place.poe_code === user.poe_code
  // A row without a country is still listed if it names a post.
  return place.country_code ? isOfUsersCountry(place, user) : Boolean(place.poe_code)
}

/** The wider scope of the counters and of the search for duplicates. */
export function isCountedFor(place: Placed, user: SessionUser): boolean {
  return isWideScope(user) || !user.poe_code || place.poe_code === user.poe_code
}
