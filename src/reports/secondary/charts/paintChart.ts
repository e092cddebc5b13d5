import { errorText } from '@/records/logger/errorText'
import { paletteColour } from '../../widgets/palette'
import { setupCanvas } from '../../widgets/setupCanvas'
import type { Chart } from './drawCharts'

/** At this width the PDF takes the taller chart without squeezing it. */
const PRINT_WIDTH = 567
const PRINT_DENSITY = 3

/** A chart that cannot be drawn stops neither the other one nor the PDF. */
export function paintChart(canvas: HTMLCanvasElement, chart: Chart, width: number, dpr?: number) {
  try {
    const surface = setupCanvas(canvas, width, chart.height, dpr)
    if (!surface) return
    surface.ctx.fillStyle = paletteColour('surface')
    surface.ctx.fillRect(0, 0, width, chart.height)
    chart.draw(surface)
  } catch (error) {
    console.debug(`[SSR] ${chart.name}`, errorText(error))
  }
}

/** The chart drawn afresh for the PDF, whatever the width of the phone. */
export function printedChart(chart: Chart) {
  const canvas = document.createElement('canvas')
  paintChart(canvas, chart, PRINT_WIDTH, PRINT_DENSITY)
  return canvas
}
