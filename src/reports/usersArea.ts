import { isNationalAdmin, userScope } from '@/records/access/roles'
import type { AuthSession } from '@/records/access/session'
import { looseText } from '@/records/values'

/** Where a report's row was recorded; empty where the record does not tell. */
export interface Placed {
  poe: string
  district: string
  province: string
}

export function placesOf(record: { [field: string]: unknown }): Placed {
  return {
    poe: looseText(record.poe_code),
    district: looseText(record.district_code),
    province: looseText(record.pheoc_code || record.province_code),
  }
}

/**
 * Those of the user's own area: the phone also holds what others have read on it. A row that tells no
 * district or province counts in each.
 */
export function rowsOfUser<Row extends Placed>(rows: readonly Row[], user: AuthSession) {
  const own = !isNationalAdmin(user) && user.poe_code
  if (own) return rows.filter(({ poe }) => poe === own)
  const { level, code } = userScope(user)
  const area = level === 'DISTRICT' ? 'district' : level === 'PHEOC' && 'province'
  return area && code ? rows.filter(row => !row[area] || row[area] === code) : rows
}
