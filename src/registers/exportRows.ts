import { parseTimestamp, SERVER_UTC_OFFSET_MS, sqlTimestamp } from '@/records/time/timestamps'
import { t, tn } from '@/shell/language/translate'
import { type CsvColumn, exportListCsv } from '@/shell/lists/csv'
import type { RegisterRow } from './rowSync'
import type { RegisterRows } from './useRegisterRows'
import type { Chassis } from './useRegisterView'

/** Travellers type their own names, and a spreadsheet runs what begins like a formula. */
export function nameCell(name: string | null) {
  const text = (name ?? '').replaceAll('\r', ' ')
  return /^[=+\-@\t]/.test(text) ? `'${text}` : text
}

/** A stored time at UTC+2, by which the server counts its days: "2026-09-16 00:10:00". */
export function timeCell(time: string | null) {
  const ms = parseTimestamp(time)
  return ms === 0 ? time : sqlTimestamp(ms + SERVER_UTC_OFFSET_MS)
}

/** On a button that exports what the phone has, which is not always all. */
export function exportText<Row extends RegisterRow>(
  { exportText }: Chassis<Row>,
  { isWhole, matches }: RegisterRows<Row>,
) {
  if (isWhole.value) return exportText.value
  return tn(matches.value.length, 'Export {n} loaded record', 'Export {n} loaded records')
}

/** Hands the rows over as a CSV file, and throws when the device does not take it. */
export async function exportRows<Row>(rows: Row[], columns: CsvColumn<Row>[], filename: string) {
  const { shared } = await exportListCsv(rows, columns, filename)
  if (!shared) throw new Error(t('This device would not accept the file for saving or sharing.'))
}
