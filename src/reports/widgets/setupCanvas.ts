/** A surface to draw on in layout pixels, whatever the screen's density. */
export interface CanvasSurface {
  ctx: CanvasRenderingContext2D
  dpr: number
  w: number
  h: number
}

/** Gives the canvas its size, which also clears it. */
export function setupCanvas(
  canvas: HTMLCanvasElement | null,
  w: number,
  h: number,
  dpr = window.devicePixelRatio || 1,
): CanvasSurface | null {
  const ctx = canvas?.getContext('2d')
  if (!canvas || !ctx) return null
  canvas.style.width = `${w}px`
  canvas.style.height = `${h}px`
  canvas.width = Math.round(w * dpr)
  canvas.height = Math.round(h * dpr)
  ctx.setTransform(dpr, 0, 0, dpr, 0, 0)
  return { ctx, dpr, w, h }
}
