/*
 * Turns one queue row into labelled lines for a detail view, in three groups: the traveller, the
 * referral and its identifiers. Small helpers settle how a missing or translated value reads,
 * while the exported functions choose the order, the tones and which lines drop out.
 */
import type { SessionUser } from '@/records/access/session'
import { SYNC_STATUS } from '@/records/appConfig'
import { formatDateTime } from '@/records/time/timeText'
import { findCountry } from '@/reference/countries'
import { t } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { lookupPoeName, NO_VALUE, priorityLabel, priorityTone } from '@/shell/wording'
import {
  poeDisplayName,
  queueStatusLabel,
  referralReasonLabel,
  referralSexLabel,
} from '../../labels'
import { travellerDirection } from '../../referralReason'
import type { QueueRow } from '../queueRow'
import { temperatureOf } from './texts'

/**
 * Null and the empty string both end as NO_VALUE. A queue row holds '' for a traveller without a
 * name, so `??` here would leave that line blank.
 */
const line = (label: string, value: string | null): DetailRow => ({
  label,
  value: value || NO_VALUE,
})
const wordLine = (label: string, english: string | null) => line(label, english && t(english))
const timeLine = (label: string, time: string | null) => line(label, formatDateTime(time))

/**
 * A missing name or sex keeps its line, but an unknown screener's line is left out.
 */
export function travellerRows(row: QueueRow): DetailRow[] {
  const temperature = temperatureOf(row)
  return [
    line(t('Full Name'), row.traveler_full_name),
    wordLine(t('Sex'), row.gender && referralSexLabel(row.gender)),
    wordLine(t('Direction'), travellerDirection(row)),
    { ...line(t('Temperature'), temperature?.text ?? t('Not recorded')), tone: temperature?.tone },
    timeLine(t('Captured'), row.captured_at ?? row.notification_created_at),
    ...(row.screener_name ? [line(t('Screener'), row.screener_name)] : []),
  ]
}

/**
 * The opened and closed lines appear only once the row has those times.
 */
export function referralRows(row: QueueRow, user: SessionUser): DetailRow[] {
  return [
    { ...wordLine(t('Priority'), priorityLabel(row.priority)), tone: priorityTone(row.priority) },
    wordLine(t('Status'), queueStatusLabel(row.notification_status)),
    wordLine(t('Reason'), referralReasonLabel(row.reason_code)),
    line(t('POE'), poeDisplayName(row.poe_code, user, lookupPoeName)),
    timeLine(t('Created'), row.notification_created_at),
    ...(row.opened_at ? [timeLine(t('Opened'), row.opened_at)] : []),
    ...(row.closed_at ? [timeLine(t('Closed'), row.closed_at)] : []),
  ]
}

/**
 * A sync status without a label shows as its raw code. `code` is false while the id is null, so
 * the waiting text is not marked as one.
 */
export function identifierRows({ sync_status, notification_id: id }: QueueRow): DetailRow[] {
  const syncLabel = SYNC_STATUS.LABELS[sync_status]
  return [
    line(t('Sync'), syncLabel ? t(syncLabel) : sync_status),
    { label: t('Server ID'), value: id ?? t('Pending sync'), code: id !== null },
  ]
}

/** A country's English name by its code of two or three letters; empty for an unknown one. */
export function countryName(code: string): string {
  return findCountry(code)?.name ?? ''
}
