import { t } from '@/shell/language/translate'

// All in °C.
const FEVER_THRESHOLD_C = 38
/** What a living traveller can have; anything else is a slip of the hand. */
const TEMPERATURE_LIMITS = { min: 30, max: 45 }
/** Readings beyond these are taken, with a request to verify them. */
const TEMPERATURE_WARN_BOUNDS = { low: 34, high: 42 }

/** The number that the text begins with, or null. */
export function readTemperature(text: string): number | null {
  const value = Number.parseFloat(text)
  return Number.isNaN(value) ? null : value
}

export const isFever = (value: number | null) => value !== null && value >= FEVER_THRESHOLD_C

export type TemperatureBand = 'crit' | 'warn' | 'normal'

export function temperatureBand(value: number | null): TemperatureBand | null {
  if (value === null) return null
  if (value >= 38.5) return 'crit'
  return value >= 37.5 ? 'warn' : 'normal'
}

/** 36.8 from "36,8 °C": digits with at most one point. */
export function cleanTemperature(text: string): string {
  const [whole = '', ...decimals] = text
    .replace(',', '.')
    .replace(/[^\d.]/g, '')
    .split('.')
  return decimals.length > 0 ? `${whole}.${decimals.join('')}` : whole
}

const isSurvivable = (value: number) =>
  value >= TEMPERATURE_LIMITS.min && value <= TEMPERATURE_LIMITS.max

/** As in 36.8: the officer has typed all that a thermometer shows. */
export function isCompleteReading(text: string): boolean {
  return /^\d{2}\.\d$/.test(text) && isSurvivable(Number(text))
}

/** A request to verify an unlikely reading; empty for the others. */
export function temperatureWarning(value: number): string {
  const { low, high } = TEMPERATURE_WARN_BOUNDS
  if (!isSurvivable(value)) return ''
  if (value < low) return t('Below {low} °C — verify the reading').replace('{low}', String(low))
  if (value > high) return t('Above {high} °C — verify the reading').replace('{high}', String(high))
  return ''
}

/** Why a text is no body temperature; empty when it is one. */
export function temperatureRefusal(text: string): string {
  const value = readTemperature(text)
  if (value === null) return t('Not a valid number — cleared.')
  if (isSurvivable(value)) return ''
  const { min, max } = TEMPERATURE_LIMITS
  const reason =
    value < min
      ? t('{value}°{unit} is below survivable body temp (min {min}°{unit}). Cleared.')
      : t('{value}°{unit} exceeds survivable limit (max {max}°{unit}). Cleared.')
  return reason
    .replace('{value}', String(value))
    .replace('{min}', String(min))
    .replace('{max}', String(max))
    .replaceAll('{unit}', 'C')
}

/** With one decimal; halves go up, where `toFixed` alone reads 38.05 as 38.0. */
export const oneDecimal = (value: number) => (Math.round(value * 10) / 10).toFixed(1)
