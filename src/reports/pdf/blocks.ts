/*
 * Draws headings, cards, bars, tables and notes one below the other on a PDF sheet. What they
 * share is the cursor `sheet.y`, which grows down the page. Each block first asks makeRoom for its
 * height, then draws, then moves the cursor on. Since makeRoom may start a new page, a position
 * has to be read after it, not before.
 */
import {
  COLOURS,
  CONTENT_WIDTH,
  LOWER_LIMIT,
  MARGIN,
  makeRoom,
  RIGHT_EDGE,
  type Sheet,
} from './sheet'
import { box, type TextStyle, wrap, write } from './writer'

// Each block is drawn at the cursor, on a new page when it does not fit, and moves the cursor on.

export type PdfAccent = 'accent' | 'bad' | 'warn' | 'good'
type Cell = string | number | null | undefined

export interface PdfCard {
  label: string
  value?: Cell
  sublabel?: string
  accent?: PdfAccent
}

export interface PdfBar {
  label: string
  value: number
  pct?: number
}

export interface BarListOptions {
  showPct?: boolean
  accent?: PdfAccent
}

/**
 * The headers, or else the first row, set the number of columns when no widths are given. Given
 * widths decide by themselves how many cells are drawn.
 */
export interface TableOptions {
  headers?: readonly string[]
  columnWidths?: readonly number[]
}

export type PdfTableRow = readonly Cell[]

/**
 * Only null and undefined become a dash; a 0 is printed as 0.
 */
const cellText = (value: Cell) => String(value ?? '—')

/**
 * The heading moves the cursor by 30, 8 above it and 22 below, which leaves 10 to spare.
 */
const HEADING_ROOM = 40
/** Of a bar, and of a table's row. */
export const ROW_HEIGHT = 18
/** What each further line of a bar's label adds. */
const LABEL_LINE = 11

/** `keepWith` is the height of what follows: a page does not end in it, unless no page can hold it. */
export function section(sheet: Sheet, title: string, keepWith = 0) {
  const whole = HEADING_ROOM + keepWith
  // A block taller than a whole page would not fit on a new one either, so then only the heading's
  // own room is asked for.
  makeRoom(sheet, MARGIN + whole > LOWER_LIMIT ? HEADING_ROOM : whole)
  const top = sheet.y + 8
  box(sheet.doc, [MARGIN, top, 3, 14], COLOURS.navy)
  write(sheet.doc, title, [MARGIN + 10, top + 11], { size: 12, font: 'bold', colour: COLOURS.ink })
  sheet.y = top + 22
  return { y: sheet.y }
}

const CARDS_A_ROW = 3
const CARD_GAP = 10
/**
 * Three cards and the two gaps between them fill the width exactly.
 */
const CARD_WIDTH = (CONTENT_WIDTH - (CARDS_A_ROW - 1) * CARD_GAP) / CARDS_A_ROW
const CARD_HEIGHT = 64

export function kpiGrid(sheet: Sheet, cards: readonly PdfCard[]) {
  for (let first = 0; first < cards.length; first += CARDS_A_ROW) {
    // Asked once for a whole row, so its cards stay on one page. Four cards make a row of three
    // and a row of one.
    makeRoom(sheet, CARD_HEIGHT + CARD_GAP)
    for (const [column, card] of cards.slice(first, first + CARDS_A_ROW).entries()) {
      drawCard(sheet, MARGIN + column * (CARD_WIDTH + CARD_GAP), card)
    }
    sheet.y += CARD_HEIGHT + CARD_GAP
  }
  sheet.y += 4
}

/**
 * Leaves the cursor alone, since the cards of a row share one height; kpiGrid moves it after the
 * row.
 */
function drawCard({ doc, y }: Sheet, x: number, { label, value, sublabel, accent }: PdfCard) {
  const colour = COLOURS[accent ?? 'navy']
  const column = { maxWidth: CARD_WIDTH - 24 }
  box(doc, [x, y, CARD_WIDTH, CARD_HEIGHT], COLOURS.white, {
    radius: 6,
    border: { colour: COLOURS.rule, width: 0.6 },
  })
  box(doc, [x, y, 3, CARD_HEIGHT], colour)
  write(doc, cellText(value), [x + 12, y + 32], { size: 20, font: 'bold', colour })
  write(doc, label.toUpperCase(), [x + 12, y + 50], { size: 8, colour: COLOURS.muted }, column)
  if (sublabel) write(doc, sublabel, [x + 12, y + 60], { size: 8, colour: COLOURS.body }, column)
}

const BAR_LABEL_WIDTH = 180
const TRACK_LEFT = MARGIN + BAR_LABEL_WIDTH + 8
const TRACK_LENGTH = 245

