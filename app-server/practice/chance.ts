/** Chance that repeats itself: the same seed gives the same world. */
export class Chance {
  private state = 0

  constructor(seed: string) {
    for (const letter of seed) this.state = Math.imul(this.state ^ letter.charCodeAt(0), 16_777_619)
  }

  /** From 0 up to, but without, 1. */
  next() {
    this.state = (this.state + 0x9e3779b9) | 0
    const mixed = Math.imul(this.state ^ (this.state >>> 16), 0x21f0aaad)
    const bits = Math.imul(mixed ^ (mixed >>> 15), 0x735a2d97)
    return ((bits ^ (bits >>> 15)) >>> 0) / 2 ** 32
  }

  happens(likelihood: number) {
    return this.next() < likelihood
  }

  /** A whole number; both ends can come up. */
  between(least: number, most: number) {
    return least + Math.floor(this.next() * (most - least + 1))
  }

  /** An option that stands in the list twice comes up twice as often. */
  pick<T>(options: readonly T[]): T {
    const option = options[this.between(0, options.length - 1)]
    if (option === undefined) throw new Error('There is nothing to pick from')
    return option
  }

  digits(count: number) {
    return String(this.between(0, 10 ** count - 1)).padStart(count, '0')
  }

  uuid() {
    const hex = (count: number) =>
      this.between(0, 16 ** count - 1)
        .toString(16)
        .padStart(count, '0')
    return `${hex(8)}-${hex(4)}-4${hex(3)}-a${hex(3)}-${hex(6)}${hex(6)}`
  }
}
