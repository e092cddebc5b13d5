import type { MaybeUser } from '@/records/access/roles'
import { onAppEvent } from '@/records/appEvents'
import { isRecord } from '@/records/guards'
import type { ClockMode } from '@/records/time/timestamps'
import { timeAgo } from '@/records/time/timeText'
import { capitalised, looseText } from '@/records/values'
import { t, tf, tn } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'

/** The form in which codes are compared. */
export function upperKey(value: unknown) {
  return String(value ?? '')
    .trim()
    .toUpperCase()
}

// The words for codes are English: screens show them through `t`.

const OPERATING_STATUS_WORDS = new Map([
  ['NORMAL', 'Operating normally'],
  ['OPERATIONAL', 'Operating normally'],
  ['STANDBY', 'On standby'],
  ['WARNING', 'Needs attention'],
  ['CRITICAL', 'Needs urgent attention'],
  ['OFFLINE', 'Offline'],
  ['UNKNOWN', 'Status unknown'],
])

const ROLE_WORDS = new Map([
  ['SCREENER', 'Screener'],
  ['POE_PRIMARY', 'Primary screener'],
  ['POE_SECONDARY', 'Secondary screening officer'],
  ['POE_DATA_OFFICER', 'Data officer'],
  ['POE_ADMIN', 'Port health in-charge'],
  ['POE_OFFICER', 'Port health officer'],
  ['DISTRICT_SUPERVISOR', 'District supervisor'],
  ['PHEOC_OFFICER', 'Provincial officer'],
  ['NATIONAL_ADMIN', 'National administrator'],
])

const RECORD_STATUS_WORDS = new Map([
  ['COMPLETED', 'Recorded'],
  ['VOIDED', 'Cancelled'],
  ['DRAFT', 'Not finished'],
])

const CASE_STATUS_WORDS = new Map([
  ['OPEN', 'Waiting'],
  ['IN_PROGRESS', 'Being screened'],
  ['DISPOSITIONED', 'Decision made'],
  ['CLOSED', 'Closed'],
])

/** How a point of entry operates; a code without words comes back as it is. */
export function operatingStatusLabel(code: unknown) {
  const text = String(code ?? '')
  return OPERATING_STATUS_WORDS.get(text.toUpperCase()) ?? text
}

export const roleLabel = (key: unknown) => ROLE_WORDS.get(upperKey(key)) ?? 'Officer'

/** The status of a primary screening. */
export const recordStatusLabel = (status: unknown) =>
  RECORD_STATUS_WORDS.get(upperKey(status)) ?? 'Recorded'

/** The status of a secondary case or a referral; empty for an unknown one. */
export const caseStatusLabel = (status: unknown) => CASE_STATUS_WORDS.get(upperKey(status)) ?? ''

export const DIRECTION_LABELS: ReadonlyMap<string, string> = new Map([
  ['ENTRY', 'Arriving'],
  ['EXIT', 'Leaving'],
  ['TRANSIT', 'In transit'],
])

export const SEX_LABELS: ReadonlyMap<string, string> = new Map([
  ['MALE', 'Male'],
  ['FEMALE', 'Female'],
  ['OTHER', 'Other'],
  ['UNKNOWN', 'Not recorded'],
])

export const PRIORITY_LABELS: ReadonlyMap<string, string> = new Map([
  ['CRITICAL', 'Critical'],
  ['HIGH', 'High'],
  ['NORMAL', 'Routine'],
])

/** In the order of the symptom chips. */
export const QUICK_SYMPTOM_LABELS: ReadonlyMap<string, string> = new Map([
  ['fever', 'Fever'],
  ['respiratory', 'Respiratory'],
  ['gastrointestinal', 'Gastrointestinal'],
  ['skin_rash', 'Skin / Rash'],
  ['bleeding', 'Bleeding'],
  ['weakness_malaise', 'Weakness / Malaise'],
  ['general_weakness', 'General Body Weakness'],
  ['pain', 'Pain'],
  ['other', 'Other'],
])

export const directionLabel = (code: unknown) => DIRECTION_LABELS.get(upperKey(code)) ?? ''
export const sexLabel = (code: unknown) => SEX_LABELS.get(upperKey(code)) ?? ''
export const priorityLabel = (priority: unknown) =>
  PRIORITY_LABELS.get(upperKey(priority)) ?? 'Routine'

export function priorityTone(priority: unknown): Extract<Tone, 'danger' | 'warning' | 'info'> {
  const code = upperKey(priority)
  if (code === 'CRITICAL') return 'danger'
  return code === 'HIGH' ? 'warning' : 'info'
}

/** "JOINT_PAIN" as "Joint pain". */
export function sentenceCase(code: unknown) {
  const words = String(code ?? '')
    .toLowerCase()
    .replaceAll('_', ' ')
    .trim()
  return capitalised(words)
}

/** Stands where a value is missing. */
export const NO_VALUE = '—'

