import { t, tf } from '@/shell/language/translate'

// All in °C.
/** What a living traveller can have; anything else is a slip of the hand. */
const TEMPERATURE_LIMITS = { min: 30, max: 45 }
/** Readings beyond these are taken, with a request to verify them. */
const TEMPERATURE_WARN_BOUNDS = { low: 34, high: 42 }

/** The number that the text begins with, or null. */
export function readTemperature(text: string): number | null {
  const value = Number.parseFloat(text)
  return Number.isNaN(value) ? null : value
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
  if (value < low) return tf('Below {low} °C — verify the reading', { low })
  if (value > high) return tf('Above {high} °C — verify the reading', { high })
  return ''
}

/** Why a text is no body temperature; empty when it is one. */
export function temperatureRefusal(text: string): string {
  const value = readTemperature(text)
  if (value === null) return t('Not a valid number — cleared.')
  if (isSurvivable(value)) return ''
  const { min, max } = TEMPERATURE_LIMITS
  return value < min
    ? tf('{value}°C is below survivable body temp (min {min}°C). Cleared.', { value, min })
    : tf('{value}°C exceeds survivable limit (max {max}°C). Cleared.', { value, max })
}
