/*
 * Builds the two charts as plain objects whose `draw` can be run on any prepared canvas. The data
 * and the vertical scale are fixed when the chart is made; width, font and colours are read at
 * each drawing, so one chart can serve canvases of different widths. Each `draw` starts with
 * `beginPlot`, which sets up the context, draws the axes and hands back the helpers and the column
 * width. Vertical positions are fixed numbers, so a change to one of them must still fit the
 * chart's `height`.
 */
import { largestOf } from '@/records/numbers'
import { type PaletteKey, paletteColour, riskColours } from '../../widgets/palette'
import type { CanvasSurface } from '../../widgets/setupCanvas'
import { type DailyRiskRow, type DecisionBucket, isSpike } from '../figures/caseMetrics'
import { REPORT_RISK_LABELS } from '../figures/reportCase'

// The two drawn charts, for the screen and for the PDF. All measures are layout pixels.

export interface Chart {
  /** For the developer's log. */
  name: string
  height: number
  draw(surface: CanvasSurface): void
}

interface TextStyle {
  colour?: PaletteKey
  bold?: boolean
  /**
   * Text wider than this is condensed by `fillText`, not cut or wrapped.
   */
  maxWidth?: number
}

const LEFT = 30
const RIGHT_MARGIN = 10
/** From the bottom of a stack to its top. */
const BANDS = ['NONE', 'LOW', 'MEDIUM', 'HIGH', 'CRITICAL'] as const

function chartFont({ canvas }: CanvasRenderingContext2D) {
  // A canvas outside the document, like the one made for the PDF, has no computed font family,
  // hence the fallback.
  return `12px ${getComputedStyle(canvas).fontFamily || 'sans-serif'}`
}

/** Draws the axes, and gives what both charts draw with. */
function beginPlot({ ctx, w }: CanvasSurface, top: number, base: number, columns: number) {
  const font = chartFont(ctx)
  ctx.font = font
  ctx.textAlign = 'center'
  ctx.strokeStyle = paletteColour('rule')
  ctx.lineWidth = 1
  ctx.beginPath()
  ctx.moveTo(LEFT, top)
  ctx.lineTo(LEFT, base)
  ctx.lineTo(w - RIGHT_MARGIN, base)
  ctx.stroke()

  // Sets font and colour anew on each call, so bold or coloured text does not leak into the next.
  // Alignment is not reset: it stays as the context has it.
  function write(text: string | number, x: number, y: number, style: TextStyle = {}) {
    ctx.font = style.bold ? `bold ${font}` : font
    ctx.fillStyle = paletteColour(style.colour ?? 'ink3')
    ctx.fillText(String(text), x, y, style.maxWidth ?? w)
  }

  function fill(colour: string, x: number, y: number, width: number, height: number) {
    ctx.fillStyle = colour
    ctx.fillRect(x, y, width, height)
  }

  // At a `w` of 567 with 14 days a column is (567 - 30 - 10) / 14, about 37.6 pixels.
  return { write, fill, column: (w - LEFT - RIGHT_MARGIN) / columns }
}

/** Each day's cases stacked by risk. `shown` gives the legend its language. */
export function dailyCaseloadChart(
  days: readonly DailyRiskRow[],
  shown = (label: string) => label,
): Chart {
  const [top, base] = [12, 170]
  const legend = BANDS.map(band => ({ band, label: shown(REPORT_RISK_LABELS[band]) }))
  // At least 1, so that days without cases do not lead to a division by zero.
  const max = Math.max(
    1,
    largestOf(days, day => day.total),
  )

  function draw(surface: CanvasSurface) {
    const { ctx, w } = surface
    const { write, fill, column } = beginPlot(surface, top, base, days.length)
    const colours = riskColours()

    for (const [place, day] of days.entries()) {
      const x = LEFT + place * column
      const middle = x + column / 2
      let y = base
      for (const band of BANDS.filter(band => day[band] > 0)) {
        // The bands of a day add up to its total, so the busiest day fills the whole 158 pixels.
        // With a `max` of 4, two high cases take 79.
        const height = (day[band] / max) * (base - top)
        // Canvas y grows downwards, so each band first moves up by its own height and is then
        // filled down to the one below. After the loop `y` is the top of the stack, where the
        // spike dot needs it.
        y -= height
        fill(colours[band], x + 2, y, Math.max(3, column - 4), height)
      }
      // Every second day is labelled to save room; of 14 days these are places 1, 3 and so on to
      // 13. The second test labels the last day when the number of days is odd.
      if (place % 2 === 1 || place === days.length - 1) write(day.short, middle, 185)
      if (!isSpike(day)) continue
      ctx.fillStyle = paletteColour('bad')
      ctx.beginPath()
      ctx.arc(middle, y - 6, 3, 0, 2 * Math.PI)
      ctx.fill()
    }

    // `beginPlot` centred the text for the day labels; the scale and the legend are placed by
    // their left edge.
    ctx.textAlign = 'left'
    write(max, 4, 20)
    let [x, y] = [LEFT, 204]
    for (const { band, label } of legend) {
      const width = 14 + ctx.measureText(label).width + 12
      // An entry that would cross the right margin starts a new row, unless it is the first in its
      // row, where wrapping would gain nothing. The height of 220 has room for baselines at 204
      // and 217.
      if (x > LEFT && x + width > w - RIGHT_MARGIN) [x, y] = [LEFT, y + 13]
      fill(colours[band], x, y - 9, 9, 9)
      write(label, x + 13, y, { colour: 'ink2' })
      x += width
    }
  }

  return { name: 'daily chart', height: 220, draw }
}

export function decisionTimeChart(buckets: readonly DecisionBucket[]): Chart {
  const [top, base] = [16, 130]
  const max = Math.max(
    1,
    largestOf(buckets, bucket => bucket.count),
  )

  function draw(surface: CanvasSurface) {
    const { write, fill, column } = beginPlot(surface, top, base, buckets.length)
    for (const [place, { label, count }] of buckets.entries()) {
      const x = LEFT + place * column
      const height = (count / max) * (base - top)
      fill(paletteColour('viz3'), x + 4, base - height, Math.max(3, column - 8), height)
      // The tallest bar reaches y 16, which puts its count at 12, still inside the canvas.
      if (count > 0) write(count, x + column / 2, base - height - 4, { colour: 'ink', bold: true })
      // On a narrow phone a label is condensed, rather than run into the next.
      write(label, x + column / 2, 146, { maxWidth: column - 4 })
    }
  }

  return { name: 'ttd chart', height: 160, draw }
}
