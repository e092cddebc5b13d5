import type { ChipQuirks } from '../scanner/ePassport'
import type { AnalysisResolution } from '../scanner/scannerTypes'

export interface ProfileRule {
  name: string
  minTotalMemMb?: number
  notLowRam?: boolean
  /** Passes of the text recognition a second, at the trial size. */
  minFps?: number
  resolution: AnalysisResolution
  burst: number
}

interface ProfileTable {
  /** Raising it makes every phone measure once more. */
  version: number
  measureMs: number
  /** A scan that has not measured by then leaves it to the next one. */
  measureWithinMs: number
  /** Analysed while no profile is stored. */
  trial: AnalysisResolution
  /** The first that a phone can bear wins, else the last. */
  profiles: readonly [ProfileRule, ...ProfileRule[]]
}

export const DEVICE_CAPTURE_PROFILES: ProfileTable = {
  version: 1,
  measureMs: 5000,
  measureWithinMs: 15_000,
  trial: '1080p',
  profiles: [
    // A phone that is sold with 4 GB reports some 3.6 GiB.
    {
      name: 'full',
      minTotalMemMb: 3000,
      notLowRam: true,
      minFps: 3,
      resolution: '1080p',
      burst: 3,
    },
    { name: 'lean', resolution: '720p', burst: 2 },
  ],
}

export interface DeviceQuirkEntry extends ChipQuirks {
  model?: string
  /** Counts only in an entry without a model. */
  manufacturer?: string
}

/** An entry is added only after a recorded chip error on that model, never by guess. */
export const DEVICE_QUIRKS: { version: number; devices: readonly DeviceQuirkEntry[] } = {
  version: 1,
  devices: [],
}
