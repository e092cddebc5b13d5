/*
 * Builds the wording of a screening's sheet: its title, the rows of its panes, the timeline and
 * the chain of what followed. The functions take the ScreeningDetail that useScreeningDetail holds
 * and return texts, rows or sections, translated as they are built; they share no state and can be
 * called in any order. Optional entries are written as conditions inside present, so an entry
 * whose condition fails arrives there as a falsy value. Place names also need the signed-in user,
 * and the sync rows need to know whether sending is under way.
 */
import { alertStatusLabel } from '@/alerts/words/alertLabels'
import { alertHeadline } from '@/alerts/words/headline'
import type { AuthSession } from '@/records/access/session'
import { isSettled } from '@/records/sync'
import { formatDateTime } from '@/records/time/timeText'
import {
  outcomeLabel,
  queueStatusLabel,
  routingLevelLabel,
  syndromeLabel,
} from '@/screening/secondary/labels'
import { t, tf } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import {
  NO_VALUE,
  priorityLabel,
  recordStatusLabel,
  roleLabel,
  shortDeviceId,
} from '@/shell/wording'
import { isSynced, syncStateDetail, syncStateLabel, syncTone } from '../../rowSync'
import { type Entry, present, type Section } from '../../views'
import {
  countryText,
  detailRow,
  districtPlaceName,
  poePlaceName,
  provincePlaceName,
  riskRow,
  sexText,
  shownWords,
  timeRow,
} from '../../words'
import { caseStatusWords, screeningRefusal } from '../describe'
import { isVoided } from '../rows'
import type { ScreeningDetail } from './useScreeningDetail'

export function sheetTitle({ traveler_full_name, gender }: ScreeningDetail) {
  const sex = sexText(gender)
  // The || passes over an empty name as well as a missing one. Without a name, a known sex makes
  // the title; with neither, the general title stands.
  return traveler_full_name || (sex ? tf('{sex} Traveler', { sex }) : t('Primary Screening'))
}

export function syncRows(record: ScreeningDetail, sending: boolean) {
  // The stored error text alone is not enough: on a settled record this pane leaves it out, while
  // auditRows shows it regardless.
  const hasError = record.last_sync_error && !isSettled(record)
  // The error row takes its words from screeningRefusal, where auditRows prints the stored text.
  // What happens next is told only of a record that is not synced.
  return present<DetailRow>([
    detailRow(t('Server ID'), record.id, { missing: t('Not assigned') }),
    timeRow(t('Synced At'), record.synced_at, t('Never')),
    detailRow(t('Attempts'), record.sync_attempt_count),
    timeRow(t('Received by Server'), record.server_received_at, t('Never')),
    !isSynced(record) && detailRow(t('What happens next'), syncStateDetail(record, sending)),
    hasError && detailRow(t('Last Error'), screeningRefusal(record), { tone: 'danger' }),
    detailRow(t('Record Version'), `v${record.record_version}`),
  ])
}

export function timeline(record: ScreeningDetail) {
  const received = record.server_received_at
  // The order is fixed, not sorted by time. A void has no time field of its own, so updated_at
  // stands for it. That is why useScreeningDetail and serverCopies keep the stamp of a voided
  // record instead of taking a later one.
  return present<Entry>([
    {
      title: t('Captured'),
      lines: [formatDateTime(record.captured_at) || NO_VALUE, record.captured_timezone],
    },
    received && { title: t('Received by server'), lines: [formatDateTime(received)] },
    isVoided(record) && {
      title: t('Voided'),
      tone: 'danger',
      lines: [formatDateTime(record.updated_at), record.void_reason],
    },
  ])
}

/** What followed the screening; an alert is told only with its referral or case. */
export function referralChain({ notification, secondary_case: held, alert }: ScreeningDetail) {
  // An alert by itself gives an empty chain, since it is looked at only after this line.
  if (!notification && !held) return []
  // isAlert is set on the alert's entry alone, so it can be told from the others without comparing
  // translated titles.
  return present<{ title: string; rows: DetailRow[]; isAlert?: boolean }>([
    notification && {
      title: t('Notification'),
      rows: [
        detailRow(t('Status'), t(queueStatusLabel(notification.status))),
        detailRow(t('Priority'), t(priorityLabel(notification.priority))),
        timeRow(t('Opened'), notification.opened_at),
        timeRow(t('Closed'), notification.closed_at),
      ],
    },
    held && {
      title: t('Secondary Case'),
      rows: [
        detailRow(t('Status'), caseStatusWords(held.case_status)),
        riskRow(t('Risk'), held.risk_level),
        detailRow(t('Syndrome'), shownWords(syndromeLabel(held.syndrome_classification))),
        detailRow(t('Disposition'), shownWords(outcomeLabel(held))),
        timeRow(t('Opened'), held.opened_at),
        detailRow(t('Opened By'), held.opener_name),
      ],
    },
    alert && {
      title: t('Alert'),
      isAlert: true,
      rows: [
        detailRow(t('Code'), alertHeadline(alert)),
        detailRow(t('Status'), alertStatusLabel(alert.status)),
        detailRow(t('Routed To'), shownWords(routingLevelLabel(alert.routed_to_level))),
      ],
    },
  ])
}

