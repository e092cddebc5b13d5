import type { jsPDF } from 'jspdf'
import { type Folding, foldToAscii } from '../../pdf/pdfText'
import { newDocument, type Rgb, type TextStyle, wrap, write } from '../../pdf/writer'

// The intelligence report's own layout, in millimetres from the top left corner of an A4 page.

export const LEFT = 14
const TEXT_WIDTH = 182
const RIGHT = LEFT + TEXT_WIDTH
const TOP = 14
const LAST_BASELINE = 268
const VALUE_COLUMN = 82
const GUTTER = 4

export const INKS = {
  red: [198, 40, 40],
  amber: [230, 81, 0],
  green: [46, 125, 50],
  blue: [26, 58, 92],
  navy: [0, 31, 61],
  action: [0, 80, 180],
  text: [51, 65, 85],
  grey: [120, 120, 120],
  rule: [203, 213, 225],
} as const satisfies Record<string, Rgb>

/** False or missing for the plain dark blue. */
export type RowTone = 'red' | 'amber' | 'green' | false
export type ReportRow = [label: string, value: string | number | null | undefined, tone?: RowTone]

/** @english */
const FOLDING: Folding = [
  ['≥', '>='],
  ['≤', '<='],
  ['°', ' deg '],
  ['—', ' - '],
  ['–', '-'],
  ['·', '-'],
  ['‘', "'"],
  ['’', "'"],
  ['“', '"'],
  ['”', '"'],
  ['…', '...'],
  ['→', '->'],
  ['←', '<-'],
]

const LABEL: TextStyle = { size: 8.5, colour: INKS.text }
const VALUE: TextStyle = { size: 8.5, font: 'bold', colour: INKS.blue }

/** The document being written, and a cursor that runs down its pages. */
export class ReportPages {
  y = TOP
  readonly doc: jsPDF

  private constructor(doc: jsPDF) {
    this.doc = doc
  }

  static async begin() {
    return new ReportPages(await newDocument('mm', text => foldToAscii(text, FOLDING)))
  }

  newPage() {
    this.doc.addPage()
    this.y = TOP
  }

  turnIfFull() {
    if (this.y > LAST_BASELINE) this.newPage()
  }

  /** Writes at the cursor and moves it down by `advance`. */
  line(text: string, style: TextStyle, advance: number, x = LEFT) {
    write(this.doc, text, [x, this.y], style)
    this.y += advance
  }

  /** Wraps a text at the cursor, and moves that down by `leading` a line and by `after`. */
  block(
    text: string,
    style: TextStyle,
    { x = LEFT, width = TEXT_WIDTH, leading = 3.2, after = 1 } = {},
  ) {
    const lines = wrap(this.doc, text, width, style)
    write(this.doc, lines, [x, this.y], style)
    this.y += lines.length * leading + after
  }

  heading(text: string) {
    this.turnIfFull()
    this.line(text, { size: 13, font: 'bold', colour: INKS.navy }, 8.85)
  }

  paragraph(text: string) {
    this.turnIfFull()
    this.block(text, { size: 8, colour: INKS.text })
  }

  /** In place of figures that did not load, or that the user may not see. */
  notAvailable() {
    this.paragraph('Not available for this report.')
  }

  subHeading(text: string) {
    this.turnIfFull()
    this.line(text.toUpperCase(), { size: 8, font: 'bold', colour: INKS.navy }, 4.5)
  }

  /** Long labels, such as an alert's title, push the values' column aside rather than run into it. */
  rows(rows: readonly ReportRow[]) {
    const shown = rows.map(([label, value, tone]) => ({ label, value: String(value ?? '—'), tone }))
    const labels = Math.max(0, ...shown.map(({ label }) => this.widthOf(label, LABEL)))
    const values = Math.max(0, ...shown.map(({ value }) => this.widthOf(value, VALUE)))
    const column = Math.max(VALUE_COLUMN, Math.min(LEFT + labels + GUTTER, RIGHT - values))
    for (const { label, value, tone } of shown) {
      this.turnIfFull()
      this.line(this.shortened(label, column - LEFT - GUTTER / 2), LABEL, 0)
      this.leader(LEFT + this.widthOf(label, LABEL), column)
      this.line(value, { ...VALUE, colour: INKS[tone || 'blue'] }, 4.5, column)
    }
  }

  /** Rows under their sub-heading. */
  group(title: string, rows: readonly ReportRow[]) {
    this.subHeading(title)
    this.rows(rows)
  }

  rule() {
    this.doc
      .setDrawColor(...INKS.rule)
      .setLineWidth(0.2)
      .line(LEFT, this.y, RIGHT, this.y)
    this.y += 3
  }

  /** Dots that lead the eye from a label to its value. */
  private leader(labelEnd: number, column: number) {
    if (column - labelEnd < 2 * GUTTER) return
    this.doc
      .setDrawColor(...INKS.rule)
      .setLineWidth(0.25)
      .setLineDashPattern([0.25, 0.95], 0)
      .line(column - GUTTER / 2, this.y, labelEnd + GUTTER / 2, this.y)
      .setLineDashPattern([], 0)
  }

  private widthOf(text: string, style: TextStyle) {
    return this.doc.getTextWidth(wrap(this.doc, text, TEXT_WIDTH, style)[0] ?? '')
  }

  private shortened(label: string, width: number) {
    if (this.widthOf(label, LABEL) <= width) return label
    return `${wrap(this.doc, label, width - this.widthOf('…', LABEL), LABEL)[0]}…`
  }
}
