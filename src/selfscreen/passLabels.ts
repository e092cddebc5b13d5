/*
 * Gives the words and tones for the codes of a pass. A code is looked up by its upper key, and one
 * that the tables lack falls back to what the caller names.
 */
import { capitalised } from '@/records/values'
import { t } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import { sexLabel, upperKey } from '@/shell/wording'

const RISK_LABELS = new Map([
  ['HIGH', 'High risk'],
  ['MEDIUM', 'Medium risk'],
  ['LOW', 'Low risk'],
])

const RISK_TONES = new Map<string, Tone>([
  ['HIGH', 'danger'],
  ['MEDIUM', 'warning'],
  ['LOW', 'success'],
])

const PASS_LABELS = new Map([
  ['ISSUED', 'Pass not used yet'],
  ['USED', 'Pass used'],
  ['REVOKED', 'Pass revoked'],
  ['EXPIRED', 'Pass expired'],
])

/** A code's words in the display language. A code of which the table knows nothing is not sent away. */
export function labelOf(labels: ReadonlyMap<string, string>, code: unknown, otherwise: string) {
  return t(labels.get(upperKey(code))) || otherwise
}

/**
 * The default is worked out at each call, so it follows the language of that moment.
 */
export const riskLabel = (band: unknown, otherwise = t('Risk not given')) =>
  labelOf(RISK_LABELS, band, otherwise)

export const riskTone = (band: unknown) => RISK_TONES.get(upperKey(band)) ?? 'neutral'

/**
 * An unknown status is shown as it came, and a missing or empty one as a dash.
 */
export const passLabel = (status: string | null) => labelOf(PASS_LABELS, status, status || '—')

/**
 * Falls from the translated label to the raw text, then to nothing.
 */
export const sexText = (sex: string | null) => t(sexLabel(sex) || null) || sex || ''

export function capitalizeWord(text: string | null) {
  return text ? capitalised(text.toLowerCase()) : '—'
}
