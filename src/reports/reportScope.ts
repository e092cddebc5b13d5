import { isNationalAdmin } from '@/records/access/roles'
import type { AuthSession } from '@/records/access/session'

// Both are English, for the PDF; a screen shows them through `tKnown`.
export const ALL_POES = 'All POEs'
export const POE_NOT_NAMED = 'Point of entry not named'

/** The place that a report is about. */
export interface ReportScope {
  level: 'NATIONAL' | 'POE'
  label: string
}

/** An officer of one point of entry counts only its records; anybody else all that the phone holds. */
export function rowsOfUser<Row extends { poe: string }>(rows: readonly Row[], user: AuthSession) {
  const own = !isNationalAdmin(user) && user.poe_code
  return own ? rows.filter(({ poe }) => poe === own) : rows
}

/** The points of entry that these rows come from. */
export function poesOf(rows: readonly { poe: string }[]) {
  return [...new Set(rows.map(({ poe }) => poe))].filter(Boolean)
}
