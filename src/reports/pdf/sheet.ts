import type { jsPDF } from 'jspdf'
import type { Rgb } from './writer'

// An A4 page in points, measured from its top left corner.
export const PAGE_WIDTH = 595
export const MARGIN = 40
export const CONTENT_WIDTH = PAGE_WIDTH - 2 * MARGIN
export const RIGHT_EDGE = PAGE_WIDTH - MARGIN
export const LOWER_LIMIT = 792

export const COLOURS = {
  white: [255, 255, 255],
  navy: [11, 37, 69],
  teal: [0, 180, 166],
  ink: [15, 23, 42],
  body: [51, 65, 85],
  muted: [100, 116, 139],
  rule: [226, 232, 240],
  accent: [37, 99, 235],
  warn: [217, 119, 6],
  bad: [185, 28, 28],
  good: [22, 101, 52],
  bgsoft: [248, 250, 252],
} as const satisfies Record<string, Rgb>

/** A document that is being filled, and where its next block begins. */
export interface Sheet {
  doc: jsPDF
  y: number
}

/** Starts a new page when a block of that height would cross the lower limit. */
export function makeRoom(sheet: Sheet, height: number) {
  if (sheet.y + height <= LOWER_LIMIT) return
  sheet.doc.addPage()
  sheet.y = MARGIN
}
