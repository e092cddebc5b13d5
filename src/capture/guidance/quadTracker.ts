/*
 * Follows one outline from frame to frame. `update` counts frames without an outline and passes
 * the others to `follow`, which smooths each coordinate with its own filter, ignores brief jumps
 * and restarts the track when a jump persists. The steady time runs from when the smoothed corners
 * last moved noticeably, so the times passed in must not go backwards.
 */
import type { Quad } from '../scanner/scannerTypes'
import { cornerOf, cornersOf, distance, NEAR_ZERO, quadArea, quadCentroid } from './quadGeometry'

export interface TrackedQuad {
  p: Quad
  area: number
  /** How long it has stayed in place. */
  stableMs: number
}

const MIN_CUTOFF_HZ = 1
const SPEED_CUTOFF_HZ = 1
const BETA = 3

/** Smooths hard while a value rests, and follows at once when it moves. */
class OneEuroFilter {
  private speed = 0

  constructor(
    private value: number,
    private at: number,
  ) {}

  next(sample: number, now: number): number {
    const seconds = Math.max(0.001, (now - this.at) / 1000)
    // The weight of the new sample, from 0 to 1. At 100 ms between frames a cutoff of 1 Hz gives
    // about 0.39, and 4 Hz, reached at a speed of 1 per second, about 0.72.
    const alpha = (cutoff: number) => 1 / (1 + 1 / (2 * Math.PI * cutoff) / seconds)
    const change = sample - this.value
    this.speed += alpha(SPEED_CUTOFF_HZ) * (change / seconds - this.speed)
    this.value += alpha(MIN_CUTOFF_HZ + BETA * Math.abs(this.speed)) * change
    this.at = now
    return this.value
  }
}

const MAX_MISSES = 4
const MAX_OUTLIERS = 2
const DRIFT_TOLERANCE = 0.03

/**
 * The area may shrink to 0.7 or grow to 1.43, which is about 1 / 0.7, so that both directions are
 * treated alike.
 */
function isOutlier(quad: Quad, current: Quad) {
  const ratio = quadArea(quad) / Math.max(NEAR_ZERO, quadArea(current))
  return ratio < 0.7 || ratio > 1.43 || distance(quadCentroid(quad), quadCentroid(current)) > 0.12
}

const drift = (quad: Quad, from: Quad) =>
  Math.max(...cornersOf(quad).map((corner, index) => distance(corner, cornerOf(from, index))))

interface Track {
  filters: OneEuroFilter[]
  current: Quad
  /** Where it came to rest, and when. */
  reference: Quad
  since: number
  outliers: number
}

/** Makes one calm outline of the jittery ones of single frames, over gaps and wrong guesses. */
export class QuadTracker {
  private track: Track | null = null
  private misses = 0

  update(quad: Quad | null | undefined, now: number): TrackedQuad | null {
    // Anything but eight numbers is a miss. A miss leaves the track and its steady time as they
    // are until there are too many.
    this.misses = quad?.length === 8 ? 0 : this.misses + 1
    if (quad?.length === 8) this.follow(quad, now)
    if (this.misses > MAX_MISSES) this.track = null
    if (!this.track) return null
    const { current, since } = this.track
    return { p: current, area: quadArea(current), stableMs: now - since }
  }

  private follow(quad: Quad, now: number) {
    const { track } = this
    // Only an outline that fits clears the count; a miss in between does not.
    if (track) track.outliers = isOutlier(quad, track.current) ? track.outliers + 1 : 0

    if (!track || track.outliers > MAX_OUTLIERS) {
      const filters = quad.map(value => new OneEuroFilter(value, now))
      this.track = { filters, current: quad, reference: quad, since: now, outliers: 0 }
    } else if (track.outliers === 0) {
      track.current = track.filters.map((filter, index) => filter.next(quad[index] ?? 0, now))
      // Measured from the resting place, not from the last frame, so slow creeping counts too: at
      // 0.01 a frame, the fourth exceeds 0.03 and restarts the steady time.
      if (drift(track.current, track.reference) <= DRIFT_TOLERANCE) return
      track.reference = track.current
      track.since = now
    }
  }
}
