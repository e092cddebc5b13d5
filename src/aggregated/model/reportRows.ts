import type { AuthSession } from '@/records/access/session'
import { isRecord } from '@/records/guards'
import type { AggregatedTemplateValue, ReportDraft } from '@/records/kinds/others'
import { isFlagSet, readCount } from '@/records/values'
import type { Period } from './periods'
import { type ReportRow, readSubmissionValue, submissionPeriod } from './submissions'
import { type AggregatedTemplate, enabledColumns, isNumeric } from './template'
import {
  blankReportValues,
  deriveReportTotals,
  numberAt,
  type ReportValue,
  type ReportValues,
} from './values'

/** A report as it stands on a screen at one moment. */
export interface FilledReport {
  template: AggregatedTemplate
  period: Period
  values: ReportValues
  note: string
}

/** One entry for each enabled column that is not empty; 0 and "no" are values. */
function buildTemplateValues(template: AggregatedTemplate, values: ReportValues) {
  return enabledColumns(template).flatMap((column): AggregatedTemplateValue[] => {
    const { id, column_key, data_type } = column
    const value = values.get(column_key) ?? ''
    if (value === '') return []
    const isYesOrNo = data_type === 'BOOLEAN'
    const entry = {
      template_id: template.id,
      template_column_id: id,
      column_key,
      data_type,
      value_numeric: isNumeric(column) ? readCount(value) : null,
      value_text: isNumeric(column) || isYesOrNo ? null : String(value),
      value_boolean: isYesOrNo ? isFlagSet(value) : null,
    }
    return [entry]
  })
}

function commonFields(user: AuthSession, { template, period }: FilledReport) {
  return {
    submitted_by_user_id: user.id,
    period_start: `${period.start} 00:00:00`,
    period_end: `${period.end} 23:59:59`,
    template_id: template.id,
    template_code: template.template_code,
    template_version: template.version,
  }
}

/** The fields of a submission, for `newRecordEnvelope`. */
export function buildAggregatedSubmission(user: AuthSession, report: FilledReport) {
  const totals = deriveReportTotals(enabledColumns(report.template), report.values)
  return {
    ...commonFields(user, report),
    total_screened: numberAt(totals, 'total_screened'),
    total_male: numberAt(totals, 'total_male'),
    total_female: numberAt(totals, 'total_female'),
    total_other: 0,
    total_unknown_gender: 0,
    total_symptomatic: numberAt(totals, 'total_symptomatic'),
    total_asymptomatic: numberAt(totals, 'total_asymptomatic'),
    notes: report.note.trim() || null,
    template_values: buildTemplateValues(report.template, totals),
    is_local_draft: false,
  } as const
}

/** What the screen held when the report was submitted, as far as the template still has its columns. */
export function filledReportOf(
  template: AggregatedTemplate,
  submission: ReportRow & { notes?: string | null },
): FilledReport {
  const columns = enabledColumns(template)
  const sent = columns.flatMap((column): [string, ReportValue][] => {
    const value = readSubmissionValue(submission, column)
    return value === null ? [] : [[column.column_key, value]]
  })
  const values = new Map([...blankReportValues(columns), ...sent])
  return { template, period: submissionPeriod(submission), values, note: submission.notes ?? '' }
}

/** The staff of a post share its drafts; whoever belongs to no post has their own. */
const draftOwner = ({ id, poe_code }: AuthSession) => (poe_code ? '' : `-user-${id}`)

export function reportDraftKey(user: AuthSession, templateId: number, { start, end }: Period) {
  return `draft-${templateId}-${start}-${end}${draftOwner(user)}`
}

export function isDraftOf(user: AuthSession, { client_uuid }: ReportDraft) {
  return (/-user-.+$/.exec(client_uuid)?.[0] ?? '') === draftOwner(user)
}

/** The fields of a draft, for `newRecordEnvelope`, whose key and status they replace. */
export function buildReportDraft(
  user: AuthSession,
  report: FilledReport,
  extra: Pick<ReportDraft, 'draft_step'> = {},
) {
  return {
    client_uuid: reportDraftKey(user, report.template.id, report.period),
    ...commonFields(user, report),
    notes: report.note || null,
    draft_values: Object.fromEntries(report.values),
    is_local_draft: true,
    sync_status: 'DRAFT',
    ...extra,
  } as const
}

/** What a stored draft holds, by column key. */
export function draftEntries({ draft_values }: ReportDraft): [string, ReportValue][] {
  return isRecord(draft_values) ? Object.entries(draft_values) : []
}

/** Written in the hub for its period: it stays there when the form moves on to another one. */
export const isHubDraft = ({ sync_status, draft_step }: ReportDraft) =>
  sync_status === 'DRAFT' && !draft_step

/** Not so a blank draft that the form leaves behind in a period to which its dates were only turned. */
export const isBegun = (draft: ReportDraft) => isHubDraft(draft) || isFilledIn(draft)

/** Whether anything but zeros, "no" and empty fields would be lost with a draft. */
export function isFilledIn(draft: ReportDraft) {
  return Boolean(draft.notes) || draftEntries(draft).some(([, value]) => Boolean(value))
}