export function clinicalRows(record: ScreeningDetail): DetailRow[] {
  // toRegisterRow has made both of these booleans, so a missing value reads as No here, not as
  // unknown.
  const { symptoms_present: isIll, referral_created: isReferred } = record
  // Each choice is between whole phrases, so t receives a complete text to look up.
  return [
    detailRow(t('Gender'), sexText(record.gender)),
    detailRow(t('Traveler Name'), record.traveler_full_name, { missing: t('Not recorded') }),
    detailRow(t('Symptoms Present'), t(isIll ? 'Yes — Symptomatic' : 'No — Asymptomatic'), {
      tone: isIll ? 'danger' : 'success',
    }),
    detailRow(t('Referral Created'), t(isReferred ? 'Yes — Referred to Secondary' : 'No'), {
      tone: isReferred ? 'warning' : undefined,
    }),
  ]
}

/** For whoever follows the traveller up. The CSV file leaves these out. */
export function contactRows(record: ScreeningDetail) {
  // A list row does not carry these fields. They come from the phone's copy when the sheet opens
  // and from the server's answer after that, so they can be undefined until one of them brings a
  // value.
  return [
    detailRow(t('Phone'), record.phone_number),
    detailRow(t('Email'), record.email),
    detailRow(t('Address'), record.destination_address_text),
  ]
}

export function temperatureWords({ temperature_flag: flag }: ScreeningDetail) {
  // No flag and NORMAL both give an empty text, so a caller can test the result for truth.
  if (!flag || flag === 'NORMAL') return ''
  if (flag === 'CRITICAL') return t('High fever')
  // Whatever is neither CRITICAL nor HIGH ends up as Low, so a new value in temperatureFlag needs
  // its own branch before this line. For example, 38 °C is HIGH and reads Fever, while 35.9 °C is
  // LOW.
  return flag === 'HIGH' ? t('Fever') : t('Low')
}

export function statusRows(record: ScreeningDetail) {
  // toRegisterRow gives a record without a status COMPLETED, so the first row has a status to
  // name. The reason row depends on the reason alone, not on the status.
  return present<DetailRow>([
    detailRow(t('Status'), t(recordStatusLabel(record.record_status)), {
      tone: isVoided(record) ? 'danger' : 'success',
    }),
    record.void_reason && detailRow(t('Void Reason'), record.void_reason, { tone: 'danger' }),
  ])
}

export function screenerSections(record: ScreeningDetail, user: AuthSession): Section[] {
  // Held apart so that roleLabel is asked only about a role that exists; a null goes on to
  // detailRow as it is.
  const role = record.screener_role
  // Place codes are passed with the user because a name such as the province's comes from that
  // user's session. A code without a name gives a phrase like "Province not named", not the code.
  return [
    {
      mark: 'O',
      title: t('Screening Officer'),
      rows: [
        detailRow(t('Full Name'), record.screener_name),
        detailRow(t('Username'), record.screener_username),
        detailRow(t('Role'), role && t(roleLabel(role))),
        detailRow(t('Phone'), record.screener_phone),
      ],
    },
    {
      mark: 'G',
      title: t('Geography'),
      rows: [
        detailRow(t('POE'), poePlaceName(record.poe_code, user)),
        detailRow(t('District'), districtPlaceName(record.district_code, user)),
        detailRow(t('PHEOC'), provincePlaceName(record.pheoc_code, user)),
        detailRow(t('Country'), countryText(record.country_code)),
        detailRow(t('Province'), provincePlaceName(record.province_code, user)),
      ],
    },
    {
      mark: 'D',
      title: t('Device'),
      rows: [
        detailRow(t('Device ID'), shortDeviceId(record.device_id)),
        detailRow(t('Platform'), record.platform, { missing: '' }),
        detailRow(t('App Version'), record.app_version),
      ],
    },
  ]
}

export function auditRows(record: ScreeningDetail, sending: boolean) {
  const error = record.last_sync_error
  // Unlike syncRows, this does not ask whether the record is settled before it shows the error.
  // sending changes the words of the sync status, but its tone comes from the record alone.
  // Created and Last Updated fall back to an empty text, where the sync times say Never.
  return present<DetailRow>([
    detailRow(t('Server ID'), record.id, { missing: t('Not yet synced') }),
    detailRow(t('Client UUID'), record.client_uuid, { code: true }),
    detailRow(t('Record Version'), `v${record.record_version}`),
    detailRow(t('Ref. Data Ver.'), record.reference_data_version, { missing: '' }),
    detailRow(t('Sync Status'), syncStateLabel(record, sending), { tone: syncTone(record) }),
    detailRow(t('Sync Attempts'), record.sync_attempt_count),
    timeRow(t('Synced At'), record.synced_at, t('Never')),
    timeRow(t('Server Received'), record.server_received_at, t('Never')),
    timeRow(t('Created'), record.created_at, ''),
    timeRow(t('Last Updated'), record.updated_at, ''),
    error && detailRow(t('Last Sync Error'), error, { tone: 'danger' }),
  ])
}
