/*
 * Turns a user's work on an alert, such as follow-ups, blockers, comments, evidence and breach
 * reports, into requests. Every call takes its target from `targetNow`, shapes its input into a
 * write and hands that to `runAlertWrite`, or to `writeAndNotify` where a notice goes with it. No
 * state is kept here. Since the alert and user come only from `targetNow`, a caller that passes a
 * fixed target ties all of its writes to one alert.
 */
import { isRecord } from '@/records/guards'
import type { FollowupTask } from '@/records/kinds/alert'
import { newClientUuid } from '@/records/recordEnvelope'
import { looseText } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { castrelToast } from '@/shell/widgets/toasts'
import { dotted } from '@/shell/wording'
import { raiseAlertNotice } from './raiseAlertNotice'
import {
  type AlertWrite,
  type AlertWriteResult,
  runAlertWrite,
  type WriteTarget,
  writeAndNotify,
} from './runAlertWrite'
import type { BlockerResolution, BreachReport, FollowupTaskForm, NewEvidence } from './writeBodies'

const SNIPPET_LENGTH = 80

/**
 * An empty full name falls through to the username; with neither, or with no user, the name is
 * null.
 */
const nameOf = ({ user }: WriteTarget) => user?.full_name || user?.username || null
/**
 * The encoding keeps a slash or question mark in the id from changing the path.
 */
const taskPath = (taskId: string) => `/alert-followups/${encodeURIComponent(taskId)}`

/**
 * Takes a finished target instead of `targetNow`, so that a run over several blockers stays on one
 * alert.
 */
function sendResolution(target: WriteTarget, taskId: string, given: BlockerResolution) {
  return runAlertWrite(target, {
    kind: 'blocker.resolve',
    method: 'POST',
    path: `${taskPath(taskId)}/resolve-blocker`,
    body: given,
    successMessage: t('Blocker resolved.'),
  })
}

/** The work around an alert. It shows with the next case file from the server. */
export function workWrites(targetNow: () => WriteTarget) {
  async function addFollowup(task: FollowupTaskForm) {
    // Read before the first await: the reminder below still names this alert and user if the
    // screen has moved on by then.
    const target = targetNow()
    // A key that the form brings is kept, and a new one is made only when it has none.
    const { title, action_text, due_at, client_uuid = newClientUuid() } = task
    const write: AlertWrite = {
      kind: 'followup.add',
      method: 'POST',
      path: `/alerts/${target.alertId}/followups`,
      body: { created_by_user_id: target.userId, ...task, client_uuid },
      successMessage: t('Follow-up added.'),
    }
    const result = await writeAndNotify(target, write, alert =>
      raiseAlertNotice('notifyFollowupCreated', alert, {
        title: title || action_text || t('New follow-up'),
      }),
    )
    // An empty `due_at` means no due time, so nothing is scheduled.
    if (result.ok && due_at) {
      // The server's id names the follow-up in the reminder. When the answer holds no record or no
      // id, the client key takes its place.
      const created = result.body?.data
      void raiseAlertNotice('scheduleFollowup', {
        followup_id: (isRecord(created) && looseText(created.id)) || client_uuid,
        alert_id: target.alertId,
        title: title || t('Follow-up due'),
        // Another user may hold the phone by then.
        body: dotted(action_text, nameOf(target)),
        due_at,
      })
    }
    return result
  }

  function updateFollowup(taskId: string, changes: Partial<FollowupTask>) {
    return runAlertWrite(targetNow(), {
      kind: 'followup.update',
      method: 'PATCH',
      path: taskPath(taskId),
      body: changes,
    })
  }

  function resolveBlocker(taskId: string, given: BlockerResolution) {
    return sendResolution(targetNow(), taskId, given)
  }

  async function resolveAllBlockers(given: BlockerResolution) {
    const target = targetNow()
    // The list is taken once, before the first write, so a case file that changes during the run
    // does not alter what is sent.
    const blockers = target.caseFile()?.blockers ?? []
    // Nothing to resolve counts as success, and no toast is shown.
    if (blockers.length === 0) return { ok: true, resolved: 0 }
    const results: AlertWriteResult[] = []
    // One after another, each awaited. A result that is not ok does not end the run: the next
    // blocker is still tried.
    for (const { id } of blockers) results.push(await sendResolution(target, id, given))
    const resolved = results.filter(({ ok }) => ok).length
    const total = blockers.length
    const summary = tf('Resolved {resolved}/{total} blockers.', { resolved, total })
    // What is queued still holds the alert, as its own toast says.
    if (!results.some(({ queued }) => queued)) {
      void castrelToast(summary, resolved === total ? 'success' : 'warning')
    }
    // One success is enough for `ok`: 1 of 3 gives `ok: true, resolved: 1` with a warning toast,
    // unless something was queued. A caller that needs them all must compare the counts.
    return { ok: resolved > 0, resolved }
  }

  function postComment(text: string, options: { parent_id?: number; visibility?: string } = {}) {
    const target = targetNow()
    const { parent_id = null, visibility = 'INTERNAL' } = options
    const write: AlertWrite = {
      kind: 'comment.post',
      method: 'POST',
      path: `/alerts/${target.alertId}/comments`,
      body: { body: text, parent_id, visibility, client_uuid: newClientUuid() },
    }
    // The notice carries at most the first 80 characters; the request body carries the whole text.
    const comment = { author: nameOf(target), snippet: text.slice(0, SNIPPET_LENGTH) }
    return writeAndNotify(target, write, alert => raiseAlertNotice('notifyComment', alert, comment))
  }

  function addEvidence(item: NewEvidence) {
    const target = targetNow()
    const client_uuid = newClientUuid()
    // The order in the body matters: the item may replace the default visibility and key, but the
    // uploader's name comes last and so is always that of the target's user.
    return runAlertWrite(target, {
      kind: 'evidence.add',
      method: 'POST',
      path: `/alerts/${target.alertId}/evidence`,
      body: { visibility: 'INTERNAL', client_uuid, ...item, uploader_name: nameOf(target) },
      successMessage: t('Evidence attached.'),
    })
  }

  function logBreach(report: BreachReport) {
    const target = targetNow()
    return runAlertWrite(target, {
      kind: 'breach.log',
      method: 'POST',
      path: `/alerts/${target.alertId}/breach-report`,
      body: { client_uuid: newClientUuid(), ...report },
      successMessage: t('Breach root cause logged.'),
    })
  }

  return {
    addFollowup,
    updateFollowup,
    resolveBlocker,
    resolveAllBlockers,
    postComment,
    addEvidence,
    logBreach,
  }
}
