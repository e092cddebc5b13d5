import { withSign } from '@/records/numbers'
import { oneDecimal } from '@/records/temperature'
import { isRateHigh } from '../figures/chartValues'
import type { ReportRow, RowTone } from './pages'

// The rows that recur throughout the report.

/** A count that takes its tone when there is anything to count, and `otherwise` when not; null is unknown. */
export function watched(
  label: string,
  count: number | null,
  tone: RowTone,
  otherwise?: RowTone,
): ReportRow {
  return [label, count, count ? tone : otherwise]
}

export function rate(label: string, percent: number): ReportRow {
  return [label, `${percent}%`, isRateHigh(percent) && 'red']
}

export function change(label: string, difference: number): ReportRow {
  return [label, withSign(difference), difference < 0 ? 'red' : 'green']
}

export const minutes = (count: number | null) => (count === null ? null : `${count} minutes`)

export const degrees = (celsius: number | null) =>
  celsius === null ? null : `${oneDecimal(celsius)}°C`
