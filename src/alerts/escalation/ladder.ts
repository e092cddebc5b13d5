/*
 * Places an alert on the four levels from point of entry to nation, and tells its next step, who
 * may act on it and which area a user sees. The step follows from level and status, and below
 * national level its hours come from the alert's own time targets. Roles are looked up in tables
 * built once when the module loads, and an unknown role or level gets a fallback and not an error.
 */
import { ROUTED_LEVEL_ROLES } from '@/records/access/permissions'
import { type MaybeUser, POE_LEVEL_ROLES } from '@/records/access/roles'
import type { ServerAlertRow } from '@/records/kinds/alert'
import type { RoutingLevel } from '@/records/kinds/codes'
import { t, tf } from '@/shell/language/translate'
import { hoursText, slaTargetsFor } from './timeliness'

type MaybeAlert = ServerAlertRow | null | undefined

/**
 * From lowest to highest; the order must stay, since ladderIndex returns positions in it.
 */
export const ESCALATION_LEVELS: readonly RoutingLevel[] = ['POE', 'DISTRICT', 'PHEOC', 'NATIONAL']

const ESCALATION_TIMINGS = { national_to_who_hrs: 24 }

/** Unlike the rights of `canActOnAlert`, nobody is named for an alert at its point of entry. */
const LEVEL_ACTORS = new Map(
  Object.entries(ROUTED_LEVEL_ROLES).filter(([level]) => level !== 'POE'),
)

const POE_SCOPE = { kind: 'POE', label: 'POE', field: 'poe_code' } as const

const ROLE_SCOPES = new Map<unknown, RoleScopeRow>([
  ['NATIONAL_ADMIN', { kind: 'COUNTRY', label: 'National', field: 'country_code' }],
  ['PHEOC_OFFICER', { kind: 'PHEOC', label: 'PHEOC', field: 'pheoc_code' }],
  ['DISTRICT_SUPERVISOR', { kind: 'DISTRICT', label: 'District', field: 'district_code' }],
  ...POE_LEVEL_ROLES.map(role => [role, POE_SCOPE] as const),
])

export interface AlertRoleScope {
  kind: 'COUNTRY' | 'PHEOC' | 'DISTRICT' | 'POE' | 'UNKNOWN'
  label: string
  code: string | null
  role: string
}

interface RoleScopeRow extends Pick<AlertRoleScope, 'kind' | 'label'> {
  field: 'country_code' | 'pheoc_code' | 'district_code' | 'poe_code'
}

export interface EscalationStep {
  target: 'PHEOC' | 'NATIONAL' | 'WHO' | 'CLOSE' | null
  /** From the alert's creation, not from now. */
  within_hrs: number | null
  note: string
}

/** The alert's place in `ESCALATION_LEVELS`. */
export function ladderIndex(alert: MaybeAlert) {
  // An empty level falls through to that of the current owner. If neither is known the search
  // gives −1, which is lifted to 0, the point of entry.
  const level = String(alert?.routed_to_level || alert?.current_owner_level).toUpperCase()
  const steps: readonly string[] = ESCALATION_LEVELS
  return Math.max(steps.indexOf(level), 0)
}

export function nextEscalationStep(alert: MaybeAlert): EscalationStep {
  const noStep = { target: null, within_hrs: null, note: '' }
  if (!alert || alert.status === 'CLOSED') {
    return { ...noStep, note: t('Nothing more to do: the alert is closed.') }
  }
  const level = alert.routed_to_level
  if (!level || !ESCALATION_LEVELS.includes(level)) return noStep
  // Comes before the check for acknowledgement, so a national alert has this step in both states.
  if (level === 'NATIONAL') {
    const note = t(
      'If the disease must always be reported, or two of the four questions are answered yes, the national focal point reports to the World Health Organization within 24 h.',
    )
    return { target: 'WHO', within_hrs: ESCALATION_TIMINGS.national_to_who_hrs, note }
  }
  // At high risk, detect is 24 and respond 360, which the notes word as "24 h" and "15 days".
  const { detect, respond } = slaTargetsFor(alert)
  if (alert.status === 'ACKNOWLEDGED') {
    const time = hoursText(respond)
    const note = tf('Finish the response and close the alert within {time}.', { time })
    return { target: 'CLOSE', within_hrs: respond, note }
  }
  const time = hoursText(detect)
  if (level === 'PHEOC') {
    const note = tf('Pass to national level if nobody has acknowledged within {time}.', { time })
    return { target: 'NATIONAL', within_hrs: detect, note }
  }
  // Point of entry and district both pass on to the province; the district is not a step in
  // between.
  const note = tf('Pass to the province if nobody has acknowledged within {time}.', { time })
  return { target: 'PHEOC', within_hrs: detect, note }
}

/** The area whose alerts the list shows to a user. */
export function alertRoleScope(user: MaybeUser): AlertRoleScope {
  const role = user?.role_key ?? ''
  const scope = ROLE_SCOPES.get(role)
  if (!scope) return { kind: 'UNKNOWN', label: t('Limited scope'), code: null, role }
  // An empty code becomes null, so callers have a single value to test for.
  return { kind: scope.kind, label: t(scope.label), code: user?.[scope.field] || null, role }
}

/** For the list's line on who may act; buttons go by `canActOnAlert`. */
export function canActAtLevel(user: MaybeUser, alert: MaybeAlert) {
  // A missing level, an unknown one and the point of entry all end in an empty list, so nobody may
  // act.
  const actors = LEVEL_ACTORS.get(alert?.routed_to_level ?? '') ?? []
  return actors.some(role => role === user?.role_key)
}