/** The parts that there are, with a dot between them. */
export const dotted = (...parts: unknown[]) => parts.filter(Boolean).join(' · ')

/** The first letters of the first two words, in capitals. */
export function initials(name: string): string {
  const words = name.split(/\s+/).filter(Boolean)
  return words
    .slice(0, 2)
    .map(word => Array.from(word)[0]?.toUpperCase())
    .join('')
}

/** A text in which a code, an identifier or a pictograph would reach the user. */
export const TECHNICAL_TOKEN_PATTERN =
  /\b[A-Z]{2}-[A-Z0-9]+-\d{3}\b|\b[A-Z]{2,}_[A-Z0-9_]{2,}\b|[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}|\p{Extended_Pictographic}/u

/** Whether a text is the code of a place, such as "QV-ABC-001", and not its name. */
export function isPlaceCode(value: unknown) {
  return /^[A-Z]{2}(?:-[A-Z0-9]+)+$/.test(String(value ?? '').trim())
}

export function isPlaceName(text: string | null | undefined): text is string {
  return Boolean(text) && !isPlaceCode(text)
}

/** The names of the points of entry by code, id and name, all in capitals. */
export function buildPoeNameIndex(): Map<string, string> {
  const index = new Map<string, string>()
  for (const row of globalThis.POE_MAIN?.poes ?? []) {
    if (!isRecord(row)) continue
    const { id, poe_code, poe_name } = row
    const name = poe_name || poe_code || id
    for (const key of [poe_code, id, poe_name]) {
      if (key) index.set(String(key).toUpperCase(), String(name))
    }
  }
  return index
}

let poeNames = new Map<string, string>()
onAppEvent('poe-main-updated', () => {
  poeNames = buildPoeNameIndex()
})

/** The name of a point of entry by any of its keys; one that nobody knows comes back as it is. */
export function lookupPoeName(value: unknown) {
  const key = String(value ?? '')
  if (!key) return '—'
  if (!poeNames.size) poeNames = buildPoeNameIndex()
  return poeNames.get(key.toUpperCase()) ?? key
}

type NameLookup = (code: string) => string | null | undefined

/** The place that a user is responsible for. Never shows a place code. */
export function userScopeLabel(user: MaybeUser, nameOf: NameLookup = code => code) {
  const isName = (text: unknown) => Boolean(text) && text !== '—' && !isPlaceCode(text)
  const role = upperKey(user?.role_key)
  if (role === 'NATIONAL_ADMIN') return t('Kavelia, national')
  if (role === 'PHEOC_OFFICER') {
    return [user?.province_name, user?.pheoc_name].find(isName) ?? t('Your province')
  }
  if (role === 'DISTRICT_SUPERVISOR') {
    return [user?.district_name].find(isName) ?? t('Your district')
  }
  const poeName = user?.poe_code ? nameOf(user.poe_code) : null
  return [user?.poe_name, poeName, user?.district_name].find(isName) ?? t('Your point of entry')
}

/** As the case form tells an age: below two years the months count. */
export function ageLabel(years: number | null): string {
  if (years === null || !Number.isFinite(years) || years < 0) return ''
  const months = Math.round(years * 12)
  if (months < 12) return tn(months, '{n} month old', '{n} months old')
  if (months === 12) return t('1 year old')
  if (months < 24) return tn(months - 12, '1 year {n} month old', '1 year {n} months old')
  return tn(Math.floor(years), '{n} year old', '{n} years old')
}

/** "34 years"; below two years as the case form tells it. */
export function yearsText(years: number | null) {
  return years === null || years < 2 ? ageLabel(years) : tf('{n} years', { n: years })
}

/** A duration in the two largest units that matter; whole days are enough from one day on. */
export function formatMinutesText(minutes: unknown) {
  const whole = Math.floor(Number(minutes) || 0)
  if (whole < 1) return t('under a minute')
  if (whole < 60) return `${whole} ${t('min')}`
  const hours = Math.floor(whole / 60)
  const rest = whole % 60
  if (hours < 24) return `${hours} ${t('h')}${rest ? ` ${rest} ${t('min')}` : ''}`
  const days = Math.floor(hours / 24)
  return `${days} ${days === 1 ? t('day') : t('days')}`
}

/** `timeAgo` in the display language. */
export function agoText(value: unknown, mode?: ClockMode, now?: number) {
  const english = timeAgo(value, mode, now)
  const n = Number.parseInt(english, 10)
  if (!n) return english && t('Just now')
  if (english.endsWith('m ago')) return tf('{n}m ago', { n })
  return english.endsWith('h ago') ? tf('{n}h ago', { n }) : tf('{n}d ago', { n })
}

/** The first eight digits of a generated id; any other id as it is. */
export function shortDeviceId(deviceId: unknown) {
  const id = looseText(deviceId)
  return /^[\da-f]{8}-[\da-f]{4}-/i.test(id) ? id.slice(0, 8).toUpperCase() : id || NO_VALUE
}
