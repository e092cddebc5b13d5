import type { OcrBox } from '../ocrLine'

/** Lays rows of texts out in columns, a line under the other: for tests only. */
export function boxesOf(rows: string[][], more: Partial<OcrBox> = {}): OcrBox[] {
  return rows.flatMap((texts, row) =>
    texts.map((text, column) => ({ text, x: 300 * column, y: 40 * row, w: 200, h: 20, ...more })),
  )
}
