/*
 * Draws the report's sections on what was done about findings: referrals and cases, alerts, and
 * the devices and officers involved. Each takes its datasets as loaded and writes rows at the
 * cursor of the ReportPages it is given, relying on the caller to start the page. A dataset that
 * is null gets a notice in place of its figures, while a list that loaded empty is mostly passed
 * over without a heading.
 */
import { type DashboardDatasets, type LoadedDatasets, readAlertTotals } from '../figures/datasets'
import type { ReportPages, RowTone } from './pages'
import { minutes, watched } from './rowKinds'

/**
 * The limit itself is still in time: 30 minutes stays blue and 31 turns red.
 */
const LONGEST_WAIT_MINUTES = 30
/**
 * Upper limits on the rows printed for each list. The headings of devices and officers give the
 * server's count, so they can name more than are listed.
 */
const LISTED = { alerts: 8, devices: 8, officers: 10 }

/** Of an alert's risk and a device's status. */
const TONES = new Map<string, RowTone>([
  ['CRITICAL', 'red'],
  ['HIGH', 'amber'],
  ['WARNING', 'amber'],
])

/**
 * An unknown wait counts as zero and so is not overdue.
 */
const isOverdue = (wait: number | null) => (wait ?? 0) > LONGEST_WAIT_MINUTES

export function referralPipeline(pages: ReportPages, { sum, fun }: LoadedDatasets) {
  const queue = sum.referral_queue
  const oldest = queue.oldest_open_minutes
  pages.heading('3. Referral Pipeline & Secondary Case Management')
  // The queue comes from sum, so this group is printed even when fun did not load. An oldest wait
  // of 0 becomes null and shows a dash; 95 shows "95 minutes" in red.
  pages.group('Referral Queue Status', [
    watched('Open Referrals', queue.open, 'amber', 'green'),
    ['In Progress', queue.in_progress],
    ['Closed (Total)', queue.closed_total, 'green'],
    watched('Critical Priority Open', queue.critical_open, 'red'),
    watched('High Priority Open', queue.high_open, 'amber'),
    ['Oldest Open Referral', minutes(oldest || null), isOverdue(oldest) && 'red'],
    queue.queue_critical
      ? ['Queue Critical?', 'YES — EXCEEDS SLA', 'red']
      : ['Queue Critical?', 'No', 'green'],
  ])
  pages.rule()
  // The notice stands in for the funnel, notification and case groups together, and ends the
  // section.
  if (!fun) {
    pages.subHeading('Secondary Screening Case Outcomes')
    return pages.notAvailable()
  }

  // These parts are checked one by one, because fun can load with an empty funnel or without
  // notifications or cases.
  const { funnel, notifications: referrals, secondary_cases: cases } = fun
  if (funnel.length) {
    pages.group(
      'Referral Funnel (Primary → Secondary Conversion)',
      funnel.map(stage => [stage.description || stage.stage, `${stage.count}  (${stage.rate}%)`]),
    )
    pages.rule()
  }
  if (referrals) {
    // A null pickup time gives a dash in the plain colour, since minutes passes null on and
    // isOverdue treats it as zero.
    const pickup = referrals.avg_pickup_minutes
    pages.group('Notification Performance', [
      ['Average Pickup Time', minutes(pickup), isOverdue(pickup) && 'red'],
      watched('Priority: Critical', referrals.priority_critical, 'red'),
      ['Priority: High', referrals.priority_high],
      ['Priority: Normal', referrals.priority_normal],
    ])
    pages.rule()
  }
  // Both remaining groups read from cases, so there is nothing left to draw without it.
  if (!cases) return
  pages.group('Secondary Screening Case Outcomes', [
    ['Total Secondary Cases', cases.total],
    watched('Open Cases', cases.open, 'amber'),
    ['In Progress', cases.in_progress],
    ['Dispositioned', cases.dispositioned],
    ['Closed', cases.closed, 'green'],
    watched('CRITICAL Risk', cases.risk_critical, 'red'),
    watched('HIGH Risk', cases.risk_high, 'amber'),
    ['Avg Case Duration', minutes(cases.avg_case_duration_minutes)],
  ])
  pages.rule()
  pages.group('Disposition Breakdown', [
    ['Released', cases.released],
    watched('Quarantined', cases.quarantined, 'amber'),
    watched('Isolated', cases.isolated, 'red'),
    ['Referred (to facility)', cases.referred],
  ])
}

