/*
 * Answers three read requests about an alert: its whole case file, the advice on it and the
 * notices about it. Each goes through deedOf without naming a right, so having the alert in scope
 * is enough to read.
 */
import type { Hono } from 'hono'
import { canActOnAlert } from '@/records/access/permissions'
import { success } from '../answers'
import { adviceOn, noticesAbout } from '../rows/alertAdvice'
import { caseOfAlert, describeAlert, suspectedDiseasesOf } from '../rows/alertView'
import { blockersOf, rowsOfAlert } from '../rows/alertWork'
import type { Row, ServerState } from '../state'
import { deedOf } from './alertAccess'

/**
 * Compares timestamps as text and lets the higher id come first when they are equal.
 */
const newestFirst = (a: Row, b: Row) => b.created_at.localeCompare(a.created_at) || b.id - a.id

/** All that is known about one alert. */
export function alertCaseFileRoutes(app: Hono, state: ServerState) {
  app.get('/alerts/:id/case-file', c => {
    const { alert, actor } = deedOf(c, state)
    const held = caseOfAlert(state, alert)
    // Spreading an undefined case gives an empty object, so an alert without a case does not fail
    // here. The lists are then undefined, and the remainder is an empty object, which is why the
    // answer tests held before using it.
    const { symptoms, exposures, actions, samples, travel_countries, ...screening } = { ...held }
    // Tells the client what this actor may do at the level to which the alert is routed. It uses
    // the same check that deedOf applies for atLevel.
    const may = (feature: string) => canActOnAlert(feature, actor, alert)
    // Only the timeline is reordered here. The outcome is the last row recorded for the alert, or
    // null if there is none.
    return success(c, {
      alert: describeAlert(state, alert),
      screening: held ? screening : null,
      suspected_diseases: suspectedDiseasesOf(held),
      symptoms,
      exposures,
      actions,
      samples,
      travel: travel_countries,
      advisor: adviceOn(state, alert),
      followups: rowsOfAlert(state, 'alert_followups', alert),
      blockers: blockersOf(state, alert),
      timeline: rowsOfAlert(state, 'alert_timeline', alert).sort(newestFirst),
      comments: rowsOfAlert(state, 'alert_comments', alert),
      evidence: rowsOfAlert(state, 'alert_evidence', alert),
      breach_reports: rowsOfAlert(state, 'alert_breach_reports', alert),
      case_outcome: rowsOfAlert(state, 'alert_outcomes', alert).at(-1) ?? null,
      permissions: {
        can_acknowledge: may('alerts.acknowledge'),
        can_close: may('alerts.close'),
        can_reopen: may('alerts.reopen'),
        can_escalate: may('alerts.escalate'),
        can_reassign: may('alerts.reassign'),
        can_record_outcome: may('alerts.outcome.record'),
        can_log_breach: may('alerts.breach.log'),
      },
    })
  })

  app.get('/alerts/:id/advisor', c => success(c, adviceOn(state, deedOf(c, state).alert)))

  app.get('/alerts/:id/comms-inbox', c =>
    success(c, { notifications: noticesAbout(state, deedOf(c, state).alert) }),
  )
}
