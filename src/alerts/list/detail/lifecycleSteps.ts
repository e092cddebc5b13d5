/*
 * Lays out an alert's life as four steps in fixed order: created, acknowledged, routed and closed.
 * The steps are always there; the alert's status, acknowledgement time and level decide their
 * state, their lines of text and whether the line to the next step is drawn as done. Everything is
 * worked out from the row at each call.
 */
import type { ServerAlertRow } from '@/records/kinds/alert'
import { t, tf } from '@/shell/language/translate'
import { dotted } from '@/shell/wording'
import { placeOf } from '../../card/cardTexts'
import { nextEscalationStep } from '../../escalation/ladder'
import { alertLevelLabel, closeCategoryLabel } from '../../words/alertLabels'
import { formatHours } from '../../words/durations'
import { districtDisplayName } from '../../words/places'
import { alertTimes } from './alertTimes'

interface LifecycleStep {
  label: string
  /**
   * `skipped` is for an acknowledgement that never came before the close; `closed` belongs to the
   * last step alone.
   */
  state: 'done' | 'pending' | 'skipped' | 'closed'
  lines: string[]
  /** The line to the next step is drawn as done. */
  leadsOn: boolean
}

/**
 * An empty list vanishes in `flatMap`, so false, null and empty texts leave no blank line behind.
 */
const present = (...lines: (string | false | null | undefined)[]) =>
  lines.flatMap(line => line || [])

function nextStepLine(alert: ServerAlertRow) {
  const { target, within_hrs } = nextEscalationStep(alert)
  // The empty text is dropped by `present`.
  if (!target) return ''
  // `CLOSE` is a target but not a level, so it needs a word of its own.
  const step = target === 'CLOSE' ? t('Close') : alertLevelLabel(target)
  return tf('Next: {step} within {time}', { step, time: formatHours(within_hrs) })
}

export function lifecycleSteps(alert: ServerAlertRow): LifecycleStep[] {
  const { moment, elapsed } = alertTimes(alert)
  const { status, acknowledged_at, close_category } = alert
  const isClosed = status === 'CLOSED'
  const level = alertLevelLabel(alert.routed_to_level)
  const origin = alert.generated_from === 'OFFICER' ? t('By officer') : t('Auto-generated')
  // Used only when there is no acknowledgement time.
  const unacknowledged = isClosed ? 'skipped' : 'pending'
  // An alert closed unacknowledged at level POE gives done, skipped, done, closed. An open,
  // unacknowledged one at DISTRICT gives done, pending, pending, pending, with no connecting line
  // drawn as done.
  return [
    {
      label: t('Created'),
      state: 'done',
      lines: [
        dotted(moment(alert.created_at) || '—', origin),
        dotted(placeOf(alert), districtDisplayName(alert.district_name || alert.district_code)),
      ],
      leadsOn: status !== 'OPEN',
    },
    {
      label: t('Acknowledged'),
      state: acknowledged_at ? 'done' : unacknowledged,
      lines: present(
        alert.acknowledged_by_name,
        moment(acknowledged_at),
        !acknowledged_at && !isClosed && t('Awaiting acknowledgement'),
        alert.overdue_24h && status === 'OPEN' && tf('{time} elapsed · overdue', { time: elapsed }),
      ),
      leadsOn: isClosed,
    },
    {
      label: tf('Routed to {level}', { level }),
      state: alert.routed_to_level === 'DISTRICT' ? 'pending' : 'done',
      lines: present(tf('Escalation level: {level}', { level }), nextStepLine(alert)),
      leadsOn: isClosed,
    },
    {
      label: t('Closed'),
      state: isClosed ? 'closed' : 'pending',
      lines: present(
        moment(alert.closed_at),
        close_category
          ? tf('Category: {category}', { category: closeCategoryLabel(close_category) })
          : t('Pending resolution'),
      ),
      leadsOn: false,
    },
  ]
}
