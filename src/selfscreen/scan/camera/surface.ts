/** A drawing surface whose pixels are read back; it keeps its memory while the size stays. */
export function createSurface() {
  const canvas = document.createElement('canvas')

  function pixelsOf(width: number, height: number, draw: (on: CanvasRenderingContext2D) => void) {
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height })
    const context = canvas.getContext('2d', { willReadFrequently: true })
    if (!context) throw new Error('No drawing surface')
    draw(context)
    return context.getImageData(0, 0, width, height)
  }

  return { canvas, pixelsOf }
}
