import type { RouteLocationNormalized } from 'vue-router'
import { featureForRoute, hasPermission } from '@/records/access/permissions'
import { type AuthSession, readSession } from '@/records/access/session'
import { emitAppEvent } from '@/records/appEvents'
import { logger } from '@/records/logger/logger'

const HOME = 'Home'

/** @english */
const SCREENER_ROUTES = new Set([
  'PrimaryScreening',
  'PrimaryScreeningRecords',
  'NotificationsCenter',
  'SecondaryRecords',
  'SecondaryScreening',
  'FollowUpQueue',
  'ScreeningDashboard',
  'PrimaryScreeningReport',
  'SecondaryScreeningReport',
  'ActiveAlerts',
  'AlertMatrix',
  'SelfScreeningList',
  'SelfScreenScan',
  'Home',
  'Welcome',
  'SyncManagement',
  'Directory',
  'CapabilitiesHelp',
  'AppSettings',
  'CastrelModels',
  'PluginDiagnostics',
  'MyProfile',
])

/**
 * Sends users home from screens that their role may not open. Home itself always opens, and with
 * nobody signed in so does everything: the sign-in covers it.
 */
export function routeGuard(to: RouteLocationNormalized) {
  const user = readSession()
  const name = String(to.name ?? '')
  return !user || mayOpen(name, user) || name === HOME ? true : { name: HOME }
}

function mayOpen(routeName: string, user: AuthSession): boolean {
  try {
    if (user.role_key === 'SCREENER' && !SCREENER_ROUTES.has(routeName)) return false
    const feature = featureForRoute(routeName)
    if (!feature || hasPermission(feature, user)) return true
    emitAppEvent('rbac-denied', { route: routeName, perm: feature })
    return false
  } catch {
    return false // A right that cannot be tested is not granted.
  }
}

let lastViewed = ''

/** Logs each move to another screen; a change of parameters or query is no new view. */
export function logRouteView(
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
  failure?: unknown,
) {
  const route = String(to.name ?? '')
  if (failure || !route || route === lastViewed) return
  lastViewed = route
  logger.info(`route ${route}`, {
    taxonomy: 'ROUTE_VIEW',
    source: 'router',
    extra: { route, from: from.name ? String(from.name) : null },
  })
}
