/*
 * Judges one value by its own column, and the first rule broken gives the message. Relations
 * between fields are not looked at.
 */
import { readCount } from '@/records/values'
import { t, tf } from '@/shell/language/translate'
import { type AggregatedTemplateColumn, isNumeric, isRequired } from '../model/template'
import type { ReportValue } from '../model/values'

/** What is wrong with one field of the form; empty when nothing is. */
export function checkReportField(column: AggregatedTemplateColumn, value: ReportValue = '') {
  if (value === '') return isRequired(column) ? t('Required') : ''
  const count = isNumeric(column) ? readCount(value) : null
  // Text columns and numbers that cannot be read pass here.
  if (count === null) return ''
  if (column.data_type === 'PERCENT' && (count < 0 || count > 100)) return t('Must be 0-100')
  if (count < 0) return t('Cannot be negative')
  const [min, max] = [column.min_value ?? '', column.max_value ?? '']
  // A limit that is missing becomes infinite; 5.5 against '5.00' gives "Maximum 5.00".
  if (count > (readCount(max) ?? Infinity)) return tf('Maximum {max}', { max })
  return count < (readCount(min) ?? -Infinity) ? tf('Minimum {min}', { min }) : ''
}
