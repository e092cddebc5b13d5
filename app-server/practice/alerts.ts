/*
 * Raises an alert for a filed case when its illness carries an alert rule, then plays out as much
 * of the alert's life as fits before `now`. The life is an `AlertCourse` of offsets from the
 * filing time, given by the caller or drawn by `usualCourse` from the visit's own chance, so the
 * same seed gives the same course. A step whose time lies after `now` is left undone.
 */
import type { AlertCloseCategory } from '@/records/kinds/alert'
import { DAY_MS } from '@/records/time/calendar'
import { findAccount } from '../accounts'
import { raiseAlert } from '../rows/alerts'
import { acknowledgeAlert, closeAlert } from '../rows/alertWork'
import type { CaseRow } from '../rows/cases'
import type { ServerState } from '../state'
import { HOUR_MS, MINUTE_MS } from '../time'
import type { IllVisit } from './cases'
import { CREWS } from './officers'
import { phoneOf } from './screenings'

/** What becomes of an alert; without a time for a step, the alert never comes to it. */
export interface AlertCourse {
  acknowledgedAfterMs?: number
  closedAfterMs?: number
  ending?: [AlertCloseCategory, string]
}

const RESOLVED: [AlertCloseCategory, string] = [
  'RESOLVED',
  'Treated and recovered. No contact fell ill.',
]

/**
 * `pick` takes each entry equally often, so the plain recovery, standing twice among six, comes up
 * about one time in three.
 */
const ENDINGS: [AlertCloseCategory, string][] = [
  RESOLVED,
  RESOLVED,
  ['RESOLVED', 'Handed over to the district hospital, which follows the traveller up.'],
  ['FALSE_POSITIVE', 'The laboratory found nothing notifiable.'],
  ['LOST_TO_FOLLOWUP', 'The traveller left the clinic and does not answer the phone.'],
  ['TRANSFERRED_OUT_OF_COUNTRY', 'Travelled on; the next country has been told.'],
]

/** Most are taken up within hours and closed within the week; a few are late or left lying. */
function usualCourse({ chance, illness }: IllVisit): AlertCourse {
  const isLate = chance.happens(0.2)
  // A critical alert is never left open. The `&&` also skips the draw for it, so the draws that
  // follow shift by one.
  const isLeftLying = illness.risk !== 'CRITICAL' && chance.happens(0.05)
  // The latest acknowledgement is 60 hours and the earliest closing 3 days, or 72 hours, so a
  // drawn course never closes an alert before it is taken up.
  return {
    acknowledgedAfterMs: isLate
      ? chance.between(25, 60) * HOUR_MS
      : chance.between(10, 230) * MINUTE_MS,
    closedAfterMs: isLeftLying ? undefined : chance.between(3, 9) * DAY_MS,
    ending: chance.pick(ENDINGS),
  }
}

/** Raises the alert that the illness of a filed case calls for, and lets it run its course so far. */
export function alertOn(
  state: ServerState,
  visit: IllVisit,
  filed: CaseRow,
  { at, now, course = usualCourse(visit) }: { at: number; now: number; course?: AlertCourse },
) {
  const { alert: rule, risk, notes } = visit.illness
  if (!rule) return
  const officerId = Number(filed.opened_by_user_id)
  const sent = {
    client_uuid: visit.chance.uuid(),
    created_by_user_id: officerId,
    secondary_screening_id: filed.id,
    generated_from: 'RULE_BASED',
    risk_level: risk,
    alert_code: rule.code,
    alert_title: rule.code.replaceAll('_', ' '),
    alert_details: notes,
    routed_to_level: rule.level,
    ihr_tier: rule.tier ?? null,
    ...phoneOf(officerId),
  }
  const alert = raiseAlert(state, filed, sent, at)
  const responder = rule.level === 'POE' ? officerId : CREWS[visit.post].responder
  // A missing offset becomes `Infinity`, which no `now` can reach, so that step is never carried
  // out.
  const { acknowledgedAfterMs = Infinity, closedAfterMs = Infinity, ending = RESOLVED } = course
  const deed = { state, alert, actor: findAccount(state.accounts, responder) }
  if (at + acknowledgedAfterMs <= now) acknowledgeAlert({ ...deed, at: at + acknowledgedAfterMs })
  if (at + closedAfterMs <= now) closeAlert({ ...deed, at: at + closedAfterMs }, ...ending)
}
