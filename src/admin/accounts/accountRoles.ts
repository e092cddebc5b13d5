/*
 * Answers what the account screens ask about a role: its wording, its colour tone, the places it
 * needs and the features it brings. Label, tone and scope come from maps keyed by the role's code,
 * while the feature comparison runs over the permission matrix. A role that the editor does not
 * offer still gets an answer everywhere: its bare code, a neutral tone, or no required place.
 */
import { hasPermission, PERMISSION_MATRIX } from '@/records/access/permissions'
import { t } from '@/shell/language/translate'
import { type RoleTone, SUPERVISOR_TONES } from '../roleTone'

/** The roles that the editor offers. An account that holds another keeps it. */
export const USER_ROLE_OPTIONS = [
  {
    value: 'SCREENER',
    label: 'Screener',
    chip: 'Screener',
    scope: 'POE — primary & secondary screening',
    note: 'POE screener — requires Provincial PHEOC, district, and POE assignment.',
  },
  {
    value: 'DISTRICT_SUPERVISOR',
    label: 'District Supervisor',
    chip: 'District',
    scope: 'District — monitors all POEs in district',
    note: 'Monitors all POEs in a district — requires Provincial PHEOC + district only.',
  },
  {
    value: 'PHEOC_OFFICER',
    label: 'PHEOC Officer',
    chip: 'PHEOC',
    scope: 'Provincial PHEOC — monitors all districts',
    note: 'Monitors all districts in Provincial PHEOC — requires Provincial PHEOC only.',
  },
  {
    value: 'NATIONAL_ADMIN',
    label: 'National Admin',
    chip: 'National',
    scope: 'National — full system access',
    note: 'Full national access — no geographic assignment required.',
  },
]

const USER_ROLE_LABELS = new Map(USER_ROLE_OPTIONS.map(({ value, label }) => [value, label]))
/**
 * Later entries win in a Map, so a tone in SUPERVISOR_TONES would replace the one given here for
 * the same role.
 */
const ROLE_TONES = new Map<string, RoleTone>([['SCREENER', 'success'], ...SUPERVISOR_TONES])

export function userRoleLabel(role: string) {
  const label = USER_ROLE_LABELS.get(role)
  return label ? t(label) : role || '—'
}

export const userRoleTone = (role: string) => ROLE_TONES.get(role) ?? 'neutral'

type ScopeField = 'province_or_pheoc' | 'district_code' | 'poe_code'

const AT_A_POE: ScopeField[] = ['province_or_pheoc', 'district_code', 'poe_code']

/**
 * Covers more roles than the editor offers, because an account keeps such a role and its form is
 * still checked. NATIONAL_ADMIN has no entry and so requires no place.
 */
const ROLE_REQUIRED_SCOPE = new Map<string, ScopeField[]>([
  ['SCREENER', AT_A_POE],
  ['POE_PRIMARY', AT_A_POE],
  ['POE_SECONDARY', AT_A_POE],
  ['POE_DATA_OFFICER', AT_A_POE],
  ['POE_ADMIN', AT_A_POE],
  ['DISTRICT_SUPERVISOR', ['province_or_pheoc', 'district_code']],
  ['PHEOC_OFFICER', ['province_or_pheoc']],
])

export function roleRequires(role: string, field: ScopeField) {
  return ROLE_REQUIRED_SCOPE.get(role)?.includes(field) ?? false
}

function featureName(feature: string) {
  // A run of separators becomes one space before the capitals are set: 'admin--users' gives 'Admin
  // Users'.
  return feature.replace(/[-_.]+/g, ' ').replace(/\b\w/g, letter => letter.toUpperCase())
}

/** The features that a change of role gives and takes; null when the role does not change. */
export function roleDelta(from: string, to: string) {
  if (!from || !to || from === to) return null
  // Called with the roles in both orders, so what one direction gains is exactly what the other
  // loses.
  const onlyOf = (holder: string, other: string) =>
    Object.keys(PERMISSION_MATRIX)
      .filter(feature => hasPermission(feature, { role_key: holder }))
      .filter(feature => !hasPermission(feature, { role_key: other }))
      .map(featureName)
  return { gained: onlyOf(to, from), lost: onlyOf(from, to) }
}
