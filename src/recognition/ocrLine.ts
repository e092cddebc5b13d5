import { joinCutNumbers } from './printed/cutNumbers'

/** One line of text as the text recognition found it; the box is in pixels of the image. */
export interface OcrLine {
  text: string
  x?: number
  y?: number
  w?: number
  h?: number
  /** From 0 to 1. */
  confidence?: number
  /** The writing system, "Latin" when absent. */
  script?: string
  engine?: string | null
}

/** A line with a place on the page. */
export interface OcrBox extends OcrLine {
  x: number
  y: number
  w: number
  h: number
}

/** The lines that hold text, each with a whole box. */
export function ocrWordBoxes(lines: readonly OcrLine[]): OcrBox[] {
  const boxes = lines
    .filter(({ text }) => text.trim())
    .map(({ text, x, y, w, h, confidence, script, engine }) => {
      return { text, x: x ?? 0, y: y ?? 0, w: w ?? 0, h: h ?? 0, confidence, script, engine }
    })
  return joinCutNumbers(boxes)
}
