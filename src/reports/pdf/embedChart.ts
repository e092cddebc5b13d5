import { errorText } from '@/records/logger/errorText'
import { COLOURS, CONTENT_WIDTH, MARGIN, makeRoom, type Sheet } from './sheet'
import { write } from './writer'

/** A canvas, or the address of a picture. */
export type ChartSource = Pick<HTMLCanvasElement, 'width' | 'height' | 'toDataURL'> | string | null

export interface ChartOptions {
  caption?: string
  /** A taller picture is squeezed to this, never narrowed. */
  maxHeight?: number
}

/** Places a picture across the content width. One that cannot be read is left out. */
export async function embedChart(
  sheet: Sheet,
  source: ChartSource,
  { caption = '', maxHeight = 200 }: ChartOptions = {},
) {
  const picture = await readPicture(source)
  if (!picture?.data || !picture.width || !picture.height) return
  const height = Math.min(maxHeight, (CONTENT_WIDTH * picture.height) / picture.width)
  makeRoom(sheet, height + (caption ? 18 : 4) + 4)
  try {
    sheet.doc.addImage(picture.data, 'PNG', MARGIN, sheet.y, CONTENT_WIDTH, height, '', 'FAST')
  } catch (error) {
    console.debug('[premiumPdf] addImage failed:', errorText(error))
  }
  sheet.y += height + 4
  if (!caption) return
  const style = { size: 8.5, font: 'italic', colour: COLOURS.muted } as const
  write(sheet.doc, caption, [MARGIN, sheet.y + 10], style)
  sheet.y += 16
}

async function readPicture(source: ChartSource) {
  if (!source) return null
  if (typeof source !== 'string') {
    return { data: source.toDataURL('image/png'), width: source.width, height: source.height }
  }
  const image = new Image()
  await new Promise(settle => {
    image.onload = image.onerror = settle
    image.src = source
  })
  return { data: source, width: image.naturalWidth, height: image.naturalHeight }
}
