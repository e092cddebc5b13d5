import { countryDisplayName, districtDisplayName } from '@/alerts/words/places'
import type { AuthSession } from '@/records/access/session'
import { formatDateTime } from '@/records/time/timeText'
import { looseText } from '@/records/values'
import { poeDisplayName, riskLevelLabel } from '@/screening/secondary/labels'
import { t, tf, tKnown } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { DetailRow } from '@/shell/widgets/detailRow'
import {
  agoText,
  isPlaceCode,
  isPlaceName,
  lookupPoeName,
  NO_VALUE,
  sentenceCase,
} from '@/shell/wording'

const SEX_LABELS = new Map<unknown, string>([
  ['MALE', 'Male'],
  ['FEMALE', 'Female'],
])

const RISK_TONES = new Map<unknown, Tone>([
  ['CRITICAL', 'danger'],
  ['HIGH', 'warning'],
  ['MEDIUM', 'info'],
])

/** The English words for a code, as they are shown; empty for none. They may be a record's own. */
export const shownWords = (label: string) => label && tKnown(label)

/** A code that no table knows, as it is shown. */
export const codeWords = (code: unknown) => shownWords(sentenceCase(code))

/** A line of a sheet; without a value it shows a dimmed dash, or the words given. */
export function detailRow(
  label: string,
  value: unknown,
  { missing = NO_VALUE, ...look }: { missing?: string } & Pick<DetailRow, 'tone' | 'code'> = {},
): DetailRow {
  const text = looseText(value)
  return text && text !== NO_VALUE
    ? { label, value: text, ...look }
    : { label, value: missing, tone: 'neutral' }
}

export function timeRow(label: string, time: unknown, missing?: string) {
  return detailRow(label, formatDateTime(time), { missing })
}

/** A dash for the two codes that name no sex, and nothing for an unknown code. */
export function sexText(code: unknown) {
  if (code === 'OTHER' || code === 'UNKNOWN') return NO_VALUE
  return shownWords(SEX_LABELS.get(code) ?? '')
}

export function riskText(risk: unknown) {
  if (!risk) return ''
  return shownWords(riskLevelLabel(risk)) || tf('{level} risk', { level: sentenceCase(risk) })
}

/** Low for anything that is not medium or worse, also for no risk at all. */
export const caseTone = (risk: unknown) => RISK_TONES.get(risk) ?? 'success'

export function riskRow(label: string, risk: unknown, missing?: string) {
  const value = shownWords(riskLevelLabel(risk)) || codeWords(risk)
  return detailRow(label, value, { tone: caseTone(risk), missing })
}

/** Only the name of a known code is translated: anything else was typed. */
export function countryText(code: unknown) {
  const name = countryDisplayName(code)
  return name === looseText(code).trim() ? name : tKnown(name)
}

// A place is named as the user's own account names it, and never by its code.

export function poePlaceName(code: unknown, user: AuthSession) {
  if (!code) return NO_VALUE
  const name = poeDisplayName(code, user, lookupPoeName)
  return isPlaceName(name) ? name : t('Point of entry not named')
}

export function districtPlaceName(code: unknown, user: AuthSession) {
  if (!code) return NO_VALUE
  if (code === user.district_code && isPlaceName(user.district_name)) return user.district_name
  const rest = looseText(code).replace(/^[A-Z]{2}-[A-Z]{2,3}-/, '')
  return isPlaceCode(rest) ? t('District not named') : districtDisplayName(rest)
}

export function provincePlaceName(code: unknown, user: AuthSession) {
  if (!code) return NO_VALUE
  const isOwn = code === user.province_code || code === user.pheoc_code
  const ownName = isOwn && [user.province_name, user.pheoc_name].find(isPlaceName)
  return ownName || (isPlaceCode(code) ? t('Province not named') : looseText(code))
}

export const ageText = (time: unknown, now: number) => agoText(time, 'device', now) || NO_VALUE
