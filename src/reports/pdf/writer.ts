import type { jsPDF, TextOptionsLight } from 'jspdf'

export type Rgb = readonly [red: number, green: number, blue: number]

export interface TextStyle {
  /** In points, whatever the unit of the page. */
  size: number
  colour: Rgb
  font?: 'normal' | 'bold' | 'italic'
}

/** An empty A4 document whose every text passes through `fold`. Loads the PDF writer. */
export async function newDocument(
  unit: 'pt' | 'mm',
  fold: (text: unknown) => string,
): Promise<jsPDF> {
  const { jsPDF } = await import('jspdf')
  const doc = new jsPDF({ unit, format: 'a4', orientation: 'portrait', compress: true })
  const foldLines = (text: string | string[]) => (Array.isArray(text) ? text.map(fold) : fold(text))
  const [draw, split] = [doc.text.bind(doc), doc.splitTextToSize.bind(doc)]
  doc.text = (text, ...rest) => draw(foldLines(text), ...rest)
  doc.splitTextToSize = (text, ...rest) => split(fold(text), ...rest)
  return doc
}

function setStyle(doc: jsPDF, { size, colour, font = 'normal' }: TextStyle) {
  doc
    .setFont('helvetica', font)
    .setFontSize(size)
    .setTextColor(...colour)
}

/** `y` is the baseline of the first line. */
export function write(
  doc: jsPDF,
  text: string | string[],
  [x, y]: readonly [number, number],
  style: TextStyle,
  options?: Pick<TextOptionsLight, 'align' | 'maxWidth'>,
) {
  setStyle(doc, style)
  doc.text(text, x, y, options)
}

/** The lines that a text takes in a column of that width. */
export function wrap(doc: jsPDF, text: string, width: number, style: TextStyle): string[] {
  setStyle(doc, style)
  return doc.splitTextToSize(text, width)
}

interface BoxStyle {
  radius?: number
  border?: { colour: Rgb; width: number }
}

export function box(
  doc: jsPDF,
  [x, y, width, height]: readonly [number, number, number, number],
  fill: Rgb,
  { radius = 0, border }: BoxStyle = {},
) {
  doc.setFillColor(...fill)
  if (border) doc.setDrawColor(...border.colour).setLineWidth(border.width)
  const paint = border ? 'FD' : 'F'
  // Corners wider than their box would cross each other.
  const corner = Math.min(radius, width / 2, height / 2)
  if (corner > 0) doc.roundedRect(x, y, width, height, corner, corner, paint)
  else doc.rect(x, y, width, height, paint)
}

/** Visits the pages of a finished document, counting from 1. */
export function onEveryPage(doc: jsPDF, draw: (page: number, pages: number) => void) {
  const pages = doc.getNumberOfPages()
  for (let page = 1; page <= pages; page++) {
    doc.setPage(page)
    draw(page, pages)
  }
}
