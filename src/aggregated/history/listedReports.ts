import { isRecord } from '@/records/guards'
import type { AggregatedSubmission } from '@/records/kinds/others'
import { number, row, texts } from '@/records/rowReader'
import type { JsonObject } from '@/records/server/requestJson'
import { isFlagSet } from '@/records/values'
import { liveSubmissions } from '../model/submissions'

const readReport = row({
  ...texts('client_uuid', 'id', 'period_start', 'period_end', 'created_at', 'notes', 'poe_code'),
  ...texts(
    'submitted_by_name',
    'user_full_name',
    'sync_status',
    'server_received_at',
    'last_sync_error',
  ),
  template_id: number,
  submitted_by_user_id: number,
  total_screened: number,
  total_male: number,
  total_female: number,
  total_symptomatic: number,
  total_asymptomatic: number,
  template_values: values => values,
  needs_attention: isFlagSet,
})

/** A report with a copy on this phone has the phone's `created_at`, which is by another clock. */
function listed(fields: object, clock: 'device' | 'server') {
  const report = readReport(fields)
  return { ...report, clock, key: report.client_uuid || `#${report.id}` }
}

export type ListedReport = ReturnType<typeof listed>

export const fromPhone = (report: AggregatedSubmission) => listed(report, 'device')

/** What the server lists has been received, whatever the phone's copy has heard of it. */
export function fromServer(sent: JsonObject, copies: readonly AggregatedSubmission[]) {
  const copy = copies.find(({ client_uuid }) => client_uuid === sent.client_uuid)
  const fields = {
    ...sent,
    ...copy,
    id: sent.id ?? copy?.id,
    server_received_at: sent.server_received_at || copy?.server_received_at,
    submitted_by_name: sent.submitted_by_name,
    sync_status: 'SYNCED',
  }
  return listed(fields, copy ? 'device' : 'server')
}

/** The latest period first, and within it the latest report. */
export function inDisplayOrder(reports: ListedReport[]) {
  return reports.sort(
    (a, b) =>
      b.period_start.localeCompare(a.period_start) || b.created_at.localeCompare(a.created_at),
  )
}

/** Null for what is no page of reports. */
export function readReportPage(sent: unknown) {
  if (!isRecord(sent)) return null
  const { items } = sent
  if (!Array.isArray(items) || !items.every(isRecord)) return null
  return {
    items: liveSubmissions<JsonObject>(items),
    hasMore: (number(sent.page) ?? 1) < (number(sent.pages) ?? 1),
  }
}
