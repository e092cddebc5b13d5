const MIN_LINE_LENGTH = 4
const MIN_OVERLAP = 0.5

/** How long the camera has been reading much the same printed lines. */
export class TextSteadiness {
  private previous = new Set<string>()
  private since = 0

  /** Distinct lines of the last frame. */
  get lines() {
    return this.previous.size
  }

  update(texts: readonly string[], now: number) {
    const bare = texts.map(text => text.toUpperCase().replace(/[^A-Z0-9]/g, ''))
    const seen = new Set(bare.filter(line => line.length >= MIN_LINE_LENGTH))
    const shared = [...seen].filter(line => this.previous.has(line)).length
    const inEither = seen.size + this.previous.size - shared
    if (shared === 0 || shared / inEither < MIN_OVERLAP) this.since = now
    this.previous = seen
  }

  steadyMs(now: number) {
    return this.lines > 0 ? now - this.since : 0
  }
}
