import type { Tone } from '@/shell/theme/tone'

/** A figure over its label, both as they are shown. */
export interface FigureCell {
  value: string | number
  label: string
  hint?: string
  tone?: Tone
  /** Makes the cell a button. */
  onClick?: () => unknown
}
