import type { JourneyDetails } from './journeyDetails'

/** Something that blocks the save until the officer has seen to it. */
export interface UnmetRequirement {
  /** The form field it belongs to, or "guard" when the user may not screen. */
  key: string
  label: string
}

export interface GapOptions {
  /** Ask for contact details only of travellers who may have to be reached. */
  whenReachable?: boolean
  symptomatic?: boolean
}

export declare function followUpVerdict(
  journey: JourneyDetails,
  direction: string | null | undefined,
): { required: boolean; reasons: string[] }
export declare function journeyGaps(
  journey: JourneyDetails | null | undefined,
  direction: string | null | undefined,
  options?: GapOptions,
): UnmetRequirement[]
