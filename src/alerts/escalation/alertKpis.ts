/*
 * Tallies a list of alerts into figures for notification, response, IHR tiers and the phases that
 * were breached. The loop in computeAlertKpis sorts each alert into counters by its hours and
 * targets, and compliance then adds a percentage and the target hours by risk. Detection is
 * reported as not computable, whatever the list holds.
 */
import type { AlertStatus, ServerAlertRow } from '@/records/kinds/alert'
import { annex2Assessment, classifyIhrTier } from './ihrTier'
import {
  bottleneckOf,
  hoursAfterCreation,
  isWithin,
  SLA_HOURS_BY_RISK,
  slaTargetsFor,
} from './timeliness'

/** @english */
const DETECT_COMPLIANCE = {
  computable: false,
  reason:
    'Detection time needs a symptom-onset or emergence time, which not every alert source records: detect compliance is a matter of the surveillance design.',
  hint: 'Record symptom_onset_at or exposure_start_date on the linked screening and carry it on the alert.',
} as const

/**
 * The least that a rate needs. Pending and overdue alerts are tallied beside it and do not affect
 * the percentage.
 */
interface Verdicts {
  on_target: number
  breach: number
}

export type AlertKpis = ReturnType<typeof computeAlertKpis>

/** The 7-1-7 figures of a list, each alert held against its own targets. One pass over the list. */
export function computeAlertKpis(alerts: readonly ServerAlertRow[] = [], now = Date.now()) {
  const notify = { on_target: 0, breach: 0, pending: 0 }
  const respond = { on_target: 0, breach: 0, open_overdue: 0 }
  const ihr = { tier1: 0, tier2: 0, annex2_threshold_hits: 0 }
  const by_phase = { DETECT: 0, NOTIFY: 0, RESPOND: 0 }

  for (const alert of alerts) {
    const targets = slaTargetsFor(alert)
    const hours = hoursAfterCreation(alert, now)
    // An alert without a creation time has no hours to judge, yet it still counts in the totals
    // and tiers.
    if (alert.created_at) {
      if (alert.acknowledged_at) notify[verdict(hours.acknowledged, targets.notify)] += 1
      if (alert.closed_at) respond[verdict(hours.closed, targets.respond)] += 1
      if (alert.status === 'OPEN') notify.pending += 1
      // Covers acknowledged alerts too. An unknown age counts as 0, and one exactly on the target
      // is not overdue.
      if (alert.status !== 'CLOSED' && (hours.age ?? 0) > targets.respond) respond.open_overdue += 1
    }
    const { tier } = classifyIhrTier(alert)
    if (tier) ihr[`tier${tier}`] += 1
    // A tier 1 alert adds nothing here, whatever its assessment would say.
    if (tier === 2 && annex2Assessment(alert, tier).meetsThreshold) ihr.annex2_threshold_hits += 1
    // An alert adds to one phase at most, so the total of breaches is a number of alerts.
    const bottleneck = bottleneckOf(hours, targets)
    if (bottleneck) by_phase[bottleneck] += 1
  }

  const count = (status: AlertStatus) => alerts.filter(alert => alert.status === status).length
  return {
    counts: {
      total: alerts.length,
      open: count('OPEN'),
      acked: count('ACKNOWLEDGED'),
      closed: count('CLOSED'),
    },
    detect: DETECT_COMPLIANCE,
    notify: compliance('notify', notify),
    respond: compliance('respond', respond),
    ihr,
    breaches: { total: by_phase.DETECT + by_phase.NOTIFY + by_phase.RESPOND, by_phase },
  }
}

/**
 * The result is the name of the counter to raise in either tally.
 */
function verdict(hours: number | null, target: number) {
  return isWithin(hours, target) ? 'on_target' : 'breach'
}

/** Null while nothing can be judged. */
export function onTargetPercent({ on_target, breach }: Verdicts) {
  // With 2 on target and 1 breach, 200 / 3 rounds to 67.
  const judged = on_target + breach
  return judged ? Math.round((on_target * 100) / judged) : null
}

/**
 * No single target fits a mixed list, so target_hours is null and the hours are given for each
 * risk.
 */
function compliance<Tally extends Verdicts>(phase: 'notify' | 'respond', tally: Tally) {
  const byRisk = Object.entries(SLA_HOURS_BY_RISK).map(
    ([risk, hours]) => [risk, hours[phase]] as const,
  )
  return {
    computable: true,
    target_hours: null,
    target_hours_by_risk: Object.fromEntries(byRisk),
    ...tally,
    rate_pct: onTargetPercent(tally),
  }
}
