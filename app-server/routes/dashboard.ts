/*
 * Serves the dashboard's figures from one table of paths, so a new figure needs only a row there.
 * Each request passes the same steps: the user is looked up, the feature of the path is checked if
 * it has one, and then the count function works on the request and the state.
 */
import type { Context, Hono } from 'hono'
import { type Feature, hasPermission } from '@/records/access/permissions'
import { refuse, success } from '../answers'
import { epidemiology, heatmap, weeklyReport } from '../figures/analysis'
import { alertsSummary, funnel } from '../figures/casework'
import { deviceHealth, screenerReport } from '../figures/staff'
import { periodSummary, summary, trend } from '../figures/volume'
import { userOf } from '../scope'
import type { ServerState } from '../state'

/**
 * The result goes to success without an await, so a count function has to be synchronous. It
 * receives the request itself and reads its own filters from there.
 */
type Figures = (c: Context, state: ServerState) => unknown

/** Each path with what counts its figures, and the feature that it takes to see them. */
const PATHS: [path: string, count: Figures, feature?: Feature][] = [
  ['summary', summary],
  ['period-summary', periodSummary],
  ['trend', trend],
  ['funnel', funnel],
  ['alerts-summary', alertsSummary],
  ['epi', epidemiology, 'aggregated.reports'],
  ['heatmap', heatmap, 'aggregated.reports'],
  ['weekly-report', weeklyReport, 'aggregated.reports'],
  ['device-health', deviceHealth, 'admin.users'],
  ['screener-report', screenerReport, 'admin.users'],
]

export function dashboardRoutes(app: Hono, state: ServerState) {
  for (const [path, count, feature] of PATHS) {
    app.get(`/dashboard/${path}`, c => {
      const user = userOf(c, state)
      // A path without a feature is open to each known user. The check comes before the count, so
      // nothing is counted for a refused role.
      if (feature && !hasPermission(feature, user)) {
        return refuse(c, 403, 'Your role may not see these figures.')
      }
      return success(c, count(c, state))
    })
  }
}
