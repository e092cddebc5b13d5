import { isRecord } from '@/records/guards'
import { list, number, row, text, textOrNull, texts, words } from '@/records/rowReader'
import { isFlagSet } from '@/records/values'

export const COLUMN_DATA_TYPES = [
  'INTEGER',
  'DECIMAL',
  'TEXT',
  'BOOLEAN',
  'DATE',
  'PERCENT',
  'SELECT',
] as const
export type ColumnDataType = (typeof COLUMN_DATA_TYPES)[number]

const NUMERIC_DATA_TYPES: readonly ColumnDataType[] = ['INTEGER', 'DECIMAL', 'PERCENT']

/** How the server combines a column over several reports. */
export const AGGREGATION_FUNCTIONS = ['SUM', 'AVG', 'MIN', 'MAX', 'COUNT', 'LATEST', 'NONE']

export type ReportingFrequency = 'DAILY' | 'WEEKLY' | 'MONTHLY' | 'QUARTERLY' | 'AD_HOC' | 'EVENT'

export const DEFAULT_COLOUR = '#1E40AF'

/** A type that this build does not know is entered as text. */
export function readDataType(value: unknown): ColumnDataType {
  return COLUMN_DATA_TYPES.find(type => type === value) ?? 'TEXT'
}

/** It goes into styles, so nothing but #RRGGBB passes. */
export function readColour(value: unknown) {
  return /^#[\da-f]{6}$/i.test(text(value)) ? text(value) : DEFAULT_COLOUR
}

const whole = (value: unknown) => number(value) ?? 0
const setUnlessDenied = (value: unknown) => isFlagSet(value ?? true)
/** As it was written, since messages quote it; an empty text is no bound. */
const bound = (value: unknown) =>
  typeof value === 'number' || typeof value === 'string' ? value : null

/** Shapes a column of the server, of the phone's copy or of an unfinished design. */
export const readColumn = row({
  id: whole,
  ...texts('column_key', 'column_label'),
  category: value => text(value) || 'CUSTOM',
  data_type: readDataType,
  is_required: isFlagSet,
  is_enabled: isFlagSet,
  is_core: isFlagSet,
  min_value: bound,
  max_value: bound,
  select_options: words,
  help_text: textOrNull,
  placeholder: textOrNull,
  dashboard_visible: setUnlessDenied,
  report_visible: setUnlessDenied,
  aggregation_fn: value => text(value) || 'SUM',
  display_order: whole,
})
export type AggregatedTemplateColumn = ReturnType<typeof readColumn>

export const readTemplate = row({
  id: whole,
  ...texts('template_code', 'template_name', 'description', 'status', 'reporting_frequency'),
  ...texts('locked_by_user_id', 'locked_at'),
  version: whole,
  is_default: isFlagSet,
  is_active: isFlagSet,
  locked: isFlagSet,
  colour: readColour,
  columns_total: whole,
  columns_enabled: whole,
  columns: value => list(readColumn)(value).filter(column => column.column_key),
})
export type AggregatedTemplate = ReturnType<typeof readTemplate>

/** The rows of a server's list of templates, as it sent them; null when it is something else. */
export function templateRows(rows: unknown): Record<string, unknown>[] | null {
  return Array.isArray(rows) && rows.every(row => readTemplate(row).id > 0) ? rows : null
}

/** One template out of the server's answer, which has its columns beside it; null without one. */
export function templateRow(data: unknown): Record<string, unknown> | null {
  if (!isRecord(data) || !isRecord(data.template) || !number(data.template.id)) return null
  return { ...data.template, columns: data.columns ?? [] }
}

export function enabledColumns(template: AggregatedTemplate | null | undefined) {
  return template?.columns.filter(column => column.is_enabled) ?? []
}

export function isNumeric({ data_type }: Pick<AggregatedTemplateColumn, 'data_type'>) {
  return NUMERIC_DATA_TYPES.includes(data_type)
}

/** A list without choices could never be filled, and would stop every post from reporting. */
export function isRequired({ is_required, data_type, select_options }: AggregatedTemplateColumn) {
  return is_required && (data_type !== 'SELECT' || select_options.length > 0)
}

export function hasColumn(columns: readonly { column_key: string }[], ...keys: string[]) {
  return keys.every(key => columns.some(column => column.column_key === key))
}