export function alertIntelligence(pages: ReportPages, alerts: DashboardDatasets['alertsData']) {
  pages.heading('5. IHR Alert Intelligence')
  // The heading is already written, so the page keeps its number and title above the notice.
  if (!alerts) return pages.notAvailable()
  const totals = readAlertTotals(alerts.totals)
  pages.rows([
    ['Total Alerts', totals.total],
    watched('Open', totals.open, 'red', 'green'),
    ['Acknowledged', totals.acknowledged],
    ['Closed', totals.closed, 'green'],
    watched('CRITICAL Level', totals.critical, 'red'),
    watched('HIGH Level', totals.high, 'amber'),
    ['Rule-Based', totals.rule_based],
    ['Officer-Raised', totals.officer_raised],
    ['Avg Acknowledgment Time', minutes(totals.avg_ack_minutes)],
  ])
  pages.rule()
  // With no open alerts the totals end the section, rather than a heading with no rows.
  if (alerts.recent_open.length === 0) return
  // A title falls back to the alert's code when empty. Long labels are shortened by rows, not
  // here. A risk level missing from TONES gives undefined, which prints in the plain blue.
  pages.group(
    'Active Open Alerts',
    alerts.recent_open
      .slice(0, LISTED.alerts)
      .map(alert => [
        `[${alert.risk_level}] ${alert.alert_title || alert.alert_code}`,
        `${alert.syndrome_classification || '—'}  ·  ${alert.poe_code}`,
        TONES.get(alert.risk_level),
      ]),
  )
}

export function accountability(pages: ReportPages, { devices, officers }: DashboardDatasets) {
  pages.heading('7. Device & Officer Accountability')
  // There is no return here, because the officers below are a separate dataset and may have
  // loaded.
  if (!devices) {
    pages.subHeading('Device Health')
    pages.notAvailable()
    pages.rule()
  }
  // Null devices also reach this line, hence the optional chaining. An empty list prints nothing.
  if (devices?.devices.length) {
    pages.group(`Device Health — ${devices.device_count} devices`, [
      watched('Devices at Risk', devices.devices_at_risk, 'red', 'green'),
      watched('Total Unsynced Records', devices.total_unsynced, 'amber'),
      watched('Total Failed Syncs', devices.total_failed, 'red'),
    ])
    pages.y += 2
    // A separate call from the totals above, so long device ids widen the value column of this
    // list alone.
    pages.rows(
      devices.devices
        .slice(0, LISTED.devices)
        .map(({ device_id, status, platform, total_records, unsynced }) => [
          device_id,
          `${status} · ${platform} · ${total_records} rec · ${unsynced} unsynced`,
          TONES.get(status),
        ]),
    )
    pages.rule()
  }
  if (!officers) {
    pages.subHeading('Officer Activity')
    return pages.notAvailable()
  }
  if (!officers.screeners.length) return
  // Officers are taken in the order they arrive, so with 15 the first 10 are printed. A missing
  // full name gives way to the username, then to a dash.
  pages.group(
    `Officer Activity — ${officers.screener_count} officers`,
    officers.screeners
      .slice(0, LISTED.officers)
      .map(({ full_name, username, total, symptomatic, referrals, active_days }) => [
        full_name || username || '—',
        `${total} screenings · ${symptomatic} symp · ${referrals} ref · ${active_days} active days`,
      ]),
  )
}
