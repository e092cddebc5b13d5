/*
 * Answers whether a user may use a feature or act on one particular alert, and which feature
 * guards a route. A permission check first maps an old role key to the current one, lets the
 * national administrator pass at once and looks the other roles up in a constant matrix. A route
 * name leads to a feature key that can be put to the same check. For an alert the matrix decides
 * first, and the level it is routed to can only narrow that answer. Nothing here changes state, so
 * calls may come in any order.
 */
import {
  canonicalRole,
  FRONTLINE_ROLES,
  isNationalAdmin,
  isRole,
  type MaybeUser,
  POE_LEVEL_ROLES,
  ROLES,
  type Role,
  SUPERVISOR_ROLES,
} from './roles'

/**
 * The star admits whoever holds a recognised role, not a user without one: hasPermission turns
 * away unknown roles before it looks at the list.
 */
type AllowedRoles = readonly (Role | '*')[]

const EVERYONE: AllowedRoles = ['*']
/** The national administrator passes before the matrix is read. */
const NATIONAL_ADMIN_ONLY: AllowedRoles = []
/**
 * POE_ADMIN comes in through both spreads, which does no harm because hasPermission only tests for
 * membership. The result is the same seven roles as in EVERY_LEVEL, all but the national
 * administrator.
 */
const FIELD_STAFF: AllowedRoles = [...FRONTLINE_ROLES, 'POE_DATA_OFFICER', ...SUPERVISOR_ROLES]
const EVERY_LEVEL: AllowedRoles = [...POE_LEVEL_ROLES, ...SUPERVISOR_ROLES]
/**
 * Narrower than SUPERVISOR_ROLES, which also holds POE_ADMIN: that role may not decide on alerts.
 */
const ALERT_DECIDERS: AllowedRoles = ['DISTRICT_SUPERVISOR', 'PHEOC_OFFICER']
const CASE_WORKERS: AllowedRoles = ['POE_SECONDARY', 'POE_DATA_OFFICER', ...SUPERVISOR_ROLES]
const REPORTERS: AllowedRoles = ['POE_DATA_OFFICER', ...SUPERVISOR_ROLES]

/** Who may use which feature. Screens that list features keep this order. */
export const PERMISSION_MATRIX = {
  dashboard: EVERYONE,
  sync: EVERYONE,
  directory: EVERYONE,
  'capabilities-help': EVERYONE,
  settings: EVERYONE,
  profile: EVERYONE,
  'alerts.matrix': EVERYONE,
  'screening.capture': FIELD_STAFF,
  'screening.records': EVERYONE,
  'screening.intelligence': EVERYONE,
  'secondary.queue': FIELD_STAFF,
  'secondary.records': EVERYONE,
  'followup.queue': FIELD_STAFF,
  'self.screening.view': EVERY_LEVEL,
  'alerts.active': EVERY_LEVEL,
  'alerts.intelligence': SUPERVISOR_ROLES,
  'alerts.history': SUPERVISOR_ROLES,
  'alerts.acknowledge': ALERT_DECIDERS,
  'alerts.escalate': ALERT_DECIDERS,
  'alerts.close': ALERT_DECIDERS,
  'alerts.reopen': ['PHEOC_OFFICER'],
  'alerts.comment': CASE_WORKERS,
  'alerts.evidence.upload': CASE_WORKERS,
  'alerts.followup.complete': CASE_WORKERS,
  'alerts.warroom': CASE_WORKERS,
  'alerts.mycases': CASE_WORKERS,
  'alerts.reassign': ALERT_DECIDERS,
  'alerts.outcome.record': ALERT_DECIDERS,
  'alerts.blocker.resolve': [...ALERT_DECIDERS, 'POE_SECONDARY', 'POE_DATA_OFFICER'],
  'alerts.breach.log': ALERT_DECIDERS,
  'alerts.close.override': NATIONAL_ADMIN_ONLY,
  'alerts.pheic.declare': NATIONAL_ADMIN_ONLY,
  'aggregated.reports': REPORTERS,
  'aggregated.history': REPORTERS,
  'admin.poes': NATIONAL_ADMIN_ONLY,
  'admin.diseases': NATIONAL_ADMIN_ONLY,
  'admin.aggregated.wizard': NATIONAL_ADMIN_ONLY,
  'admin.aggregated.templates': NATIONAL_ADMIN_ONLY,
  'admin.system': NATIONAL_ADMIN_ONLY,
  'admin.users': SUPERVISOR_ROLES,
  'admin.poe-contacts': ['POE_ADMIN', 'DISTRICT_SUPERVISOR'],
} as const satisfies Record<string, AllowedRoles>

