import { t } from '@/shell/language/translate'
import { type CsvColumn, exportListCsv } from '@/shell/lists/csv'

/** Travellers type their own names, and a spreadsheet runs what begins like a formula. */
export function nameCell(name: string | null) {
  const text = (name ?? '').replaceAll('\r', ' ')
  return /^[=+\-@\t]/.test(text) ? `'${text}` : text
}

/** Hands the rows over as a CSV file, and throws when the device does not take it. */
export async function exportRows<Row>(rows: Row[], columns: CsvColumn<Row>[], filename: string) {
  const { shared } = await exportListCsv(rows, columns, filename)
  if (!shared) throw new Error(t('This device would not accept the file for saving or sharing.'))
}
