import { formatDayMonthTime } from '@/records/time/timeText'
import { t, tf } from '@/shell/language/translate'
import { labelOf } from '../../passLabels'
import { selfScreenTriageInput, triageSelfScreen } from '../../selfScreenTriage'
import { type BoothTemperature, isFeverish, observedTemperature } from '../aids/boothTemperature'
import { button, byHand, cancel, next, openCase, withoutPass } from './cardButtons'
import {
  arrivalText,
  clearedRows,
  decideRows,
  poeNoticeText,
  recordRow,
  referRows,
  temperatureRow,
  travellerRow,
} from './cardRows'
import type { ResultCard } from './resultCard'
import { isReferralClosed, type PassVerifyResponse, type RouteData } from './routeCalls'

type Reading = BoothTemperature | null

const VERIFIED_TITLES = new Map([
  ['ISSUED', 'Pass issued'],
  ['USED', 'Pass used'],
  ['REVOKED', 'Pass revoked'],
  ['EXPIRED', 'Pass expired'],
])

const triageOf = (sent: RouteData['sent']) => triageSelfScreen(selfScreenTriageInput(sent))

/**
 * A fever that the officer has measured always refers. Else the server's word decides, and the
 * phone's own triage only where the server says nothing.
 */
function callsForReferral({ next_action, sent }: RouteData, reading: Reading) {
  if (isFeverish(reading) || next_action === 'REFER') return true
  return next_action !== 'CLEARED' && triageOf(sent).symptomatic
}

/** The officer's reading takes the place of what the traveller declared. */
function withReading(data: RouteData, reading: Reading): RouteData {
  if (!reading) return data
  const temperature = observedTemperature(reading)
  return { ...data, temperature, sent: { ...data.sent, temperature } }
}

/** Whoever has symptoms that the officer sees is referred with them, whatever the pass tells. */
export function decideCard(
  answer: RouteData,
  ref: string,
  reading: Reading,
  seesSymptoms: boolean,
): ResultCard {
  const data = withReading(answer, reading)
  const refer = seesSymptoms || callsForReferral(data, reading)
  const followUp = data.follow_up_required || triageOf(data.sent).follow_up
  const observe = button(t('Officer sees symptoms'), scanner => scanner.openObserveSheet())
  return {
    kind: 'decide',
    nextAction: 'DECIDE',
    title: refer ? t('Symptoms reported') : t('No symptoms reported'),
    ref: data.public_ref || ref,
    notice: poeNoticeText(data),
    rows: decideRows(data, !refer && followUp),
    foot: t('Nothing recorded yet'),
    refer,
    primary: button(refer ? t('Start secondary screening') : t('Record · cleared'), scanner =>
      seesSymptoms ? scanner.openObserveSheet() : scanner.record(),
    ),
    secondary: refer ? undefined : observe,
    cancel: cancel(),
  }
}

/**
 * Without an answer, only the officer's reading can tell of a referral. A saved scan tells of no
 * symptoms that the officer sees, and would clear them: they are recorded by hand.
 */
export function offlineCard(ref: string, reading: Reading, seesSymptoms: boolean): ResultCard {
  const refer = isFeverish(reading)
  const save = button(
    refer ? t('Save · refer when online') : t('Save · record when online'),
    scanner => scanner.queueScanOffline(),
  )
  return {
    kind: 'pending',
    nextAction: 'OFFLINE',
    title: t('No connection · nothing recorded yet'),
    ref,
    rows: [
      { k: t('Pass'), v: ref },
      { k: t('Traveller'), v: t('Shown when the phone is back online') },
      ...(reading
        ? [temperatureRow(t('Temperature'), { temperature: observedTemperature(reading) })]
        : []),
    ],
    body: seesSymptoms
      ? t('The screening has to be recorded by hand, with the symptoms that you see.')
      : t(
          'Save the scan to record it when the signal returns. If the traveller looks unwell, record the screening by hand.',
        ),
    foot: t('Nothing recorded yet'),
    refer,
    ...(seesSymptoms ? { primary: byHand() } : { primary: save, secondary: byHand() }),
    cancel: cancel(),
  }
}

/** Who must be referred does not go on, although the server is still to hear of it. */
export function queuedCard(ref: string, refer: boolean): ResultCard {
  return {
    nextAction: 'QUEUED',
    title: t('Saved · will sync'),
    ref,
    rows: [
      { k: t('Traveller'), v: tf('Pass {reference}', { reference: ref }) },
      { k: t('Status'), v: t('Not yet recorded') },
    ],
    ...(refer
      ? { kind: 'flag', foot: t('Escort to screening room'), signal: 'referred' }
      : {
          kind: 'pending',
          foot: t('No connection — records when the signal returns · auto-returns'),
          dwell: true,
          signal: 'saved',
        }),
  }
}

