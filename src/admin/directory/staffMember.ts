/*
 * Reads staff accounts from server rows and turns them into the texts and tones that the directory
 * shows. A row passes through readStaffMember first, and the helpers then work on the typed
 * result, each with a fall-back for fields that are empty or roles that are not listed.
 */
import { buildSettings } from '@/buildSettings'
import { flag, row, texts } from '@/records/rowReader'
import { t } from '@/shell/language/translate'
import { dialableNumber } from '@/shell/links'
import { dotted } from '@/shell/wording'
import { type RoleTone, SUPERVISOR_TONES } from '../roleTone'

export const readStaffMember = row({
  ...texts('id', 'full_name', 'name', 'username', 'role_key', 'phone', 'email'),
  ...texts('country_code', 'province_code', 'pheoc_code', 'district_code', 'poe_code'),
  ...texts('created_at', 'updated_at'),
  is_active: flag,
})

/** An account as the directory lists it. */
export type StaffMember = ReturnType<typeof readStaffMember>

const DIRECTORY_ROLE_LABELS = new Map([
  ['NATIONAL_ADMIN', 'National Admin'],
  ['PHEOC_OFFICER', 'PHEOC Officer'],
  ['DISTRICT_SUPERVISOR', 'District Supervisor'],
  ['POE_ADMIN', 'POE Admin'],
  ['POE_OFFICER', 'POE Officer'],
  ['DATA_OFFICER', 'Data Officer'],
])

const ROLE_TONES = new Map<string, RoleTone>([
  ...SUPERVISOR_TONES,
  ['POE_ADMIN', 'info'],
  ['POE_OFFICER', 'success'],
])

export const displayName = ({ full_name, name, username }: StaffMember) =>
  full_name || name || username

export function roleName({ role_key }: StaffMember) {
  const label = DIRECTORY_ROLE_LABELS.get(role_key)
  // A role without a label is shown by its bare key, untranslated.
  return label ? t(label) : role_key
}

export const roleTone = ({ role_key }: StaffMember) => ROLE_TONES.get(role_key) ?? 'neutral'

/** The two narrowest places that somebody works at. */
export function scopeLine(member: StaffMember) {
  // Narrowest first, so the first two that are filled in win; the country appears only when all
  // four are empty.
  const places = [member.poe_code, member.district_code, member.pheoc_code, member.province_code]
  return dotted(...places.filter(Boolean).slice(0, 2)) || member.country_code || '—'
}

/** A number of the home country in groups; any other as it is dialled. */
export function shownNumber(phone: string, callingCode = buildSettings.homeCallingCode) {
  const number = dialableNumber(phone)
  // Without a calling code the prefix would be a bare plus, which numbers of other countries start
  // with too.
  if (!callingCode || !number.startsWith(`+${callingCode}`)) return number
  // Fits exactly a plus and twelve digits: '+210971234567' becomes '+210 97 123 4567'. A number of
  // another length does not match and comes back unchanged.
  return number.replace(/^(.{4})(..)(...)(.{4})$/, '$1 $2 $3 $4')
}
