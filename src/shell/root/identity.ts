/*
 * Turns the signed-in user's session into the short texts that say who they are: a name, a role
 * and a place. Missing details fall through to the next best one, so a sparse session still gives
 * a string.
 */
import type { AuthSession } from '@/records/access/session'
import { t } from '@/shell/language/translate'

/**
 * A role that is not listed here is shown by its bare key, untranslated.
 */
const MENU_ROLE_LABELS = new Map([
  ['POE_PRIMARY', 'Primary Officer'],
  ['POE_SECONDARY', 'Secondary Officer'],
  ['POE_DATA_OFFICER', 'Data Officer'],
  ['POE_ADMIN', 'POE Admin'],
  ['DISTRICT_SUPERVISOR', 'District Supervisor'],
  ['PHEOC_OFFICER', 'PHEOC Officer'],
  ['NATIONAL_ADMIN', 'National Admin'],
  ['SCREENER', 'Screener'],
])

export function displayName({ full_name, name, username }: AuthSession): string {
  return full_name ?? name ?? username ?? 'User'
}

export function menuRoleLabel({ role_key: key }: AuthSession): string {
  const label = MENU_ROLE_LABELS.get(key ?? '')
  return label ? t(label) : (key ?? '')
}

/** The narrowest place that a user belongs to. */
export function scopeLine(user: AuthSession): string {
  // Ordered from narrow to wide, as the first code that is neither missing nor empty wins: a user
  // with only a district and a country gets the district.
  const places: [level: string, code: string | null | undefined][] = [
    ['POE', user.poe_code],
    ['District', user.district_code],
    ['PHEOC', user.pheoc_code],
    ['Province', user.province_code],
    ['Country', user.country_code],
  ]
  const place = places.find(([, code]) => code)
  return place ? `${t(place[0])} · ${place[1]}` : ''
}
