import { t } from '@/shell/language/translate'
import { runsOnPhone } from '@/shell/plugins/sandbox'
import { offerDownload, type ShareResult, sharePdf } from '@/shell/plugins/share'

export interface CsvColumn<Row> {
  label: string
  /** A field of the row, or what to write for it. */
  value: keyof Row | ((row: Row) => unknown)
}

type ExportResult = (ShareResult | { shared: true; target: 'browser-download' }) & {
  /** How many rows were written. */
  rows: number
}

/** Tells spreadsheets that the text is UTF-8. */
const BYTE_ORDER_MARK = '\uFEFF'

/** Writes a list to a CSV file, which a phone shares and a browser downloads. */
export async function exportListCsv<Row>(
  rows: Row[],
  columns: CsvColumn<Row>[],
  filename: string,
): Promise<ExportResult> {
  const file = new Blob([csvText(rows, columns)], { type: 'text/csv;charset=utf-8' })
  const count = { rows: rows.length }
  if (runsOnPhone('csv')) {
    const options = { filename, title: filename, dialogTitle: t('Share export') }
    return { ...(await sharePdf(file, options)), ...count }
  }
  offerDownload(file, filename)
  return { shared: true, target: 'browser-download', ...count }
}

function csvText<Row>(rows: Row[], columns: CsvColumn<Row>[]) {
  const header = columns.map(({ label }) => csvField(label)).join(',')
  const lines = rows.map(row =>
    columns
      .map(({ value }) => csvField(typeof value === 'function' ? value(row) : row[value]))
      .join(','),
  )
  return `${BYTE_ORDER_MARK}${header}\n${lines.join('\n')}\n`
}

function csvField(value: unknown) {
  const text = String(value ?? '')
  return /[",\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}
