import { isRole, type Role } from '@/records/access/roles'
import type { PermissionFlags } from '@/records/access/session'

const SUPERVISORS: readonly Role[] = [
  'NATIONAL_ADMIN',
  'PHEOC_OFFICER',
  'DISTRICT_SUPERVISOR',
  'POE_ADMIN',
]
const REPORTERS: readonly Role[] = [...SUPERVISORS, 'POE_DATA_OFFICER']
const CASE_WORKERS: readonly Role[] = [...REPORTERS, 'POE_SECONDARY']
const EVERYONE: readonly Role[] = [...CASE_WORKERS, 'POE_PRIMARY', 'SCREENER']

/** Who holds which flag. The flags are stored, and shown on the profile, in this order. */
const FLAG_HOLDERS: Readonly<Record<string, readonly Role[]>> = {
  can_do_primary_screening: [...REPORTERS, 'POE_PRIMARY', 'SCREENER'],
  can_do_secondary_screening: CASE_WORKERS,
  can_submit_aggregated: REPORTERS,
  can_manage_users: SUPERVISORS,
  can_view_all_poe_data: EVERYONE,
  can_view_district_data: ['NATIONAL_ADMIN', 'PHEOC_OFFICER', 'DISTRICT_SUPERVISOR'],
  can_view_province_data: ['NATIONAL_ADMIN', 'PHEOC_OFFICER'],
  can_view_national_data: ['NATIONAL_ADMIN'],
  can_manage_poes: SUPERVISORS,
  can_acknowledge_alerts: CASE_WORKERS,
  can_close_notifications: EVERYONE,
}

/** What a session tells of its user's role. Menus and routes ask `hasPermission` instead. */
export function permissionFlagsForRole(roleKey: string | null | undefined): PermissionFlags {
  return Object.fromEntries(
    Object.entries(FLAG_HOLDERS).map(([flag, holders]) => [
      flag,
      isRole(roleKey) && holders.includes(roleKey),
    ]),
  )
}
