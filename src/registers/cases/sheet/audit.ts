/*
 * Builds the labelled rows that show where a case came from and how its record is kept. The
 * builders for the linked screening, referral and alert return undefined when the case holds no
 * such record, while the one for the record itself returns its rows in any case. They fetch
 * nothing and read only the detail passed in, so a linked record appears once the detail has been
 * filled from the phone or the server.
 */
import { readAlertRow } from '@/alerts/alertRow'
import { alertStatusLabel } from '@/alerts/words/alertLabels'
import { alertHeadline } from '@/alerts/words/headline'
import type { AuthSession } from '@/records/access/session'
import { queueStatusLabel, routingLevelLabel } from '@/screening/secondary/labels'
import { t } from '@/shell/language/translate'
import { priorityLabel, recordStatusLabel } from '@/shell/wording'
import { isSynced, syncStateLabel } from '../../rowSync'
import {
  detailRow,
  districtPlaceName,
  poePlaceName,
  riskRow,
  sexText,
  shownWords,
  timeRow,
} from '../../words'
import { readingText } from '../describe'
import { linkedRecord, type SecondaryCaseDetail } from './caseDetail'

// The rows of a linked record; none where the case has no such record.

export function screeningRows(held: SecondaryCaseDetail) {
  // An id alone is not enough: `primary_screening` must hold the record itself.
  const screening = linkedRecord(held.primary_screening)
  if (!screening) return undefined
  return [
    detailRow(t('Primary ID'), screening.id, { missing: '' }),
    detailRow(t('Gender (Primary)'), sexText(screening.gender)),
    detailRow(t('Temp (Primary)'), readingText(screening)),
    detailRow(t('Screener'), screening.screener_name),
    timeRow(t('Captured At'), screening.captured_at),
    detailRow(t('Record Status'), t(recordStatusLabel(screening.record_status))),
  ]
}

/**
 * The times here are those of the referral; the case has an `opened_at` and a `closed_at` of its
 * own.
 */
export function referralRows(held: SecondaryCaseDetail) {
  const referral = linkedRecord(held.notification)
  if (!referral) return undefined
  return [
    detailRow(t('Notification ID'), referral.id, { missing: '' }),
    detailRow(t('Status'), t(queueStatusLabel(referral.status))),
    detailRow(t('Priority'), t(priorityLabel(referral.priority))),
    timeRow(t('Opened At'), referral.opened_at),
    timeRow(t('Closed At'), referral.closed_at),
  ]
}

/**
 * The alert goes through its own reader instead of `linkedRecord`, and the headline is made from
 * the row which that reader returns.
 */
export function alertRows(held: SecondaryCaseDetail) {
  const alert = readAlertRow(held.alert)
  if (!alert) return undefined
  return [
    detailRow(t('Alert Code'), alertHeadline(alert)),
    detailRow(t('Status'), alertStatusLabel(alert.status)),
    detailRow(t('Routed To'), shownWords(routingLevelLabel(alert.routed_to_level))),
    riskRow(t('Risk Level'), alert.risk_level),
  ]
}

export function integrityRows(held: SecondaryCaseDetail, user: AuthSession, sending: boolean) {
  // `sending` changes only the words of the sync status. The tone follows `isSynced`, which is
  // given the case alone, so a case on its way keeps its tone until its own sync fields change.
  return [
    detailRow(t('Server ID'), held.id),
    detailRow(t('Record Version'), `v${held.record_version}`),
    detailRow(t('Sync Status'), syncStateLabel(held, sending), {
      tone: isSynced(held) ? 'success' : 'danger',
    }),
    detailRow(t('POE'), poePlaceName(held.poe_code, user)),
    detailRow(t('District'), districtPlaceName(held.district_code, user)),
    detailRow(t('Ref. Data Ver.'), held.reference_data_version, { missing: '' }),
    timeRow(t('Received at Server'), held.server_received_at, t('Never')),
    timeRow(t('Created'), held.created_at, ''),
    timeRow(t('Last Updated'), held.updated_at, ''),
  ]
}
