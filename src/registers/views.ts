import type { Tone } from '@/shell/theme/tone'
import type { DetailRow } from '@/shell/widgets/detailRow'
import type { IconName } from '@/shell/widgets/icons'

// What the registers' widgets draw. All texts are as they are shown.

export interface Tag {
  text: string
  tone?: Tone
  icon?: IconName
}

/** A part that is false or empty is left out. */
export type Optional<T> = T | false | null | undefined | '' | 0

export const present = <T extends object>(parts: Optional<T>[]) =>
  parts.flatMap(part => part || []) satisfies T[]

export interface CardView {
  tone: Tone
  status: Tag[]
  needsAttention: boolean
  time: string | null
  avatar: Tag
  name: string
  traveller: string
  temperature: Tag | null
  findings: Tag[]
  footer: string
}

export interface StatFigure {
  label: string
  value: number
  /** Shows while the value is above 0. */
  tone?: Tone
  /** For a figure that is a filter: whether it is on. */
  pressed?: boolean
  press(): unknown
}

export interface ActiveFilter {
  text: string
  removeLabel: string
  tone?: Tone
  remove(): unknown
}

export interface Section {
  /** One letter or digit before the title. */
  mark: string
  title: string
  rows: DetailRow[]
}

/** A step of a timeline, or an entry of a list in a sheet. */
export interface Entry {
  title: string
  lines: unknown[]
  tag?: Tag
  tone?: Tone
  icon?: IconName
}
