import type { AuthSession } from '@/records/access/session'
import { dbDelete, dbGet, dbGetAll, dbGetAllByIndex } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { writeTo } from '@/records/database/transactions'
import type { UserId } from '@/records/kinds/codes'
import { type AggregatedSubmission, isReportDraft, type ReportDraft } from '@/records/kinds/others'
import { newRecordEnvelope } from '@/records/recordEnvelope'
import { kick } from '@/records/sync'
import type { Period } from './model/periods'
import {
  buildAggregatedSubmission,
  buildReportDraft,
  type FilledReport,
  filledReportOf,
  isBegun,
  isDraftOf,
  isFilledIn,
  reportDraftKey,
} from './model/reportRows'
import { isOfPeriod, isRefused, liveSubmissions, type ReportRow } from './model/submissions'
import type { AggregatedTemplate } from './model/template'

// A read that fails gives no rows: the officer can still fill in a report.

const STORE = STORES.AGGREGATED_SUBMISSIONS

type StoredReport = AggregatedSubmission | ReportDraft

const isDraft = (row: StoredReport | null): row is ReportDraft =>
  isReportDraft(row) && !row?.deleted_at

/** The reports of the user's point of entry, whoever made them; without one, the user's own. */
export async function submissionsOfUser({ id, poe_code }: AuthSession) {
  if (poe_code) {
    return liveSubmissions(await dbGetAllByIndex(STORE, 'poe_code', poe_code).catch(() => []))
  }
  return liveSubmissions(await dbGetAll(STORE).catch(() => [])).filter(report =>
    isSubmittedBy(id, report),
  )
}

function isSubmittedBy(userId: UserId, report: AggregatedSubmission) {
  return Number(report.submitted_by_user_id || report.created_by_user_id) === Number(userId)
}

async function rowsOfTemplate(templateId: number) {
  const reads = [templateId, String(templateId)].map(id =>
    dbGetAllByIndex(STORE, 'template_id', id).catch(() => []),
  )
  return (await Promise.all(reads)).flat()
}

/** Of every post and user of this phone, the latest period first. */
export async function submissionsOfTemplate(templateId: number) {
  const reports = liveSubmissions(await rowsOfTemplate(templateId))
  return reports.sort((a, b) => String(b.period_end).localeCompare(String(a.period_end)))
}

export async function draftOfPeriod(
  user: AuthSession,
  templateId: number,
  period: Period,
): Promise<ReportDraft | null> {
  const key = reportDraftKey(user, templateId, period)
  const row: StoredReport | null = await dbGet(STORE, key).catch(() => null)
  return isDraft(row) ? row : null
}

export const savedAtOf = (draft: ReportDraft) => draft.updated_at || draft.created_at || ''

export async function latestDraft(user: AuthSession, templateId: number) {
  const rows: StoredReport[] = await rowsOfTemplate(templateId)
  const drafts = rows.filter(isDraft).filter(draft => isDraftOf(user, draft))
  return drafts.sort((a, b) => savedAtOf(b).localeCompare(savedAtOf(a)))[0] ?? null
}

interface DraftOptions {
  step?: string
  /** The key of a draft that this one takes the place of; it goes only when this one is stored. */
  replaces?: string | null
  /** Leaves everything as it is when the period has a draft with figures, and gives that one. */
  givesWay?: boolean
}

/** Gives the stored draft, or null when the write failed: the next change tries again. */
export function storeDraft(
  user: AuthSession,
  report: FilledReport,
  { step, replaces, givesWay }: DraftOptions = {},
): Promise<ReportDraft | null> {
  const extra = step ? { draft_step: step } : {}
  const draft = newRecordEnvelope(user, buildReportDraft(user, report, extra))
  return writeTo(STORE, 'The draft was not stored', async transaction => {
    const rows = transaction.objectStore(STORE)
    if (givesWay) {
      const stored: StoredReport | null = (await rows.get(draft.client_uuid)) ?? null
      if (isDraft(stored) && isFilledIn(stored)) return stored
    }
    rows.put(draft)
    if (replaces && replaces !== draft.client_uuid) rows.delete(replaces)
    return draft
  }).catch(() => null)
}

/** Whether the user may send another report in this one's place. */
export function canReplace({ id, poe_code }: AuthSession, report: AggregatedSubmission) {
  return isRefused(report) && (poe_code ? report.poe_code === poe_code : isSubmittedBy(id, report))
}

/** Stores a report in place of refused ones, of its period's draft and of one more, and has it sent. */
export async function storeSubmission(
  user: AuthSession,
  report: FilledReport,
  otherDraftKey?: string | null,
): Promise<AggregatedSubmission> {
  const submission = newRecordEnvelope(user, buildAggregatedSubmission(user, report))
  const earlier = await submissionsOfTemplate(report.template.id)
  const refused = earlier.filter(
    row => canReplace(user, row) && isOfPeriod(row, report.template.id, report.period),
  )
  await writeTo(STORE, 'The report was not stored', async transaction => {
    const rows = transaction.objectStore(STORE)
    for (const { client_uuid } of refused) {
      const row = await rows.get<AggregatedSubmission>(client_uuid)
      if (row && isRefused(row)) rows.delete(client_uuid)
    }
    rows.put(submission)
  })
  const draftKeys = [reportDraftKey(user, report.template.id, report.period), otherDraftKey]
  // The report is safe: a draft that stays behind must not make it look lost.
  await Promise.allSettled(draftKeys.map(key => key && dbDelete(STORE, key)))
  kick('aggregated-submit')
  return submission
}

/**
 * Makes the figures of a refused report the draft of its period, unless one has been begun there
 * since. The report itself stays until the next one takes its place.
 */
export async function draftRefusedReport(
  user: AuthSession,
  template: AggregatedTemplate,
  report: ReportRow & { notes?: string | null },
) {
  const draft = newRecordEnvelope(user, buildReportDraft(user, filledReportOf(template, report)))
  await writeTo(STORE, 'The draft was not stored', async transaction => {
    const rows = transaction.objectStore(STORE)
    const typed: StoredReport | null = (await rows.get(draft.client_uuid)) ?? null
    if (!isDraft(typed) || !isBegun(typed)) rows.put(draft)
  })
}
