/*
 * Measures how long an alert has waited and holds that against its targets for detect, notify and
 * respond. Both computeTimeliness and slaChip work from the targets of slaTargetsFor and the hours
 * of hoursAfterCreation. In computeTimeliness, acknowledgement stops the clock for detect and
 * notify, and closing stops it for respond; until then the alert's age counts. The chip follows
 * one target at a time.
 */
import type { ServerAlertRow, SlaTargets } from '@/records/kinds/alert'
import { guessClockMode, parseTimestamp } from '@/records/time/timestamps'
import { tf } from '@/shell/language/translate'
import { upperKey } from '@/shell/wording'
import { durationFromHours } from '../words/durations'

export const HOUR_MS = 3_600_000
/** The share of a target from which an alert is at risk of missing it. */
const RISKY_SHARE = 0.75

/**
 * Hours from creation. They rise from detect to respond in every row, so the first target that
 * bottleneckOf finds missed is also the earliest.
 */
export const SLA_HOURS_BY_RISK = {
  CRITICAL: { detect: 4, notify: 24, respond: 360 },
  HIGH: { detect: 24, notify: 48, respond: 360 },
  MEDIUM: { detect: 48, notify: 72, respond: 360 },
  LOW: { detect: 168, notify: 336, respond: 720 },
} as const satisfies Record<string, SlaTargets>

const TARGETS_BY_RISK = new Map<string, SlaTargets>(Object.entries(SLA_HOURS_BY_RISK))

export type TimelinessPhase = 'DETECT' | 'NOTIFY' | 'RESPOND'

export interface PhaseTimeliness {
  /** Elapsed hours; null when the alert has no time of creation. */
  hrs: number | null
  target: number
  /** Null while it is undecided. */
  on_target: boolean | null
  label: string
}

export interface AlertTimeliness {
  detect: PhaseTimeliness
  notify: PhaseTimeliness
  respond: PhaseTimeliness
  bottleneck: TimelinessPhase | null
  overall: 'ON_TARGET' | 'AT_RISK' | 'BREACH'
}

export interface SlaChipState {
  state: 'none' | 'ok' | 'risk' | 'breach'
  label: string
  stage: 'notify' | 'respond' | null
  /** Below 0 when overdue. */
  remaining_hrs: number | null
}

/** The alert's own targets when all three are sound, else those of its risk. */
export function slaTargetsFor({ sla_hours: own, risk_level }: ServerAlertRow): SlaTargets {
  const isSound = (hours: number) => Number.isFinite(hours) && hours > 0
  // One bad value drops the whole set: a detect of 0 brings back the targets of the risk. A number
  // written as text counts as bad too.
  if (own && [own.detect, own.notify, own.respond].every(isSound)) return own
  // A risk that is missing or unknown is timed as a medium one.
  return TARGETS_BY_RISK.get(upperKey(risk_level)) ?? SLA_HOURS_BY_RISK.MEDIUM
}

/** "24 h", "2.5 days". */
export function hoursText(hours: number) {
  // Days begin at 48 hours: 47 stays "47 h" and 60 becomes "2.5 days". The plus sign turns the
  // text back into a number, which cuts the ".0", so 360 reads "15 days".
  return hours < 48 ? tf('{n} h', { n: hours }) : tf('{n} days', { n: +(hours / 24).toFixed(1) })
}

/** Hours from an alert's creation to each of its moments; null for what cannot be told. */
export function hoursAfterCreation(alert: ServerAlertRow, now: number) {
  // Guessed once per alert, so that all its times are read on the same clock and their differences
  // hold.
  const mode = guessClockMode(alert)
  const created = parseTimestamp(alert.created_at, mode)
  // A time of 0 stands for none, so it gives null and not a span of decades.
  const until = (time: number) => (created && time ? (time - created) / HOUR_MS : null)
  const closedAt = parseTimestamp(alert.closed_at, mode)
  return {
    acknowledged: until(parseTimestamp(alert.acknowledged_at, mode)),
    closed: until(closedAt),
    age: until(now),
    hasClosingTime: closedAt !== 0,
  }
}

