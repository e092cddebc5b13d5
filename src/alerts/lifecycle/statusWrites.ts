/*
 * Turns each step in an alert's life into one AlertWrite: the request to send, the patch for the
 * phone's own copy, the timeline entry and the words of the toast. Each write starts by asking
 * targetNow() for the alert and the user, so the caller decides whether the target follows the
 * screen or stays fixed. The status writes then go through writeAndNotify with a callback that
 * raises their notice, while a case outcome goes straight to runAlertWrite and raises none.
 * Nothing is kept between calls.
 */
import { t, tf } from '@/shell/language/translate'
import { raiseAlertNotice } from './raiseAlertNotice'
import { type AlertWrite, runAlertWrite, type WriteTarget, writeAndNotify } from './runAlertWrite'
import type { CaseOutcome, CloseArguments, Escalation, Reassignment } from './writeBodies'

/**
 * The phone's clock, in UTC. It dates only the patches on the phone's copy; no request body here
 * carries it.
 */
const now = () => new Date().toISOString()

/** The writes that move an alert along; each shows on the phone before the server has answered. */
export function statusWrites(targetNow: () => WriteTarget) {
  function acknowledge() {
    // Read once per write, so that path, patch and notice name the same alert and user even if
    // targetNow() would answer differently by the time the notice is raised.
    const target = targetNow()
    const write: AlertWrite = {
      kind: 'acknowledge',
      method: 'PATCH',
      path: `/alerts/${target.alertId}/acknowledge`,
      body: {},
      alertPatch: {
        status: 'ACKNOWLEDGED',
        acknowledged_at: now(),
        acknowledged_by_user_id: target.userId,
      },
      timelineEvent: { event_code: 'ACKNOWLEDGED', summary: t('Alert acknowledged') },
      successMessage: t('Alert acknowledged.'),
    }
    return writeAndNotify(target, write, alert =>
      raiseAlertNotice('notifyAcknowledged', alert, target.userId),
    )
  }

  function close(given: CloseArguments) {
    const target = targetNow()
    // The two override fields travel together: without a truthy override_blocking_followups the
    // body holds neither, and a reason given alone is dropped.
    const { override_blocking_followups, override_reason } = given
    const close_category = given.close_category ?? null
    // Shared by body and patch, so that the phone shows the same category and note that it sends.
    // With close({}) both are null and the timeline entry names the translated "note" in place of
    // a category.
    const why = { close_category, close_note: given.close_note || null }
    const summary = tf('Alert closed ({category})', { category: close_category ?? t('note') })
    const write: AlertWrite = {
      kind: 'close',
      method: 'PATCH',
      path: `/alerts/${target.alertId}/close`,
      body: {
        ...why,
        merged_into_alert_id: given.merged_into_alert_id || null,
        ...(override_blocking_followups && { override_blocking_followups, override_reason }),
      },
      alertPatch: { status: 'CLOSED', ...why, closed_at: now() },
      timelineEvent: { event_code: 'CLOSED', summary },
      successMessage: t('Alert closed.'),
      failMessage: t('Close failed.'),
    }
    return writeAndNotify(target, write, alert =>
      raiseAlertNotice('notifyClosed', alert, { close_category }),
    )
  }

  // A reopened alert comes back as ACKNOWLEDGED, not OPEN. The patch names only the status and
  // closed_at.
  function reopen(reason: string) {
    const target = targetNow()
    const summary = tf('Alert reopened — {reason}', { reason })
    const write: AlertWrite = {
      kind: 'reopen',
      method: 'POST',
      path: `/alerts/${target.alertId}/reopen`,
      body: { reason },
      alertPatch: { status: 'ACKNOWLEDGED', closed_at: null },
      timelineEvent: { event_code: 'ALERT_REOPENED', summary, severity: 'WARN' },
      successMessage: t('Alert reopened.'),
    }
    return writeAndNotify(target, write, alert => raiseAlertNotice('notifyReopened', alert, reason))
  }

  function reassign({ owner_user_id, level, reason }: Reassignment) {
    const target = targetNow()
    const summary = tf('Reassigned to user #{id}', { id: owner_user_id })
    const write: AlertWrite = {
      kind: 'reassign',
      method: 'POST',
      path: `/alerts/${target.alertId}/reassign`,
      body: { owner_user_id, level, reason },
      alertPatch: { current_owner_user_id: owner_user_id, current_owner_level: level },
      timelineEvent: { event_code: 'REASSIGNED', summary },
      successMessage: t('Owner reassigned.'),
    }
    return writeAndNotify(target, write, alert =>
      raiseAlertNotice('notifyReassigned', alert, owner_user_id),
    )
  }

  // The status stays as it is; only the routed level moves. An omitted notify is sent as an
  // explicit false.
  function escalate({ to_level: level, reason, notify = false }: Escalation) {
    const target = targetNow()
    const write: AlertWrite = {
      kind: 'escalate',
      method: 'POST',
      path: `/alerts/${target.alertId}/escalate`,
      body: { to_level: level, reason, notify },
      alertPatch: { routed_to_level: level },
      timelineEvent: { event_code: 'ESCALATED', summary: tf('Escalated → {level}', { level }) },
      successMessage: tf('Escalated to {level}.', { level }),
    }
    return writeAndNotify(target, write, alert => raiseAlertNotice('notifyEscalated', alert, level))
  }

  // Unlike escalate, this always asks for notification and names no level in its body; the patch
  // itself sets the phone's copy to NATIONAL.
  function declarePheic(reason: string) {
    const target = targetNow()
    const summary = t('PHEIC declared')
    const write: AlertWrite = {
      kind: 'pheic',
      method: 'POST',
      path: `/alerts/${target.alertId}/pheic-declare`,
      body: { reason, notify: true },
      alertPatch: { routed_to_level: 'NATIONAL', pheic_declared_at: now() },
      timelineEvent: { event_code: 'PHEIC_DECLARED', summary, severity: 'CRITICAL' },
      successMessage: t('PHEIC pathway entered.'),
    }
    return writeAndNotify(target, write, alert => raiseAlertNotice('notifyPheic', alert, reason))
  }

  function recordOutcome(outcome: CaseOutcome) {
    const target = targetNow()
    // The fallback serves the timeline's words only. The body is the outcome as given, so an empty
    // classification is sent empty. There is no alertPatch, since an outcome leaves the alert's
    // own fields alone.
    const classification = outcome.case_classification || 'UNKNOWN'
    return runAlertWrite(target, {
      kind: 'outcome.record',
      method: 'POST',
      path: `/alerts/${target.alertId}/case-outcome`,
      body: outcome,
      timelineEvent: {
        event_code: 'CASE_OUTCOME_RECORDED',
        event_category: 'CLINICAL',
        summary: tf('Case classified as {classification}', { classification }),
      },
      successMessage: t('Outcome recorded.'),
    })
  }

  return { acknowledge, close, reopen, reassign, escalate, declarePheic, recordOutcome }
}
