/*
 * Turns a submitted report into labelled texts for display, one per given column and in that
 * order. Each value is read out of the report first and then worded by its column's data type.
 */
import { formatCount } from '@/records/numbers'
import { isFlagSet } from '@/records/values'
import { t } from '@/shell/language/translate'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { type ReportRow, readSubmissionValue } from './submissions'
import { type AggregatedTemplateColumn, isNumeric } from './template'
import type { ReportValue } from './values'

type ShownColumn = Pick<AggregatedTemplateColumn, 'column_key' | 'column_label' | 'data_type'>

const CORE_COLUMN_LABELS = new Map([
  ['total_screened', 'Total screened'],
  ['total_male', 'Male'],
  ['total_female', 'Female'],
  ['total_symptomatic', 'With symptoms'],
  ['total_asymptomatic', 'No symptoms'],
])

export function reportColumnLabel({ column_key, column_label }: ShownColumn) {
  // The core labels win over the template's own; any other column falls back to its key when its
  // label is empty.
  return t(CORE_COLUMN_LABELS.get(column_key)) || column_label || column_key
}

export function formatReportValue(column: ShownColumn, value: ReportValue | null | undefined) {
  // 0 and false are values and pass on to the lines below.
  if ((value ?? '') === '') return '—'
  if (column.data_type === 'BOOLEAN') return isFlagSet(value) ? t('Yes') : t('No')
  // A core total can come back as a number under a column of another type, and is formatted as one
  // too.
  return isNumeric(column) || typeof value === 'number' ? formatCount(value) : String(value)
}

/** A submitted report, column by column. */
export function valueLines(report: ReportRow, columns: readonly ShownColumn[]): DetailRow[] {
  return columns.map(column => ({
    label: reportColumnLabel(column),
    value: formatReportValue(column, readSubmissionValue(report, column)),
  }))
}