/**
 * Drawn from the matrix keys, so a feature named in ROUTE_FEATURES without a matrix row fails to
 * compile.
 */
export type Feature = keyof typeof PERMISSION_MATRIX

/**
 * Own keys only: with the in operator, inherited names such as toString would pass as features and
 * the lookup would yield a function instead of a list.
 */
function isFeature(key: string): key is Feature {
  return Object.hasOwn(PERMISSION_MATRIX, key)
}

/** Whether a user may use a feature. A key outside the matrix is for the national administrator. */
export function hasPermission(feature: string, user: MaybeUser): boolean {
  const role = canonicalRole(user?.role_key)
  // Has to stand before the feature check, since this role passes even for keys without a row, and
  // the NATIONAL_ADMIN_ONLY list is empty.
  if (role === ROLES.NATIONAL_ADMIN) return true
  if (!isRole(role) || !isFeature(feature)) return false
  const allowed: AllowedRoles = PERMISSION_MATRIX[feature]
  return allowed.includes('*') || allowed.includes(role)
}

/** The feature that guards a route, by the route's name. Routes without a row are open to all. */
export const ROUTE_FEATURES: Readonly<Record<string, Feature>> = {
  Home: 'dashboard',
  Welcome: 'dashboard',
  PrimaryScreening: 'screening.capture',
  PrimaryScreeningRecords: 'screening.records',
  PrimaryScreeningReport: 'screening.records',
  ScreeningDashboard: 'screening.intelligence',
  NotificationsCenter: 'secondary.queue',
  SecondaryRecords: 'secondary.records',
  SecondaryScreening: 'secondary.records',
  SecondaryScreeningReport: 'secondary.records',
  FollowUpQueue: 'followup.queue',
  SelfScreeningList: 'self.screening.view',
  SelfScreenScan: 'self.screening.view',
  ActiveAlerts: 'alerts.active',
  AlertMatrix: 'alerts.matrix',
  AlertWarRoom: 'alerts.warroom',
  MyCases: 'alerts.mycases',
  AggregatedHub: 'aggregated.reports',
  AggregatedHistory: 'aggregated.history',
  AggregatedDataNew: 'aggregated.reports',
  AggregatedWizard: 'admin.aggregated.wizard',
  AggregatedTemplateAdmin: 'admin.aggregated.templates',
  PoeContactsAdmin: 'admin.poe-contacts',
  POEs: 'admin.poes',
  Users: 'admin.users',
  DiseaseInteligence: 'admin.diseases',
  SyncManagement: 'sync',
  Directory: 'directory',
  CapabilitiesHelp: 'capabilities-help',
  AppSettings: 'settings',
  CastrelModels: 'settings',
  PluginDiagnostics: 'settings',
  MyProfile: 'profile',
}

export function featureForRoute(routeName: string | null | undefined): Feature | null {
  if (!routeName || !Object.hasOwn(ROUTE_FEATURES, routeName)) return null
  return ROUTE_FEATURES[routeName] ?? null
}

/** Who may act on an alert, by the level it is routed to. */
export const ROUTED_LEVEL_ROLES: Readonly<Record<string, readonly Role[]>> = {
  POE: ['POE_ADMIN', 'DISTRICT_SUPERVISOR', 'PHEOC_OFFICER', 'NATIONAL_ADMIN'],
  DISTRICT: ['DISTRICT_SUPERVISOR', 'PHEOC_OFFICER', 'NATIONAL_ADMIN'],
  PHEOC: ['PHEOC_OFFICER', 'NATIONAL_ADMIN'],
  NATIONAL: ['NATIONAL_ADMIN'],
}

/** Whether a user may use an alert feature on this very alert; without one, on alerts at all. */
export function canActOnAlert(
  feature: string,
  user: MaybeUser,
  alert?: { routed_to_level?: string | null } | null,
): boolean {
  // The matrix comes first, so a routed level never grants a feature: POE_ADMIN stands in the POE
  // row, yet cannot acknowledge an alert routed there.
  if (!hasPermission(feature, user)) return false
  if (!alert?.routed_to_level || isNationalAdmin(user)) return true
  const level = alert.routed_to_level.toUpperCase()
  // A level without a row, such as REGION, sets no further limit and leaves the matrix's answer
  // standing.
  if (!Object.hasOwn(ROUTED_LEVEL_ROLES, level)) return true
  return ROUTED_LEVEL_ROLES[level]?.some(role => role === user?.role_key) ?? true
}
