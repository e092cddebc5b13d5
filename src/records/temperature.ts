import { readCount, upperCode } from './values'

export const FEVER_THRESHOLD_C = 38

/** A stored reading in °C; a missing unit counts as "C". Null when there is no number. */
export function toCelsius(value: unknown, unit?: unknown): number | null {
  const reading = readCount(value)
  if (reading === null) return null
  return upperCode(unit) === 'F' ? ((reading - 32) * 5) / 9 : reading
}

export const isFever = (celsius: number | null) => celsius !== null && celsius >= FEVER_THRESHOLD_C

interface Measured {
  temperature_value?: unknown
  temperature_unit?: unknown
  temperature_c?: unknown
}

/** A record's temperature in °C with two decimals, so that 100.4 °F is 38; null without one. */
export function celsiusOf(record: Measured | null | undefined): number | null {
  const celsius =
    toCelsius(record?.temperature_value, record?.temperature_unit) ??
    toCelsius(record?.temperature_c)
  return celsius === null ? null : Math.round(celsius * 100) / 100
}

export const isFebrile = (record: Measured | null | undefined) => isFever(celsiusOf(record))

export type TemperatureBand = 'crit' | 'warn' | 'normal'

export function temperatureBand(celsius: number | null): TemperatureBand | null {
  if (celsius === null) return null
  if (celsius >= 38.5) return 'crit'
  return celsius >= 37.5 ? 'warn' : 'normal'
}

/** 36.8 from "36,8 °C": digits with at most one point. */
export function cleanTemperature(text: string): string {
  const [whole = '', ...decimals] = text
    .replace(',', '.')
    .replace(/[^\d.]/g, '')
    .split('.')
  return decimals.length > 0 ? `${whole}.${decimals.join('')}` : whole
}

/** With one decimal; halves go up, where `toFixed` alone reads 38.05 as 38.0. */
export const oneDecimal = (value: number) => (Math.round(value * 10) / 10).toFixed(1)
