/*
 * Draws what surrounds a report's blocks, in two steps at the two ends of its making. The head
 * comes first: a coloured band at fixed positions, then a context box and, if there are filters, a
 * parameter box, both placed at the sheet's cursor, which they push down for the first block. The
 * footers come last, on pages that are already filled. Both steps read the same options, with a
 * fallback for what is missing.
 */
import type { jsPDF } from 'jspdf'
import { type ReportScope, SCOPE_LEVELS } from '../reportScope'
import { COLOURS, CONTENT_WIDTH, MARGIN, PAGE_WIDTH, RIGHT_EDGE, type Sheet } from './sheet'
import { box, onEveryPage, type Rgb, type TextStyle, wrap, write } from './writer'

// What every report has around its content: the head of the first page, and the footers.

export interface PdfReportOptions {
  title?: string
  subtitle?: string
  /**
   * Without a level the band says it is a POE; without a label it prints "N/A" there and "Kavelia"
   * in the context box.
   */
  scope?: Partial<ReportScope>
  /**
   * A role without a name is printed nowhere.
   */
  officer?: { name?: string | null; role?: string | null }
  /** Label and value of each parameter of the report. */
  filters?: readonly (readonly [label: string, value: string | number])[]
  /**
   * An entry given here replaces the line that would be derived from the other options; an empty
   * string counts as not given.
   */
  context?: { who?: string; where?: string; what?: string; when?: string }
}

const BAND_HEIGHT = 110
const PALE_BLUE: Rgb = [186, 230, 253]
const INSET = MARGIN + 12
const ROW_HEIGHT = 14
/**
 * Below the lower limit of 792 that `makeRoom` keeps, so blocks that ask it for room end above the
 * footer.
 */
const FOOTER_BASELINE = 818
const BOX_HEADING: TextStyle = { size: 8.5, font: 'bold', colour: COLOURS.muted }

/** Draws the head of the first page and leaves the cursor below it. */
export function drawHead(sheet: Sheet, options: PdfReportOptions) {
  // Formatted once, so that the band and the context box cannot show different minutes. The h23
  // cycle prints midnight as 00.
  const created = new Date().toLocaleString('en-GB', {
    weekday: 'short',
    day: '2-digit',
    month: 'short',
    year: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  })
  drawBand(sheet.doc, options, created)
  // Must be set before the boxes are drawn, since they take their top from the cursor: 110 + 20 =
  // 130, clear of the strips that end at 114.
  sheet.y = BAND_HEIGHT + 20
  drawContext(sheet, options, created)
  if (options.filters?.length) drawParameters(sheet, options.filters)
}

function drawBand(
  doc: jsPDF,
  { title, subtitle, scope, officer }: PdfReportOptions,
  created: string,
) {
  box(doc, [0, 0, PAGE_WIDTH, BAND_HEIGHT], COLOURS.navy)
  // Painted over the navy band, so it has to follow it; the right 45% begins at x = 327.25.
  box(doc, [PAGE_WIDTH * 0.55, 0, PAGE_WIDTH * 0.45, BAND_HEIGHT], [13, 35, 64])
  box(doc, [0, BAND_HEIGHT, PAGE_WIDTH, 3], COLOURS.teal)
  box(doc, [0, BAND_HEIGHT + 3, PAGE_WIDTH, 1], [7, 18, 40])

  write(doc, title || 'Report', [MARGIN, 46], { size: 22, font: 'bold', colour: COLOURS.white })
  if (subtitle) write(doc, subtitle, [MARGIN, 64], { size: 10.5, colour: PALE_BLUE })
  write(doc, 'Generated offline-first from on-device records', [MARGIN, 82], {
    size: 8.5,
    colour: [148, 197, 224],
  })

  const atRight = (text: string, y: number, style: TextStyle = { size: 9, colour: PALE_BLUE }) =>
    write(doc, text, [RIGHT_EDGE, y], style, { align: 'right' })
  // Missing parts take their dash with them: a name without a role prints as the name alone.
  const dashed = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' - ')
  atRight(created, 46, { size: 9.5, colour: COLOURS.white })
  atRight(
    scope?.level === 'NATIONAL'
      ? dashed('NATIONAL VIEW - all POEs', scope.label)
      : `${SCOPE_LEVELS[scope?.level ?? 'POE']}: ${scope?.label || 'N/A'}`,
    64,
  )
  if (officer?.name) atRight(dashed(officer.name, officer.role), 80)
}

