/*
 * Derives clinical advice and a list of sent mails from an alert; neither is stored, so both are
 * worked out afresh on each call. `adviceOn` reads the syndrome of the alert's case through
 * `caseOfAlert`, picks protection and samples from a table of patterns, and takes urgency from the
 * alert's own risk level and tier. `noticesAbout` maps the alert's timeline to mails, so an event
 * code without a template yields none.
 */
import { ROUTED_LEVEL_ROLES } from '@/records/access/permissions'
import { isInScope } from '../scope'
import type { ServerState } from '../state'
import type { AlertRow } from './alerts'
import { caseOfAlert } from './alertView'
import { rowsOfAlert } from './alertWork'

/**
 * Used for a syndrome that none of the patterns below match.
 */
const USUAL_ADVICE = { ppe_level: 'STANDARD', samples: ['BLOOD'] }

/** By a word of the case's syndrome. */
const SYNDROME_ADVICE: [RegExp, typeof USUAL_ADVICE][] = [
  [/HAEMORRHAGIC|VHF/, { ppe_level: 'FULL_BARRIER', samples: ['WHOLE_BLOOD', 'ORAL_SWAB'] }],
  [/RESPIRATORY|SARI|RASH/, { ppe_level: 'AIRBORNE', samples: ['NASOPHARYNGEAL_SWAB', 'SERUM'] }],
  [/DIARRH|AWD/, { ppe_level: 'CONTACT', samples: ['STOOL'] }],
  [/MENINGITIS/, { ppe_level: 'DROPLET', samples: ['CEREBROSPINAL_FLUID', 'BLOOD'] }],
]

/** The notice that an event of the timeline sends out. */
const NOTICE_TEMPLATES = new Map([
  ['ALERT_RAISED', 'ALERT_CASE_FILE'],
  ['ACKNOWLEDGED', 'ALERT_ACKNOWLEDGED'],
  ['ESCALATED', 'ESCALATION'],
  ['PHEIC_DECLARED', 'PHEIC_ADVISORY'],
  ['BREACH_LOGGED', 'ALERT_BREACH'],
  ['CLOSED', 'ALERT_CLOSED'],
])

/** What the clinical advisor makes of an alert's case. */
export function adviceOn(state: ServerState, alert: AlertRow) {
  // An alert without a case and a case without a syndrome end alike: with the insufficient answer,
  // which has no `recommendation`. Callers must check `sufficient` before reading one.
  const syndrome = caseOfAlert(state, alert)?.syndrome_classification
  if (!syndrome) {
    const missing = { field: 'syndrome_classification', why: 'The case names no syndrome.' }
    return { insufficient: true, sufficient: false, missing_inputs: [missing], rules_fired: [] }
  }
  const isGrave = alert.risk_level === 'CRITICAL' || alert.risk_level === 'HIGH'
  const isTier1 = alert.ihr_tier?.includes('TIER_1')
  // The first matching pattern wins, so the order of the table matters for a syndrome that fits
  // two. The test is case-sensitive: 'SARI' gives AIRBORNE with a nasopharyngeal swab and serum,
  // while 'sari' would fall through to the usual advice.
  const { ppe_level, samples } =
    SYNDROME_ADVICE.find(([word]) => word.test(syndrome))?.[1] ?? USUAL_ADVICE
  // The tier and the risk level are judged apart: a HIGH alert without a tier is NOT_NOTIFIABLE
  // yet still goes to the isolation hospital.
  const recommendation = {
    ppe_level,
    ihr_status: isTier1 ? 'ALWAYS_NOTIFIABLE' : alert.ihr_tier ? 'ASSESS' : 'NOT_NOTIFIABLE',
    referral_level: isGrave ? 'ISOLATION_HOSPITAL' : 'HEALTH_CENTRE',
    next_action: isGrave
      ? 'Keep the traveller apart, send the samples today and list everybody who was close.'
      : 'Refer for treatment, and call the traveller within two days.',
    samples: samples.map(sample_type => ({ sample_type })),
    traveler_script:
      'You may have an illness that can pass to others. We will look after you, and tell you the result of the tests as soon as we have it.',
  }
  const because = alert.alert_details ?? 'The screening rules raised it.'
  const rules_fired = [{ rule: alert.alert_code, because }]
  return { insufficient: false, sufficient: true, recommendation, rules_fired }
}

/** The mails about an alert, the newest first: one an event, to the nearest who may act on it. */
export function noticesAbout(state: ServerState, alert: AlertRow) {
  // Only the first role listed for the level is looked for, and the first account in scope with
  // that role receives all the notices. As `routed_to_level` is the present one, an escalation
  // changes the recipient shown for earlier events too.
  const role = ROUTED_LEVEL_ROLES[alert.routed_to_level]?.[0]
  const recipient = state.accounts.find(user => user.role_key === role && isInScope(user, alert))
  return rowsOfAlert(state, 'alert_timeline', alert)
    .filter(event => NOTICE_TEMPLATES.has(event.event_code))
    .map(({ id, event_code, created_at }) => ({
      id,
      template_code: NOTICE_TEMPLATES.get(event_code),
      recipient_email: recipient?.email ?? 'duty-officer@border.example',
      ...(recipient
        ? { status: 'SENT', sent_at: created_at }
        : { status: 'FAILED', error_detail: 'Nobody is on duty at this level.' }),
    }))
    .sort((a, b) => b.id - a.id)
}
