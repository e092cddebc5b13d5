import { isBlank } from '@/records/lists'
import { readCount } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { type AggregatedTemplateColumn, hasColumn, isNumeric, isRequired } from './template'

/** A number field that was emptied holds the empty text. */
export type ReportValue = number | string | boolean
/** By column key. A map, since `constructor` is as good a key as any. */
export type ReportValues = ReadonlyMap<string, ReportValue>
export type Columns = readonly AggregatedTemplateColumn[]

export const MAX_NOTE_LENGTH = 255

/** 0 for whatever is no number. */
export const numberAt = (values: ReportValues, key: string) => readCount(values.get(key)) ?? 0

/** Without the dust of binary fractions: 0.3 − 0.1 is 0.2. */
export const rounded = (value: number) => Number(value.toFixed(6))

export function blankReportValues(columns: Columns): ReportValues {
  const blankOf = (column: AggregatedTemplateColumn) => {
    if (isNumeric(column)) return 0
    return column.data_type === 'BOOLEAN' ? false : ''
  }
  return new Map(columns.map(column => [column.column_key, blankOf(column)]))
}

/** The totals that follow from other columns, whatever was typed into them. */
export function derivedColumnKeys(columns: Columns) {
  const keys = new Set<string>()
  if (hasColumn(columns, 'total_screened', 'total_male', 'total_female')) keys.add('total_screened')
  if (hasColumn(columns, 'total_asymptomatic', 'total_symptomatic', 'total_screened')) {
    keys.add('total_asymptomatic')
  }
  return keys
}

export function deriveReportTotals(columns: Columns, values: ReportValues): ReportValues {
  const derived = derivedColumnKeys(columns)
  const totals = new Map(values)
  const count = (key: string) => numberAt(totals, key)
  if (derived.has('total_screened')) {
    totals.set('total_screened', count('total_male') + count('total_female'))
  }
  if (derived.has('total_asymptomatic')) {
    const rest = count('total_screened') - count('total_symptomatic')
    totals.set('total_asymptomatic', Math.max(0, rest))
  }
  return totals
}

/** Such a report is sent only once the officer has confirmed it. */
export function reportsNobody(columns: Columns, values: ReportValues) {
  const screened = numberAt(deriveReportTotals(columns, values), 'total_screened')
  return hasColumn(columns, 'total_screened') && screened === 0
}

function numberMessage(column: AggregatedTemplateColumn, value: number | null) {
  if (value === null) return isRequired(column) ? t('Enter a number') : ''
  const below = (min: number) => tf('Cannot be below {min}', { min })
  const above = (max: number) => tf('Cannot be more than {max}', { max })
  const [min, max] = [readCount(column.min_value), readCount(column.max_value)]
  if (value < 0) return below(0)
  if (column.data_type === 'INTEGER' && !Number.isInteger(value)) return t('Whole numbers only')
  if (column.data_type === 'PERCENT' && value > 100) return above(100)
  if (min !== null && value < min) return below(min)
  return max !== null && value > max ? above(max) : ''
}

function messageOf(column: AggregatedTemplateColumn, value: ReportValue | undefined) {
  if (isNumeric(column)) return numberMessage(column, readCount(value))
  const isMissing = column.data_type !== 'BOOLEAN' && isRequired(column) && isBlank(value)
  return isMissing ? t('Required') : ''
}

/** What is wrong, by column key; empty for a report that may be sent. */
export function validateReportValues(columns: Columns, values: ReportValues) {
  const totals = deriveReportTotals(columns, values)
  const messages = new Map<string, string>()
  for (const column of columns) {
    const message = messageOf(column, totals.get(column.column_key))
    if (message) messages.set(column.column_key, message)
  }
  const isTooMany = numberAt(totals, 'total_symptomatic') > numberAt(totals, 'total_screened')
  if (isTooMany && totals.has('total_symptomatic') && hasColumn(columns, 'total_screened')) {
    messages.set('total_symptomatic', t('Cannot be more than the total screened'))
  }
  return messages
}
