type Cell = string | number | null | undefined

/** A row of cells in the order of the columns, or one whose fields are named after them. */
type ExplainedRow = readonly Cell[] | Readonly<Record<string, Cell>>

/** What stands behind a chart. Texts are given as they are shown; an empty one is left out. */
export interface Explanation {
  what?: string
  how?: string
  action?: string
  columns?: readonly string[]
  rows?: readonly ExplainedRow[]
  source?: string
  capturedAt?: string
}

/** One cell for each column, a dash where the row has none. */
export function cellsOf(row: ExplainedRow, columns: readonly string[]) {
  const fields = new Map(Object.entries(row))
  return columns.map((column, place) => fields.get(column) ?? fields.get(String(place)) ?? '—')
}
