/*
 * Builds the label and value rows for an alert's detail, one function for each section. All of
 * them work from the given row alone and change nothing. Times go through `alertTimes`, which
 * settles once which clock wrote them. Sections differ on gaps: the traveller and note rows drop
 * out when their value is empty, while the other sections keep a fixed set of rows.
 */
import type { ServerAlertRow } from '@/records/kinds/alert'
import { isFebrile } from '@/records/temperature'
import { t, tf, tKnown } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { ageLabel, dotted, NO_VALUE } from '@/shell/wording'
import { cardStatusLabel, nationalityOf } from '../../card/cardTexts'
import {
  alertLevelLabel,
  alertRiskLabel,
  alertStatusTone,
  caseStatusText,
  outcomeText,
  travellerSexLabel,
} from '../../words/alertLabels'
import { syndromePlainName } from '../../words/headline'
import { alertTimes } from './alertTimes'

/**
 * Typed as unknown so that `includes` accepts whatever status a row holds.
 */
const STATUSES: unknown[] = ['OPEN', 'ACKNOWLEDGED', 'CLOSED']
/** Older servers write the reason for a close into the details. */
const CLOSE_MARKERS = /\[CLOSED:([^\]]+)\]/g

/**
 * Leaves out false, null and empty texts, so callers can write `condition && text` for each line.
 */
const lines = (...texts: unknown[]) => texts.filter(Boolean).join('\n')

/** Empty for a status that has no word. */
export const statusLabel = (alert: ServerAlertRow) =>
  STATUSES.includes(alert.status) ? cardStatusLabel(alert) : ''

/**
 * The time to close runs from the acknowledgement, or from creation if there was none. A missing
 * end gives a dash.
 */
export function resolutionRows(alert: ServerAlertRow): DetailRow[] {
  const { between } = alertTimes(alert)
  const { created_at, acknowledged_at, closed_at } = alert
  return [
    { label: t('Time to acknowledge'), value: between(created_at, acknowledged_at) },
    { label: t('Time to close'), value: between(acknowledged_at || created_at, closed_at) },
    { label: t('Total lifecycle'), value: between(created_at, closed_at) },
  ]
}

export function travellerRows(alert: ServerAlertRow): DetailRow[] {
  const { traveler_age_years: years, traveler_gender: sex, temperature_value: degrees } = alert
  const disease = tKnown(alert.top_disease_name ?? '')
  // Compared with null further down, so a confidence of 0 is still written, as "(0%)".
  const percent = alert.top_disease_confidence
  // From 2 on, the age is a plain number of years. Anything less, 0 and null included, goes to
  // `ageLabel`, which writes 0.17 as "2 months old".
  const age = years && years >= 2 ? tf('{n} yrs', { n: years }) : ageLabel(years ?? null)
  const rows: DetailRow[] = [
    { label: t('Name'), value: alert.traveler_full_name || alert.traveler_name || NO_VALUE },
    { label: t('Nationality'), value: nationalityOf(alert) || NO_VALUE },
    { label: t('Age'), value: alert.traveler_age_or_dob || age || NO_VALUE },
    { label: t('Gender'), value: sex ? travellerSexLabel(sex) : NO_VALUE },
    { label: t('Syndrome'), value: syndromePlainName(alert.syndrome) },
    {
      label: t('Suspected disease'),
      value: disease && percent != null ? `${disease} (${percent}%)` : disease,
    },
    {
      label: t('Temperature'),
      value: degrees ? `${degrees}°${alert.temperature_unit || 'C'}` : '',
      tone: isFebrile(alert) ? 'danger' : undefined,
    },
  ]
  // The disease and the temperature are empty texts when unknown, and this removes their rows.
  return rows.filter(row => row.value)
}

/**
 * No row is dropped here: a case without an outcome reads as pending.
 */
export function linkedCaseRows(linked: NonNullable<ServerAlertRow['secondary_case']>): DetailRow[] {
  const { case_status, risk_level } = linked
  return [
    { label: t('Case status'), value: caseStatusText(case_status) || NO_VALUE },
    { label: t('Disposition'), value: outcomeText(linked) || t('Pending') },
    { label: t('Case risk'), value: risk_level ? alertRiskLabel(risk_level) : NO_VALUE },
  ]
}

export function accountabilityRows(alert: ServerAlertRow): DetailRow[] {
  const { day, elapsed } = alertTimes(alert)
  const { status, acknowledged_by_name: responder, acknowledged_at } = alert
  // The server's flag decides whether the alert is overdue, but the time beside it is counted on
  // the phone. A stored row can therefore say 3 days although its own count stopped at 25 hours.
  const overdue = alert.overdue_24h && tf('overdue ({time})', { time: elapsed })
  return [
    { label: t('Responsible level'), value: alertLevelLabel(alert.routed_to_level) },
    {
      label: t('Acknowledgement'),
      value: responder
        ? dotted(responder, day(acknowledged_at))
        : dotted(t('Not yet acknowledged'), overdue),
      tone: responder ? 'success' : 'warning',
    },
    {
      label: t('Remaining actions'),
      value: lines(
        status === 'OPEN' && t('Acknowledge alert'),
        (status === 'OPEN' || status === 'ACKNOWLEDGED') && t('Complete response & close'),
        status === 'CLOSED' && t('Alert closed'),
      ),
    },
    {
      label: t('Completed actions'),
      value: lines(
        dotted(t('Alert created'), day(alert.created_at)),
        acknowledged_at && dotted(t('Acknowledged'), day(acknowledged_at)),
        status === 'CLOSED' && dotted(t('Closed'), day(alert.closed_at)),
      ),
    },
    { label: t('Current state'), value: statusLabel(alert), tone: alertStatusTone(status) },
  ]
}

function alertCloseReason({ close_note, alert_details }: ServerAlertRow) {
  // Only the first marker gives the reason. `matchAll` works on a copy of the pattern, so the
  // shared global expression carries no position from one call to the next.
  const [marker] = (alert_details ?? '').matchAll(CLOSE_MARKERS)
  // A close note takes precedence over the marker in the details.
  return (close_note || marker?.[1] || '').trim()
}

/**
 * Every marker is cut from the details, so the reason is not shown twice. "Sample sent [CLOSED: no
 * case ]" becomes "Sample sent" and "no case"; with neither text the result is an empty list.
 */
export function noteRows(alert: ServerAlertRow): DetailRow[] {
  return [
    { label: t('Detail'), value: (alert.alert_details ?? '').replace(CLOSE_MARKERS, '').trim() },
    { label: t('Close reason'), value: alertCloseReason(alert) },
  ].filter(row => row.value)
}
