/*
 * Words the state of the open case: its sync, its course over time, its assessment and the
 * diseases suspected. A row or entry that does not apply is given to `present` as a falsy value
 * instead of being built. The wording of the disposition is shared by the timeline and the
 * assessment, so the two agree.
 */
import { emergencySigns } from '@/records/caseFields'
import { formatDateTime, minutesBetween } from '@/records/time/timeText'
import { looseText, readCount, spaced } from '@/records/values'
import {
  outcomeLabel,
  queueStatusLabel,
  routingLevelLabel,
  syndromeLabel,
} from '@/screening/secondary/labels'
import { t, tf } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { dotted, NO_VALUE, sentenceCase, shortDeviceId } from '@/shell/wording'
import { caseRefusal, syncStateDetail } from '../../rowSync'
import { type Entry, present } from '../../views'
import { codeWords, detailRow, riskRow, shownWords, timeRow } from '../../words'
import { linkedRecord, rankOf, type SecondaryCaseDetail } from './caseDetail'

export function caseDuration({ opened_at, closed_at }: SecondaryCaseDetail) {
  const minutes = minutesBetween(opened_at, 'device', closed_at)
  if (minutes === null) return ''
  // From 08:00 to 09:35 is 95 minutes, hence "1h 35m"; exactly 60 gives "1h 0m". Times that cannot
  // be read have already returned an empty text.
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`
}

export function syncRows(held: SecondaryCaseDetail, sending: boolean) {
  const { last_sync_error: error, sync_attempt_count: attempts } = held
  // The status on the linked referral goes before the copy on the case, which serves when the
  // referral is not at hand or has no status.
  const referralStatus = linkedRecord(held.notification)?.status || held.notification_status
  const device = dotted(sentenceCase(held.platform) || NO_VALUE, shortDeviceId(held.device_id))
  // An attempt count that is missing fails `> 0` just as 0 does, so neither gets a row. The raw
  // error only decides whether its row appears; the words come from `caseRefusal`.
  return present<DetailRow>([
    detailRow(t('What happens next'), syncStateDetail(held, sending)),
    detailRow(t('Server ID'), held.id, { missing: t('Not yet assigned') }),
    timeRow(t('Synced at'), held.synced_at, t('Never')),
    attempts > 0 && detailRow(t('Attempts'), attempts),
    error && detailRow(t('Last error'), caseRefusal(held), { tone: 'danger' }),
    detailRow(t('Platform'), device),
    detailRow(t('Record version'), `v${held.record_version}`),
    detailRow(t('Notification status'), referralStatus && t(queueStatusLabel(referralStatus))),
  ])
}

/**
 * The label is chosen from the whole case, not from the disposition code alone.
 */
const dispositionText = (held: SecondaryCaseDetail) => shownWords(outcomeLabel(held))

export function timeline(held: SecondaryCaseDetail) {
  const { opened_at, dispositioned_at, closed_at } = held
  const duration = caseDuration(held)
  const opener = tf('by {name}', { name: held.opener_name ?? NO_VALUE })
  // The opening is listed even without a time, with a dash in its place; the later steps need
  // theirs. A duration that cannot be worked out is an empty text and adds no words.
  return present<Entry>([
    { title: t('Case Opened'), lines: [formatDateTime(opened_at) || NO_VALUE, opener] },
    dispositioned_at && {
      title: t('Dispositioned'),
      lines: [formatDateTime(dispositioned_at), dispositionText(held) || NO_VALUE],
    },
    closed_at && {
      title: t('Case Closed'),
      lines: [formatDateTime(closed_at), duration && tf('Duration: {duration}', { duration })],
    },
  ])
}

export const syndromeRow = (held: SecondaryCaseDetail) =>
  detailRow(t('Syndrome'), shownWords(syndromeLabel(held.syndrome_classification)))

export function assessmentRows(held: SecondaryCaseDetail) {
  // Null means that nothing can be said, and the row is left out. A stored 0 alone gives null, but
  // together with a triage category it gives "No".
  const hasSigns = emergencySigns(held)
  // A follow-up that names no level is still shown as required.
  const followUp = shownWords(routingLevelLabel(held.followup_assigned_level)) || t('Required')
  /** Only a filing decides that nobody has to follow. */
  const noFollowUp = held.stage === 'filed' && t('Not required')
  return present<DetailRow>([
    syndromeRow(held),
    riskRow(t('Risk Level'), held.risk_level),
    detailRow(t('Triage'), codeWords(held.triage_category)),
    detailRow(t('Appearance'), codeWords(held.general_appearance)),
    hasSigns !== null &&
      detailRow(t('Emergency Signs'), hasSigns ? t('YES') : t('No'), {
        tone: hasSigns ? 'danger' : undefined,
      }),
    detailRow(t('Disposition'), dispositionText(held)),
    detailRow(t('Follow-up'), held.followup_required ? followUp : noFollowUp),
  ])
}

export function suspectedDiseases(held: SecondaryCaseDetail): Entry[] {
  // Sorted as a copy, because `sort` works in place and would reorder the list held by the detail.
  // A disease without a rank counts as 1, and equal ranks keep their order.
  return [...held.suspected_diseases]
    .sort((a, b) => rankOf(a) - rankOf(b))
    .map(disease => {
      const name = spaced(looseText(disease.disease_code)).toUpperCase()
      // Shown as stored, without scaling; a confidence of 0 or none gets no wording.
      const percent = readCount(disease.confidence)
      return {
        title: `#${rankOf(disease)} ${name}`,
        lines: [percent && tf('{percent}% confidence', { percent }), looseText(disease.reasoning)],
      }
    })
}
