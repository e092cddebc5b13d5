import type { MrzReading } from '@/recognition/mrz/mrzReading'
import type { Zone } from '../zone/readZone'
import { SEARCH_SIZES } from '../zone/searchSizes'
import type { Emit } from './scannerEvents'

const FRAMES_NEEDED = 2
/** Frames without a zone after which the document counts as taken away. */
const MOST_MISSES = 6

/** Follows a zone over the frames: names, states and sex have no check digit, so two must agree. */
export function createZoneWatch(emit: Emit) {
  let last: { text: string; frames: number } | null = null
  let misses = 0
  let sizeIndex = 0

  function count(reading: MrzReading) {
    const text = reading.lines.join()
    last = { text, frames: last?.text === text ? last.frames + 1 : 1 }
    return Math.min(last.frames, FRAMES_NEEDED)
  }

  return {
    /** One size a frame keeps the frames quick; the size that reads the zone is kept. */
    nextSize: () => SEARCH_SIZES[sizeIndex % SEARCH_SIZES.length] ?? null,

    see(zone: Zone | null) {
      const reading = zone?.reading
      const isAccepted = zone?.isSure && reading?.valid
      if (!isAccepted) sizeIndex += 1
      misses = reading ? 0 : misses + 1
      if (misses > MOST_MISSES) last = null
      if (!reading) return

      const stable = isAccepted ? count(reading) : 0
      const { layout, issuingState, documentNumber, checks } = reading
      if (stable < FRAMES_NEEDED)
        emit('mrzPartial', { layout, issuingState, documentNumber, checks })
      if (stable > 0) emit('mrzProgress', { stable, needed: FRAMES_NEEDED })
      if (stable === FRAMES_NEEDED) emit('mrz', reading)
    },
  }
}
