import type { Tone } from '@/shell/theme/tone'

/** The tone of a count that needs attention as soon as it counts anything. */
export const whileAny = (count: number | undefined, tone: Tone) => (count ? tone : undefined)

export const changeTone = (change: number): Tone => (change < 0 ? 'danger' : 'success')
