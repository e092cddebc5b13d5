import type { AuthSession } from '@/records/access/session'
import { formatDateTime } from '@/records/time/timeText'
import { type ReportScope, SCOPE_LEVELS } from '../reportScope'
import { type PdfAccent, type PdfTableRow, ROW_HEIGHT, type TableOptions } from './blocks'
import type { PdfReportBuilder } from './createPdf'
import type { PdfReportOptions } from './frame'

// What the two screening reports print alike.

/** What a table's header and a note of two lines above it take. */
const TABLE_HEAD_HEIGHT = 60
const NOTE_HEIGHT = 56

/** Who made the report, of which place and when; `period` is the time that it covers. */
export function reportHead(user: AuthSession, scope: ReportScope, what: string, period: string) {
  const name = user.full_name || user.username
  return {
    scope,
    officer: { name: name || 'N/A', role: user.role_key || 'N/A' },
    context: {
      who: `${name || 'POE Officer'} (${user.role_key || 'role'}) at ${scope.label || 'POE'}`,
      where:
        scope.level === 'NATIONAL'
          ? 'National view - all Kavelia POEs'
          : `${SCOPE_LEVELS[scope.level]}: ${scope.label}`,
      what,
      when: `${period} - generated ${formatDateTime(Date.now())}`,
    },
  } satisfies PdfReportOptions
}

export const placeInFileName = ({ label }: ReportScope) => (label || 'POE').replace(/\W+/g, '_')

/** A list without rows gets no section, and one that is not known a dash. */
export function printBars(
  pdf: PdfReportBuilder,
  title: string,
  rows: readonly { label: string; count: number; pct: number }[] | null,
  accent: PdfAccent = 'accent',
) {
  if (rows?.length === 0) return
  pdf.section(title, (rows?.length ?? 1) * ROW_HEIGHT)
  if (!rows) return pdf.note('—')
  pdf.barList(
    rows.map(({ label, count, pct }) => ({ label, value: count, pct })),
    { accent },
  )
}

/** On one page where it can be, since the next would not repeat its header. */
export function printTable(
  pdf: PdfReportBuilder,
  title: string,
  rows: readonly PdfTableRow[],
  { note, ...columns }: TableOptions & { note?: string },
) {
  pdf.section(title, TABLE_HEAD_HEIGHT + rows.length * ROW_HEIGHT)
  if (note) pdf.note(note)
  pdf.table(rows, columns)
}

/** @english */
const SERVER_GAP =
  'Made without a full answer from the server: the figures may count only what is saved on this phone.'

/** Right under the parameters of a report whose last load did not end as it should. */
export function printServerGap(pdf: PdfReportBuilder, answeredAt: number | null, gap = SERVER_GAP) {
  const last = answeredAt === null ? '' : ` Its last answer is of ${formatDateTime(answeredAt)}.`
  pdf.note(gap + last)
}

export function printMethodology(pdf: PdfReportBuilder, text: string) {
  pdf.section('Methodology note', NOTE_HEIGHT)
  pdf.note(text)
}