const atLeastZero = (hours: number | null) => (hours === null ? null : Math.max(hours, 0))
/**
 * Null is outside any target, so an alert without a time of creation comes out as a breach of
 * detect.
 */
export const isWithin = (hours: number | null, target: number) => hours !== null && hours <= target

/** The first phase whose target was missed. Responding is judged only once the alert is closed. */
export function bottleneckOf(
  { acknowledged, closed, age }: ReturnType<typeof hoursAfterCreation>,
  targets: SlaTargets,
): TimelinessPhase | null {
  if (!isWithin(acknowledged ?? age, targets.detect)) return 'DETECT'
  if (!isWithin(acknowledged ?? age, targets.notify)) return 'NOTIFY'
  // An alert of 400 hours that was acknowledged in time and is still open has no bottleneck,
  // though its age is beyond 360.
  return closed !== null && closed > targets.respond ? 'RESPOND' : null
}

export function computeTimeliness(
  row: ServerAlertRow | null | undefined,
  now = Date.now(),
): AlertTimeliness {
  const alert = row ?? {}
  const targets = slaTargetsFor(alert)
  const hours = hoursAfterCreation(alert, now)
  const waited = atLeastZero(hours.acknowledged ?? hours.age)
  const phase = (hrs: number | null, target: number) => ({
    hrs,
    target,
    on_target: isWithin(hrs, target),
  })
  const bottleneck = bottleneckOf(hours, targets)
  // Strictly above the share: 4.5 hours of a 6-hour target are not yet a risk here, whereas
  // slaChip includes the edge.
  const isAtRisk = alert.status === 'OPEN' && (waited ?? 0) > RISKY_SHARE * targets.notify
  // In respond the null has to be spread after phase, which has already put a verdict there from
  // the age.
  return {
    detect: {
      ...phase(waited, targets.detect),
      label: tf('{target} · detect', { target: hoursText(targets.detect) }),
    },
    notify: {
      ...phase(waited, targets.notify),
      label: tf('{target} · notify', { target: hoursText(targets.notify) }),
    },
    respond: {
      ...phase(atLeastZero(hours.closed ?? hours.age), targets.respond),
      ...(!hours.hasClosingTime && { on_target: null }),
      label: tf('{target} · respond', { target: hoursText(targets.respond) }),
    },
    bottleneck,
    overall: bottleneck ? 'BREACH' : isAtRisk ? 'AT_RISK' : 'ON_TARGET',
  }
}

/** The countdown to an alert's next target: its acknowledgement, and after that its close. */
export function slaChip(alert: ServerAlertRow | null | undefined, now = Date.now()): SlaChipState {
  const none = { state: 'none', label: '', stage: null, remaining_hrs: null } as const
  if (!alert || alert.status === 'CLOSED') return none
  // What counts is that the field is filled, not that its time can be read. The stage is also the
  // key of its target below.
  const stage = alert.acknowledged_at ? 'respond' : 'notify'
  const { closed, age } = hoursAfterCreation(alert, now)
  const elapsed = atLeastZero(stage === 'respond' ? (closed ?? age) : age)
  if (elapsed === null) return { ...none, stage }

  const target = slaTargetsFor(alert)[stage]
  const remaining_hrs = target - elapsed
  const time = durationFromHours(remaining_hrs)
  // Exactly at the target counts as overdue here, unlike in isWithin: 48 of 48 hours leave 0.
  if (remaining_hrs <= 0) {
    const label = tf(
      stage === 'notify' ? 'Acknowledge overdue by {time}' : 'Respond overdue by {time}',
      { time },
    )
    return { state: 'breach', label, stage, remaining_hrs }
  }
  const label = tf(stage === 'notify' ? 'Acknowledge within {time}' : 'Respond within {time}', {
    time,
  })
  return { state: elapsed >= RISKY_SHARE * target ? 'risk' : 'ok', label, stage, remaining_hrs }
}