function drawContext(sheet: Sheet, options: PdfReportOptions, created: string) {
  const { title, subtitle, scope, officer, context } = options
  const author =
    officer?.name && (officer.role ? `${officer.name} (${officer.role})` : officer.name)
  // The entries keep the order written here, and their number sets the height of the box: 22 + 4 ×
  // 14 = 78.
  const rows = Object.entries({
    WHO: context?.who || author || 'ZUR Eveduzode system',
    WHERE: context?.where || scope?.label || 'Kavelia',
    WHAT: context?.what || subtitle || title || 'Surveillance report',
    WHEN: context?.when || created,
  })
  const { doc, y: top } = sheet
  const height = 22 + rows.length * ROW_HEIGHT
  box(doc, [MARGIN, top, CONTENT_WIDTH, height], [245, 247, 250], {
    radius: 6,
    border: { colour: COLOURS.rule, width: 0.5 },
  })
  write(doc, 'CONTEXT', [INSET, top + 14], BOX_HEADING)
  rows.forEach(([key, value], row) => {
    const y = top + 28 + row * ROW_HEIGHT
    write(doc, key, [INSET, y], { size: 8.5, font: 'bold', colour: COLOURS.ink })
    // The column runs from 100 to 545, inside the box that ends at 555.
    write(doc, value.slice(0, 120), [100, y], { size: 9, colour: COLOURS.body }, { maxWidth: 445 })
  })
  sheet.y += height + 12
}

function drawParameters(sheet: Sheet, filters: NonNullable<PdfReportOptions['filters']>) {
  const { doc, y: top } = sheet
  const columns = 3
  const step = (CONTENT_WIDTH - 24) / columns
  const style = { size: 8.5, colour: COLOURS.body }
  // Measured in the same style as it is drawn in, as the width of a text depends on font and size.
  // The 6 points keep neighbouring columns apart.
  const entries = filters.map(([label, value]) => wrap(doc, `${label}: ${value}`, step - 6, style))
  // An entry that wraps makes every row higher.
  const rowHeight = ROW_HEIGHT + (Math.max(...entries.map(lines => lines.length)) - 1) * 10
  const height = 26 + Math.ceil(entries.length / columns) * rowHeight
  box(doc, [MARGIN, top, CONTENT_WIDTH, height], COLOURS.bgsoft, { radius: 6 })
  write(doc, 'REPORT PARAMETERS', [INSET, top + 16], BOX_HEADING)
  entries.forEach((lines, index) => {
    // Filled row by row: entry 4 stands in the second column of the second row.
    const x = INSET + (index % columns) * step
    const y = top + 32 + Math.floor(index / columns) * rowHeight
    write(doc, lines, [x, y], style)
  })
  sheet.y += height + 14
}

/** Drawn last, when the number of pages is known. */
export function pdfFooters(doc: jsPDF, { title, scope }: PdfReportOptions) {
  const text = [title || 'Report', scope?.label].filter(Boolean).join(' - ')
  const style = { size: 8, colour: COLOURS.muted }
  onEveryPage(doc, (page, pages) => {
    // The first page has its band at the top already.
    if (page > 1) box(doc, [0, 0, PAGE_WIDTH, 2], COLOURS.teal)
    write(doc, text, [MARGIN, FOOTER_BASELINE], style)
    write(doc, `Page ${page} of ${pages}`, [RIGHT_EDGE, FOOTER_BASELINE], style, { align: 'right' })
  })
}
