/*
 * Turns events about alerts, screenings, referrals, tasks and failed syncs into notices on the
 * phone. Each operation checks that there is something to tell, builds title and body from the
 * fields present, and hands them to `show` with a number, a kind and a route. The number comes
 * from the record's id, so the cancel functions can find a notice again without stored state. On a
 * tap the payload comes back to `followTap`, which sends its route on as an application event.
 */
import { emitAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import { errorText } from '@/records/logger/errorText'
import { parseTimestamp } from '@/records/time/timestamps'
import { looseText, readCount, upperCode } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import {
  cancel,
  type NoticeEvent,
  onTap,
  requestPermission,
  schedule,
} from '@/shell/plugins/localNotifications'
import { dotted } from '@/shell/wording'
import { deepLink } from './deepLink'
import {
  alertNoticeId,
  type EventKind,
  followupNoticeId,
  noticeId,
  type RecordId,
  screeningNoticeId,
  timeOffset,
} from './noticeIds'

// Notices on the phone for what an officer must not miss. Each operation answers whether its notice
// was shown or scheduled, and none fails for a missing field.

/** Tells our notices from those of other origins. */
const NAMESPACE = 'castrel-alerts'
const TITLE_LENGTH = 64
const BODY_LENGTH = 240
/**
 * Applied to a reason before the label is joined to it, well inside the limit of the whole body.
 */
const REASON_LENGTH = 80

type Text = string | null | undefined

interface NamedAlert {
  id?: RecordId
  alert_code?: Text
  alert_title?: Text
}

/**
 * Travels with the notice and returns at the tap, perhaps in a later run of the application, so it
 * holds plain values alone. The numeric ids are null where the record's id is not a number.
 */
interface AlertNoticePayload {
  ns: typeof NAMESPACE
  kind: EventKind | 'ALERT' | 'SCREENING_RISK'
  alert_id?: number | null
  secondary_screening_id?: RecordId
  notification_id?: number | null
  followup_id?: number | null
  route: string
}

/**
 * Leaves out the namespace, which `show` adds, so that no caller can forget it.
 */
type About = Omit<AlertNoticePayload, 'ns'>

/**
 * Keys are in capitals, as `upperCode` gives them. The titles are translated at the time of use.
 */
const ALERT_TITLES = new Map([
  ['CRITICAL', 'Very high risk alert'],
  ['HIGH', 'High risk alert'],
  ['MEDIUM', 'Medium risk alert'],
  ['LOW', 'Low risk alert'],
])
/**
 * Lower risks are left out on purpose of the lookup: without a title here there is no notice.
 */
const SCREENING_TITLES = new Map([
  ['CRITICAL', 'Very high risk screening'],
  ['HIGH', 'High risk screening'],
])
const REFERRAL_TITLES = new Map([
  ['CRITICAL', 'Urgent referral received'],
  ['HIGH', 'High risk referral received'],
])

/**
 * The default time is worked out anew at each call, one second ahead. Bodies are cut here for
 * every notice; a title has to arrive at its proper length.
 */
function show(id: number, title: string, body: string, about: About, at = Date.now() + 1_000) {
  return schedule(id, title, body.slice(0, BODY_LENGTH), at, { ns: NAMESPACE, ...about })
}

let installed = false

/** Asks for the permission and follows taps, once in a run of the application. */
export async function install() {
  if (installed) return
  // Set before the first await, so a second call made meanwhile does not register another
  // listener.
  installed = true
  // Without the permission the application works on, and each notice asks again.
  await requestPermission().catch(() => false)
  onTap(followTap)
}

function followTap(event: NoticeEvent) {
  try {
    // The payload is kept as unknown, since notices of other origins arrive here too and may carry
    // anything or nothing.
    const payload: unknown = 'notification' in event ? event.notification?.extra : null
    if (!isRecord(payload) || payload.ns !== NAMESPACE) return
    const route = looseText(payload.route).trim() || '/'
    emitAppEvent('app:deep-link', { route, kind: payload.kind, payload })
  } catch (error) {
    // An error in handling the tap ends here and does not reach the plugin's listener.
    console.debug('[alert-notifier] tap handler failed:', errorText(error))
  }
}

export async function notifyAlert(
  alert: (NamedAlert & { risk_level?: Text; secondary_screening_id?: RecordId }) | null,
) {
  // Covers a missing alert as well as an id of 0 or an empty one.
  if (!alert?.id) return false
  const title = t(ALERT_TITLES.get(upperCode(alert.risk_level)) ?? 'New alert')
  // Without a title the code stands in for it and is still appended, so the body can read "VHF ·
  // VHF".
  const body = dotted(alert.alert_title || alert.alert_code || t('Alert raised'), alert.alert_code)
  return show(alertNoticeId(alert.id), title, body, {
    kind: 'ALERT',
    alert_id: readCount(alert.id),
    secondary_screening_id: alert.secondary_screening_id || null,
    route: deepLink.alert(alert.id),
  })
}

export async function notifyHighRiskScreening(screening: {
  secondary_screening_id?: RecordId
  traveler_label?: Text
  risk_level?: Text
  suspected_disease?: Text
}) {
  const { secondary_screening_id: id, traveler_label: name, suspected_disease: disease } = screening
  const title = SCREENING_TITLES.get(upperCode(screening.risk_level))
  // A screening of medium, low or unknown risk is no news.
  if (!title) return false
  const body = dotted(
    name ? tf('Traveller: {name}', { name }) : t('Traveller flagged'),
    disease && tf('suspected {disease}', { disease }),
  )
  // A missing id does not stop this notice, unlike the others: it goes out under 200000 and opens
  // the user's cases. Two such screenings share that number.
  return show(screeningNoticeId(id), t(title), body, {
    kind: 'SCREENING_RISK',
    secondary_screening_id: readCount(id) || null,
    route: deepLink.secondaryCase(id),
  })
}

export async function notifyReferralReceived(referral: {
  notification_id?: RecordId
  traveler_label?: Text
  poe_label?: Text
  urgency?: Text
}) {
  const id = referral.notification_id
  if (!id) return false
  const title = t(REFERRAL_TITLES.get(upperCode(referral.urgency)) ?? 'New referral received')
  const body = dotted(referral.traveler_label || t('Traveller'), referral.poe_label)
  return show(noticeId('REFERRAL', id), title, body, {
    kind: 'REFERRAL',
    notification_id: readCount(id),
    route: deepLink.referrals(),
  })
}

/** Rings when a task is due; `due_at` is what a person typed, so it is the phone's own time. */
export async function scheduleFollowup(task: {
  followup_id?: RecordId
  alert_id?: RecordId
  title?: Text
  body?: Text
  due_at?: Text
}) {
  const { followup_id, alert_id, due_at } = task
  // A reminder needs both: the id to be cancelled by, and the time to ring at.
  if (!followup_id || !due_at) return false
  const title = (task.title || t('Follow-up due')).slice(0, TITLE_LENGTH)
  // A task without an alert opens the user's cases, as there is no war room to go to.
  const about: About = {
    kind: 'FOLLOWUP',
    alert_id: alert_id ? readCount(alert_id) : null,
    followup_id: readCount(followup_id),
    route: alert_id ? deepLink.alert(alert_id) : deepLink.myCases(),
  }
  // Read as wall time, "2031-03-05 14:30:00" rings at half past two wherever the phone is.
  const dueAt = parseTimestamp(due_at, 'wall')
  // `cancelFollowup` derives the same number from the same id; change both together.
  return show(followupNoticeId(followup_id), title, task.body ?? '', about, dueAt)
}

function labelOf({ alert_title, alert_code }: NamedAlert) {
  return dotted(alert_title || alert_code || t('Alert'), alert_code)
}

/** A step in the life of an alert; `describe` makes the body from the alert's label. */
async function notifyStep(
  kind: EventKind,
  alert: NamedAlert | null,
  title: string,
  describe: (label: string) => string,
  offset = 0,
) {
  if (!alert?.id) return false
  return show(noticeId(kind, alert.id, offset), title, describe(labelOf(alert)), {
    kind,
    alert_id: readCount(alert.id),
    route: deepLink.alert(alert.id),
  })
}

export function notifyAcknowledged(alert: NamedAlert | null, userId?: RecordId) {
  // Without a user this stays empty, and `dotted` leaves it out of the body.
  const who = userId && tf('by user #{id}', { id: userId })
  return notifyStep('ACKNOWLEDGED', alert, t('Alert acknowledged'), label => dotted(label, who))
}

export function notifyClosed(alert: NamedAlert | null, options: { close_category?: Text }) {
  // Makes a code readable: LOST_TO_FOLLOWUP becomes "LOST TO FOLLOWUP".
  const category = options.close_category?.replaceAll('_', ' ')
  return notifyStep('CLOSED', alert, t('Alert closed'), label => dotted(label, category))
}

export function notifyReopened(alert: NamedAlert | null, reason?: Text) {
  const why = reason?.slice(0, REASON_LENGTH)
  return notifyStep('REOPENED', alert, t('Alert reopened'), label => dotted(label, why))
}

export function notifyEscalated(alert: NamedAlert | null, level?: Text) {
  // With no level given, the title says HIGHER, so it still makes sense.
  const title = tf('Alert escalated → {level}', { level: upperCode(level) || t('HIGHER') })
  return notifyStep('ESCALATED', alert, title, label => label)
}

export function notifyReassigned(alert: NamedAlert | null, ownerId?: RecordId) {
  const whom = ownerId && tf('to user #{id}', { id: ownerId })
  return notifyStep('REASSIGNED', alert, t('Alert reassigned'), label => dotted(label, whom))
}

export function notifyPheic(alert: NamedAlert | null, reason?: Text) {
  const why = reason?.slice(0, REASON_LENGTH)
  return notifyStep('PHEIC', alert, t('PHEIC pathway entered'), label => dotted(label, why))
}

export function notifyComment(
  alert: NamedAlert | null,
  { author, snippet }: { author?: Text; snippet?: Text },
) {
  // The comment comes before the label, so in a long body it is the label that gets cut.
  const said = `${author ? `${author}: ` : ''}${snippet ?? ''}`
  const title = t('New comment on alert')
  // One alert can get many comments; the offset from the clock gives them different numbers, where
  // a fixed one would let each replace the last.
  return notifyStep('COMMENT', alert, title, label => `${said} (${label})`, timeOffset())
}

export function notifyFollowupCreated(alert: NamedAlert | null, options: { title?: Text }) {
  const describe = (label: string) => dotted(options.title || t('New follow-up'), label)
  // Offset by the clock for the same reason as comments: several tasks may be added to one alert.
  return notifyStep('FOLLOWUP', alert, t('Follow-up added'), describe, timeOffset())
}

export async function notifyOverrideApplied(override: {
  secondary_screening_id?: RecordId
  declared_disease?: Text
  by_user?: Text
}) {
  const id = override.secondary_screening_id
  if (!id) return false
  const body = dotted(override.declared_disease || t('Disease declared'), override.by_user)
  return show(noticeId('OVERRIDE', id), t('Officer override applied'), body, {
    kind: 'OVERRIDE',
    secondary_screening_id: readCount(id),
    route: deepLink.secondaryCase(id),
  })
}

/** `kind` is a kind of record in words, such as "alerts". */
export async function notifySyncFailure({ kind, count }: { kind?: Text; count?: number | null }) {
  // Nothing pending, or a count that makes no sense, gives no notice.
  if (!count || count < 0) return false
  // There is no record to number by, so the first letter of the kind tells the notices apart:
  // "alerts" adds 97. Kinds that begin with the same letter share one notice, and a repeated
  // failure reuses its number.
  const id = noticeId('SYNC_FAIL', 0, kind ? kind.charCodeAt(0) : 0)
  const body = tf('{count} {kind} pending — check Sending records', {
    count,
    kind: kind || t('records'),
  })
  return show(id, t('Sync needs attention'), body, {
    kind: 'SYNC_FAIL',
    route: deepLink.syncQueue(),
  })
}

/**
 * Reaches the notice from `notifyAlert` alone; those of later steps have numbers of their own kind
 * and stay.
 */
export const cancelAlert = (id: RecordId) => cancel(alertNoticeId(id))
export const cancelScreening = (id: RecordId) => cancel(screeningNoticeId(id))
export const cancelFollowup = (id: RecordId) => cancel(followupNoticeId(id))
