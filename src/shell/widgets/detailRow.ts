import type { Tone } from '@/shell/theme/tone'

/** One line of `DetailRows`, both texts as they are shown. */
export interface DetailRow {
  label: string
  value: string | number
  /** "neutral" dims the value. */
  tone?: Tone
  /** An identifier, set in the code font. */
  code?: boolean
}
