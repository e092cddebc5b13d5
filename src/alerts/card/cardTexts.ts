import type { ServerAlertRow } from '@/records/kinds/alert'
import { celsiusOf, oneDecimal, temperatureBand } from '@/records/temperature'
import { guessClockMode } from '@/records/time/timestamps'
import { formatDayMonth } from '@/records/time/timeText'
import { t, tf, tKnown } from '@/shell/language/translate'
import { dotted, lookupPoeName } from '@/shell/wording'
import { hoursAfterCreation } from '../escalation/timeliness'
import { alertStatusLabel, closeCategoryLabel } from '../words/alertLabels'
import { alertHeadline, syndromePlainName } from '../words/headline'
import { alertPoeName, countryDisplayName } from '../words/places'

const TEMPERATURE_TONES = { crit: 'danger', warn: 'warning', normal: 'success' } as const

export const placeOf = (alert: ServerAlertRow) => alertPoeName(alert, lookupPoeName)

export const cardStatusLabel = ({ status }: ServerAlertRow) =>
  status === 'OPEN' ? t('Open') : alertStatusLabel(status)

export const nationalityOf = (alert: ServerAlertRow) =>
  tKnown(countryDisplayName(alert.traveler_nationality_country_code || alert.traveler_nationality))

/** The server's own count serves only where the time of creation cannot be read. */
export function ageInHours(alert: ServerAlertRow, now: number) {
  const { age } = hoursAfterCreation(alert, now)
  return age === null ? alert.hours_since_creation : Math.max(age, 0)
}

/** Empty for a traveller who is known only as anonymous. */
export function travellerName(alert: ServerAlertRow) {
  const label = alert.traveler_label || alert.traveler_name || ''
  return alert.traveler_full_name || (/^anon/i.test(label) ? '' : label)
}

/** Shown in the unit that it was measured in, judged in °C. */
export function temperatureOf(alert: ServerAlertRow) {
  if (!alert.temperature_value) return null
  return {
    text: `${oneDecimal(alert.temperature_value)}°${alert.temperature_unit || 'C'}`,
    tone: TEMPERATURE_TONES[temperatureBand(celsiusOf(alert)) ?? 'normal'],
  }
}

/** The rule that fired, the place, the syndrome and the disease, as far as they are known. */
export function cardChips(alert: ServerAlertRow) {
  const { alert_code, alert_title, top_disease_name, top_disease_confidence: percent } = alert
  const rule = alert_code && alertHeadline({ alert_code, alert_title })
  return [
    rule !== alertHeadline(alert) && rule,
    alert.poe_code && placeOf(alert),
    syndromePlainName(alert.syndrome),
    top_disease_name &&
      dotted(tKnown(top_disease_name), percent != null && `${Math.round(percent)}%`),
  ].filter(Boolean)
}

/** Who acknowledged the alert, and how it ended. */
export function historyLines(alert: ServerAlertRow) {
  const { acknowledged_by_name: name, acknowledged_at, closed_at, close_category } = alert
  const day = (time: unknown) => formatDayMonth(time, guessClockMode(alert))
  const closed = alert.status === 'CLOSED' && closed_at
  return [
    name && dotted(tf('Acknowledged by {name}', { name }), day(acknowledged_at)),
    closed && dotted(tf('Closed {day}', { day: day(closed) }), closeCategoryLabel(close_category)),
  ].filter(Boolean)
}
