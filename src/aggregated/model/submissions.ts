import { isReportDraft } from '@/records/kinds/others'
import { flag, list, number, row, text, textOrNull } from '@/records/rowReader'
import { t } from '@/shell/language/translate'
import { shownReason } from '@/shell/refusals'
import type { Tone } from '@/shell/theme/tone'
import type { Period } from './periods'
import { type AggregatedTemplateColumn, isNumeric, readDataType } from './template'
import type { ReportValue } from './values'

/** The columns that mean the same in every template, and have a field of their own on a report. */
export const CORE_KEYS = [
  'total_screened',
  'total_male',
  'total_female',
  'total_symptomatic',
  'total_asymptomatic',
] as const

/** A report of this phone or of the server's list: the fields that are read of both. */
export interface ReportRow extends Partial<Record<(typeof CORE_KEYS)[number], unknown>> {
  template_id?: unknown
  period_start?: unknown
  period_end?: unknown
  template_values?: unknown
  sync_status?: unknown
  is_local_draft?: unknown
  deleted_at?: unknown
  needs_attention?: unknown
  last_sync_error?: unknown
  server_received_at?: unknown
}

/** Neither drafts nor deleted ones. */
export function liveSubmissions<Row extends ReportRow>(rows: readonly Row[]) {
  return rows.filter(report => !report.deleted_at && !isReportDraft(report))
}

export function submissionPeriod({ period_start, period_end }: ReportRow): Period {
  const dayOf = (time: unknown) => /^\d{4}-\d\d-\d\d/.exec(text(time).trim())?.[0] ?? ''
  return { start: dayOf(period_start), end: dayOf(period_end) }
}

export function findSubmissionForPeriod<Row extends ReportRow>(
  rows: readonly Row[],
  templateId: number,
  period: Period,
) {
  return liveSubmissions(rows).find(report => isOfPeriod(report, templateId, period)) ?? null
}

export function isOfPeriod(report: ReportRow, templateId: number, period: Period) {
  const { start, end } = submissionPeriod(report)
  return Number(report.template_id) === templateId && start === period.start && end === period.end
}

/** The first period without a report; the very first when all have one. */
export function firstOpenPeriod<P extends Period>(
  periods: readonly P[],
  rows: readonly ReportRow[],
  templateId: number,
) {
  const open = periods.find(period => !findSubmissionForPeriod(rows, templateId, period))
  return open ?? periods[0] ?? null
}

export const readTemplateValues = list(
  row({
    column_key: text,
    data_type: readDataType,
    value_numeric: number,
    value_text: textOrNull,
    value_boolean: flag,
  }),
)

/** Null for any other key: a column called `notes` or `id` is not the report's own field. */
export function coreTotal(report: ReportRow, key: string) {
  const core = CORE_KEYS.find(coreKey => coreKey === key)
  return core ? number(report[core]) : null
}

export function readSubmissionValue(
  report: ReportRow,
  column: Pick<AggregatedTemplateColumn, 'column_key' | 'data_type'>,
): ReportValue | null {
  const entries = readTemplateValues(report.template_values)
  const entry = entries.find(({ column_key }) => column_key === column.column_key)
  if (!entry) return coreTotal(report, column.column_key)
  if (isNumeric(column)) return entry.value_numeric
  if (column.data_type !== 'BOOLEAN') return entry.value_text
  return entry.value_boolean ?? (entry.value_numeric === null ? null : entry.value_numeric === 1)
}

interface UploadStatus {
  state: 'attention' | 'received' | 'waiting'
  text: string
  tone: Tone
}

export function uploadStatusOf(report: ReportRow): UploadStatus {
  if (report.needs_attention || report.sync_status === 'FAILED') {
    return { state: 'attention', text: t('Not accepted — needs attention'), tone: 'danger' }
  }
  if (report.sync_status === 'SYNCED' || report.server_received_at) {
    return { state: 'received', text: t('Received'), tone: 'success' }
  }
  return { state: 'waiting', text: t('Waiting to upload'), tone: 'warning' }
}

/** Nothing more is sent until somebody corrects it or has it tried again. */
export const isRefused = (report: ReportRow) => uploadStatusOf(report).state === 'attention'

/** Why the server has refused it, in its own words. */
export const refusalReason = (report: ReportRow) => shownReason(text(report.last_sync_error))