export function barList(
  sheet: Sheet,
  bars: readonly PdfBar[],
  { showPct = true, accent = 'accent' }: BarListOptions = {},
) {
  // Starting from 1 keeps the division below sound when all values are 0. With values of 50 and 25
  // the bars are 245 and 122.5 long.
  const scale = bars.reduce((largest, { value }) => Math.max(largest, value), 1)
  const labelStyle: TextStyle = { size: 9.5, colour: COLOURS.body }
  const valueStyle: TextStyle = { size: 9.5, font: 'bold', colour: COLOURS.ink }
  for (const { label, value, pct } of bars) {
    // Measured in the style it is written in, or the lines would not fit their column. A second
    // line makes the row 11 higher, 29 in all.
    const lines = wrap(sheet.doc, label.slice(0, 40), BAR_LABEL_WIDTH, labelStyle)
    const further = (lines.length - 1) * LABEL_LINE
    makeRoom(sheet, 20 + further)
    const { doc, y } = sheet
    // A value of 0 still gets a stub of 2.
    const length = Math.max(2, (value / scale) * TRACK_LENGTH)
    const figure = showPct && pct !== undefined ? `${value}  (${pct}%)` : String(value)
    write(doc, lines, [MARGIN, y + 10], labelStyle)
    box(doc, [TRACK_LEFT, y + 4, TRACK_LENGTH, 8], COLOURS.rule, { radius: 4 })
    // Drawn after the grey track, which would otherwise cover it.
    box(doc, [TRACK_LEFT, y + 4, length, 8], COLOURS[accent], { radius: 4 })
    write(doc, figure, [RIGHT_EDGE, y + 10], valueStyle, { align: 'right' })
    sheet.y += ROW_HEIGHT + further
  }
  sheet.y += 4
}

export function table(
  sheet: Sheet,
  rows: readonly PdfTableRow[],
  { headers, columnWidths }: TableOptions = {},
) {
  // Without rows not even the headers are drawn.
  if (!rows[0]) return
  const columns = (headers ?? rows[0]).length
  const widths = columnWidths ?? Array.from({ length: columns }, () => CONTENT_WIDTH / columns)
  const tableWidth = widths.reduce((sum, width) => sum + width, 0)

  // Goes by the widths: a cell beyond them is left out, and a missing one stays blank, while a
  // null in a row has already become a dash.
  function writeCells(cells: readonly string[], baseline: number, style: TextStyle) {
    let x = MARGIN + 8
    widths.forEach((width, column) => {
      write(sheet.doc, cells[column] ?? '', [x, sheet.y + baseline], style, { maxWidth: width - 8 })
      x += width
    })
  }

  if (headers) {
    makeRoom(sheet, 28)
    box(sheet.doc, [MARGIN, sheet.y, tableWidth, 22], COLOURS.navy)
    const capitals = headers.map(header => header.toUpperCase())
    writeCells(capitals, 14, { size: 8.5, font: 'bold', colour: COLOURS.white })
    sheet.y += 22
  }
  rows.forEach((row, index) => {
    makeRoom(sheet, 20)
    // The background comes before the text. The shading goes by the row's number in the whole
    // table, so it carries on over a page break.
    if (index % 2 === 0) box(sheet.doc, [MARGIN, sheet.y, tableWidth, ROW_HEIGHT], COLOURS.bgsoft)
    writeCells(row.map(cellText), 12, { size: 9, colour: COLOURS.body })
    sheet.y += ROW_HEIGHT
  })
  sheet.y += 6
}

const NOTE_LINE = 12
const NOTE_PADDING = 8

/** A note too long for its page goes on on the next, with its side rule. */
export function note(sheet: Sheet, text: string) {
  const style = { size: 9, colour: COLOURS.muted }
  const lines = wrap(sheet.doc, text.trimEnd(), CONTENT_WIDTH - 14, style)
  while (lines.length > 0) {
    makeRoom(sheet, 24)
    // Takes as many lines as fit above the lower limit: 40 left gives 32 / 12, so 2 lines. The 24
    // asked for above leave room for at least one, without which the loop would never end.
    const part = lines.splice(0, Math.floor((LOWER_LIMIT - sheet.y - NOTE_PADDING) / NOTE_LINE))
    const height = part.length * NOTE_LINE + NOTE_PADDING
    box(sheet.doc, [MARGIN, sheet.y + 2, 2, height], COLOURS.rule)
    for (const [row, line] of part.entries()) {
      write(sheet.doc, line, [MARGIN + 12, sheet.y + (row + 1) * NOTE_LINE], style)
    }
    sheet.y += height + 4
  }
}
