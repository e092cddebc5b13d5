import { isNationalAdmin } from '@/records/access/roles'
import type { AuthSession } from '@/records/access/session'
import { isPlaceName } from '@/shell/wording'

// Both are English, for the PDF; a screen shows them through `tKnown`.
export const ALL_POES = 'All POEs'
export const POE_NOT_NAMED = 'Point of entry not named'

export const SCOPE_LEVELS = {
  NATIONAL: 'National',
  PROVINCE: 'Province',
  DISTRICT: 'District',
  POE: 'POE',
}

/** The place that a report is about. */
export interface ReportScope {
  level: keyof typeof SCOPE_LEVELS
  label: string
}

const nameOrCode = (...texts: (string | null | undefined)[]) =>
  texts.find(isPlaceName) ?? texts.find(Boolean)

/** What somebody without a point of entry answers for. */
export function areaOfUser(user: AuthSession): ReportScope {
  const { role_key, district_name, district_code } = user
  const district = role_key !== 'PHEOC_OFFICER' && nameOrCode(district_name, district_code)
  const { province_name, pheoc_name, province_code, pheoc_code } = user
  const province = nameOrCode(province_name, pheoc_name, province_code, pheoc_code)
  if (!isNationalAdmin(user)) {
    if (district) return { level: 'DISTRICT', label: district }
    if (province) return { level: 'PROVINCE', label: province }
  }
  return { level: 'NATIONAL', label: 'Kavelia' }
}

/** The points of entry that these rows come from. */
export function poesOf(rows: readonly { poe: string }[]) {
  return [...new Set(rows.map(({ poe }) => poe))].filter(Boolean)
}
