import type { LoadedDatasets, PhoneCounts } from '../figures/datasets'

/** A warning that fixed thresholds raise from the figures. Its texts are English. */
export interface SurveillanceSignal {
  level: 'critical' | 'high' | 'medium'
  category: string
  title: string
  desc: string
  action: string
}

export type SignalFigures = LoadedDatasets & { phone: PhoneCounts }

export type SignalRule = (figures: SignalFigures) => SurveillanceSignal | null

/** The ending of a plural. */
export const s = (count: number) => (count > 1 ? 's' : '')

/** A sentence that stands only where there is something to count. */
export const ifAny = (count: number, words: string) => (count > 0 ? `${count} ${words}` : '')
