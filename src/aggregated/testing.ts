import { expect, vi } from 'vitest'
import { dbGetAll } from '@/records/database/operations'
import { STORES } from '@/records/database/stores'
import { type AggregatedSubmission, isReportDraft, type ReportDraft } from '@/records/kinds/others'
import { startPhone } from '@/records/sync/testing'
import { shown } from '@/shell/testing'
import type { AppServer } from '../../app-server/appServer'
import { totalsAnd } from '../../app-server/practice/data/reportColumns'
import { addColumn, addTemplate } from '../../app-server/rows/aggregated'
import { type Fields, updateRow } from '../../app-server/state'

const { setTimeout: setRealTimeout } = globalThis

/** A phone on Wednesday 12 March 2025, when the week to report is 3 to 9 March. */
export function startReporting() {
  vi.useFakeTimers({
    now: new Date(2025, 2, 12, 10),
    shouldAdvanceTime: true,
    toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'],
  })
  // The kit would wait for good for a frame that ends with a test's clock.
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation(draw => Number(setRealTimeout(draw)))
  for (const level of ['log', 'debug'] as const)
    vi.spyOn(console, level).mockImplementation(() => {})
  return startPhone()
}

/** A weekly template of the five totals and the columns given. */
export function publishTemplate({ state }: AppServer, name: string, ...columns: Fields[]) {
  const template = addTemplate(state, { template_name: name, template_code: name.toUpperCase() })
  for (const column of [...totalsAnd(), ...columns]) addColumn(state, template, column)
  return updateRow(template, { status: 'PUBLISHED', is_active: 1 })
}

const storedRows = (): Promise<(AggregatedSubmission | ReportDraft)[]> =>
  dbGetAll(STORES.AGGREGATED_SUBMISSIONS)
export const storedReports = async () =>
  (await storedRows()).filter((row): row is AggregatedSubmission => !isReportDraft(row))
export const storedDrafts = async () =>
  (await storedRows()).filter((row): row is ReportDraft => isReportDraft(row))

export function expectDrafts(...drafts: object[]) {
  return vi.waitFor(async () => expect(await storedDrafts()).toMatchObject(drafts))
}

/** The phone's storage is full from now on. */
export function refuseWrites() {
  return vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new Error('Quota exceeded')
  })
}

/** The server takes no report for the period that is sent next. */
export function refuseNextReport(server: AppServer) {
  server.fail('/aggregated', {
    status: 422,
    body: { success: false, message: 'This period is closed.' },
  })
}

export const LOST = 'Not saved on this phone — your last changes are lost'

/** What the field with this label holds. */
export function valueIn(label: string) {
  const labels = [...document.querySelectorAll('label')]
  const field = labels.find(({ textContent }) => textContent?.trim().startsWith(label))?.control
  return field && 'value' in field ? String(field.value).trim() : undefined
}

export const sheetOpens = () => vi.waitFor(() => expect(shown('ion-modal form')).toHaveLength(1))
