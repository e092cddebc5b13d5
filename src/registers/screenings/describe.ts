/*
 * Turns a screening row into the words, icons and tones of its card, and the set filters into
 * removable chips. `screeningCard` gathers the status tags, the referral chain and the reading,
 * each with a fallback for what the row lacks. `activeFilters` works on the live filter object:
 * removing a chip writes to it directly. Optional tags and chips are written as conditions, and
 * `present` drops those that do not apply.
 */
import type { AuthSession } from '@/records/access/session'
import { STORES } from '@/records/database/stores'
import { isSettled } from '@/records/sync'
import { formatTime } from '@/records/time/timeText'
import { queueStatusLabel } from '@/screening/secondary/labels'
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { caseStatusLabel, dotted, NO_VALUE } from '@/shell/wording'
import { optionLabel } from '../filterValues'
import { refusalText, syncStatusTone } from '../rowSync'
import { type ActiveFilter, type CardView, type Optional, present, type Tag } from '../views'
import { caseTone, codeWords, poePlaceName, riskText, sexText, shownWords } from '../words'
import { PERIOD_OPTIONS, type PrimaryRegisterFilters, periodWords, SYNC_OPTIONS } from './filters'
import { isVoided, type PrimaryRegisterRow, readingText } from './rows'

/**
 * The keys are `unknown` so that a status can be looked up as it was stored; one that is not in
 * the map gives undefined and leads to a fallback.
 */
const CASE_STATUS_LABELS = new Map<unknown, string>([
  ['OPEN', 'Open'],
  ['IN_PROGRESS', 'In Progress'],
  ['DISPOSITIONED', 'Dispositioned'],
  ['CLOSED', 'Closed'],
])

const PROGRESS_TONES = new Map<unknown, Tone>([
  ['OPEN', 'warning'],
  ['IN_PROGRESS', 'info'],
])

const FLAG_TONES = new Map<unknown, Tone>([
  ['CRITICAL', 'danger'],
  ['HIGH', 'warning'],
  ['LOW', 'info'],
])

const AVATARS = new Map<unknown, Tag>([
  ['MALE', { text: '', icon: 'male', tone: 'info' }],
  ['FEMALE', { text: '', icon: 'female', tone: 'brand' }],
])

export function caseStatusWords(status: unknown) {
  // This register's own label goes first, then the shared one. If neither gives any words, the
  // code itself is made readable, so a new status still shows something.
  return shownWords(CASE_STATUS_LABELS.get(status) ?? caseStatusLabel(status)) || codeWords(status)
}

export const temperatureTone = (row: PrimaryRegisterRow) => FLAG_TONES.get(row.temperature_flag)

export function statusTags(row: PrimaryRegisterRow) {
  return present<Tag>([
    row.symptoms_present
      ? { text: t('Symptomatic'), icon: 'alert', tone: 'danger' }
      : { text: t('Asymptomatic'), icon: 'check', tone: 'success' },
    isVoided(row) && { text: t('Voided'), icon: 'blocked' },
    row.referral_created && { text: t('Referred'), tone: 'warning' },
  ])
}

function chainTags(row: PrimaryRegisterRow) {
  const { notification_status: referral, secondary_case_status: held } = row
  // A risk level alone gives no tags: there must be a referral, its status or a case. A referral
  // without any status yet passes this line but adds no tag by itself.
  if (!row.referral_created && !referral && !held) return []
  const risk = row.secondary_risk_level
  return present<Tag>([
    referral && {
      text: tf('Referral: {status}', { status: t(queueStatusLabel(referral)) }),
      tone: PROGRESS_TONES.get(referral),
    },
    held && {
      text: tf('Case: {status}', { status: caseStatusWords(held) }),
      tone: PROGRESS_TONES.get(held),
    },
    risk && { text: riskText(risk), tone: caseTone(risk) },
  ])
}

/** Why the server refused a screening, and what to do about it. */
export function screeningRefusal({ last_sync_error, ...row }: PrimaryRegisterRow) {
  // The referral matters to the advice just while the record needs attention. The traveller then
  // counts as examined once a case status exists, and as referred before that; otherwise no
  // traveller is passed on.
  const isReferred = row.referral_created && row.needs_attention
  const traveller = row.secondary_case_status ? 'examined' : 'referred'
  return refusalText(last_sync_error, STORES.PRIMARY_SCREENINGS, isReferred ? traveller : undefined)
}

export function screeningCard(row: PrimaryRegisterRow, user: AuthSession): CardView {
  const sex = sexText(row.gender)
  const symptomTone = row.symptoms_present ? 'danger' : 'success'
  // Being voided outranks symptoms in the card's tone, so a voided symptomatic row is neutral,
  // though its tags still say Symptomatic. A settled row asks for no attention even when its mark
  // is still set.
  return {
    tone: isVoided(row) ? 'neutral' : symptomTone,
    status: statusTags(row),
    needsAttention: row.needs_attention && !isSettled(row),
    time: row.captured_at,
    avatar: AVATARS.get(row.gender) ?? { text: '?', tone: 'neutral' },
    name: row.traveler_full_name || sex || t('Unknown'),
    traveller: dotted(sex || NO_VALUE, formatTime(row.time) || NO_VALUE),
    temperature: { text: readingText(row) || t('No temp'), tone: temperatureTone(row) },
    findings: chainTags(row),
    footer: dotted(row.screener_name || t('Unknown officer'), poePlaceName(row.poe_code, user)),
  }
}

/** One chip for each filter but the status, which its tab shows. */
export function activeFilters(filters: PrimaryRegisterFilters): ActiveFilter[] {
  const { gender, symptoms_present, referral_created, sync_status, datePreset, tempPreset } =
    filters
  const chip = (text: string, cleared: Partial<PrimaryRegisterFilters>, tone?: Tone) => ({
    text,
    tone,
    removeLabel: tf('Remove the filter {name}', { name: text }),
    // Changes the caller's object in place, so `filters` must be the register's own and not a
    // copy. Fields not named in `cleared` keep their values.
    remove: () => Object.assign(filters, cleared),
  })
  // A custom period is named by its dates, since its option label would not say which days are
  // meant.
  const period =
    datePreset === 'custom' ? periodWords(filters) : t(optionLabel(PERIOD_OPTIONS, datePreset))
  const chips: Optional<ActiveFilter>[] = [
    gender && chip(sexText(gender), { gender: null }),
    symptoms_present &&
      chip(t(symptoms_present === '1' ? 'Symptomatic' : 'Asymptomatic'), {
        symptoms_present: null,
      }),
    referral_created &&
      chip(t(referral_created === '1' ? 'Referred' : 'Not Referred'), { referral_created: null }),
    sync_status &&
      chip(
        t(optionLabel(SYNC_OPTIONS, sync_status)),
        { sync_status: null },
        syncStatusTone(sync_status),
      ),
    datePreset !== 'all' && chip(period, { datePreset: 'all' }),
    tempPreset && chip(`≥${tempPreset}°C`, { tempPreset: null }),
    filters.showFeverOnly && chip(t('Fever only'), { showFeverOnly: false }),
  ]
  return present(chips)
}
