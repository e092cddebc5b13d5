/*
 * Holds the texts that the war room's parts share: times, and short descriptions of an alert. The
 * time helpers differ in the clock they name, and give `NO_VALUE` where formatting yields nothing.
 * The alert helpers try the most telling field first and fall back step by step.
 */
import type { SessionUser } from '@/records/access/session'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { formatDate, formatDateTime, formatTime } from '@/records/time/timeText'
import { t, tKnown } from '@/shell/language/translate'
import { ageLabel, dotted, NO_VALUE } from '@/shell/wording'
import { ihrTierExplainer } from '../words/alertLabels'
import { codeText, humaniseCode } from '../words/codeWords'
import { alertHeadline } from '../words/headline'

export const serverDateTimeText = (time: unknown) => formatDateTime(time, 'server') || NO_VALUE
export const deviceDateTimeText = (time: unknown) => formatDateTime(time, 'device') || NO_VALUE
export const wallDateTimeText = (time: unknown) => formatDateTime(time, 'wall') || NO_VALUE
export const serverTimeText = (time: unknown) => formatTime(time, 'server') || NO_VALUE
export const wallDateText = (date: unknown) => formatDate(date, 'wall') || NO_VALUE

export const labelOrCode = (label: string, code: string) => tKnown(label) || codeText(code)

/** The server gives a confidence now as a fraction, now in percent. */
export function percentValue(confidence: number) {
  // 0.87 and 87 both give 87. Exactly 1 counts as a fraction and gives 100.
  return Math.round(confidence <= 1 ? confidence * 100 : confidence)
}

/**
 * A code or label on the alert goes before the sketch from sex, age and nationality. For the
 * sketch, FEMALE gives "F" and 34 gives "34y"; an age below two is worded by `ageLabel`.
 */
export function travellerLabel(alert: ServerAlertRow) {
  const { traveler_gender: sex, traveler_age_years: age, traveler_nationality } = alert
  const years = age && (age < 2 ? ageLabel(age) : `${age}y`)
  const sketch = dotted(sex?.charAt(0).toUpperCase(), years, traveler_nationality)
  return alert.traveler_anonymous_code || alert.traveler_label || sketch || t('Anonymous')
}

/**
 * Without a disease name, the headline is asked for only if a code, syndrome or title is there to
 * build on.
 */
export function conditionLine(alert: ServerAlertRow) {
  if (alert.top_disease_name) return tKnown(alert.top_disease_name)
  const saysAnything = alert.top_disease_code || alert.syndrome || alert.alert_title
  return saysAnything ? alertHeadline(alert) : t('Investigation')
}

export function ihrTierPill(alert: ServerAlertRow) {
  const { tier } = ihrTierExplainer(alert)
  if (tier === null) return ''
  return tier === 1 ? t('Must always be reported') : t('Needs an assessment')
}

/**
 * `alertHeadline(null)` is the headline for no alert at all. A rule that gets the same text is one
 * the headline has no words for, so its code is shown instead.
 */
export function firedRuleText(rule: string) {
  const headline = alertHeadline({ alert_code: rule })
  return headline === alertHeadline(null) ? humaniseCode(rule) : headline
}

/**
 * The user's own province name serves only when the alert carries that province's code. The bare
 * code is the last resort before `NO_VALUE`.
 */
export function alertProvinceName(alert: ServerAlertRow, user: SessionUser) {
  const own = alert.pheoc_code === user.province_code && user.province_name
  return alert.province_name || alert.pheoc_name || own || alert.pheoc_code || NO_VALUE
}

/** Evidence may only lead to a web page: the server keeps whatever address it was given. */
export const isWebAddress = (address: string) => /^https?:\/\//i.test(address)