/** Somebody has yet to examine the traveller. */
const isReferralOpen = (data: RouteData) =>
  Boolean(data.referral.notification_uuid) && !isReferralClosed(data)

/** The card for a screening that the server holds. Only a traveller whom nobody referred is cleared. */
export function recordedCard(data: RouteData, mustBeReferred: boolean): ResultCard {
  const hasEnded = data.already_routed && isReferralClosed(data)
  if (hasEnded && (data.unexamined || !mustBeReferred)) return alreadyCard(data)
  if (data.next_action === 'REFER' && data.referral.notification_uuid) return referCard(data)
  // Sent twice, a referral may be answered with what the traveller has declared.
  if (mustBeReferred && isReferralOpen(data)) return referCard(data)
  if (data.next_action === 'REFER' || mustBeReferred) return referralMissingCard(data)
  return data.already_routed ? alreadyCard(data) : clearedCard(data)
}

function clearedCard(data: RouteData): ResultCard {
  return {
    kind: 'cleared',
    nextAction: 'CLEARED',
    title: t('Screening recorded'),
    ref: data.public_ref,
    notice: poeNoticeText(data),
    rows: clearedRows(data),
    foot: t('Cleared · back to the scanner'),
    dwell: true,
    signal: 'cleared',
  }
}

function referCard(data: RouteData): ResultCard {
  return {
    kind: 'flag',
    nextAction: 'REFER',
    title: t('Referred for screening'),
    ref: data.public_ref,
    notice: poeNoticeText(data),
    rows: referRows(data),
    foot: t('Escort to screening room'),
    signal: 'referred',
    primary: openCase(t('Start secondary screening'), data),
    secondary: next(),
  }
}

function referralMissingCard(data: RouteData): ResultCard {
  return {
    kind: 'warn',
    nextAction: 'REFERRAL_MISSING',
    title: t('Referral not confirmed'),
    ref: data.public_ref,
    rows: [recordRow(data), { k: t('Status'), v: t('Primary screening recorded') }],
    body: t(
      'The server did not return a secondary referral. Ask a supervisor to check the record before the traveller leaves.',
    ),
    foot: t('Do not treat this as cleared'),
    signal: 'stop',
    primary: next(),
    // Another desk has cleared the traveller, so only a new record can refer them.
    cancel: data.already_routed ? byHand() : undefined,
  }
}

export function alreadyCard(data: RouteData, isIll = false): ResultCard {
  return {
    nextAction: 'ALREADY',
    ...(isReferralOpen(data)
      ? {
          kind: 'flag',
          title: t('Referred for screening'),
          foot: t('Escort to screening room'),
          signal: 'referred',
        }
      : {
          kind: 'warn',
          title: t('Already presented'),
          foot: t('No second write — original record shown'),
        }),
    ref: data.public_ref,
    rows: [
      travellerRow(data),
      { k: t('When'), v: formatDayMonthTime(data.recorded_at, 'server') || '—' },
      { k: t('Port'), v: data.recorded_poe_name || data.recorded_poe_code || '—' },
      recordRow(data),
    ],
    unexamined: data.unexamined,
    ...alreadyButtons(data, isIll),
  }
}

/** The traveller of a referral that ended without an examination has to be screened again. */
function alreadyButtons(data: RouteData, isIll: boolean): Partial<ResultCard> {
  if (!data.referral.notification_uuid) return withoutPass(isIll)
  const open = openCase(t('Open case'), data)
  if (!data.unexamined) return { primary: open, secondary: next(), cancel: byHand() }
  return { primary: byHand(), secondary: open, cancel: next() }
}

export function verifyOnlyCard(pass: PassVerifyResponse): ResultCard {
  const status = pass.pass_status.toLowerCase()
  return {
    kind: pass.pass_status === 'ISSUED' ? 'cleared' : 'warn',
    nextAction: 'VERIFY_ONLY',
    title: labelOf(VERIFIED_TITLES, status, `${t('Pass')} ${status}`),
    ref: pass.public_ref,
    rows: [
      { k: t('Traveller'), v: pass.name_initial || '—' },
      { k: t('Port'), v: pass.intended_poe_name || pass.intended_poe_code || '—' },
      { k: t('Arrival'), v: arrivalText(pass.expected_arrival_date) },
    ],
    foot: t('Verification only — sign in to record a screening'),
  }
}
