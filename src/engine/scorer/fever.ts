import { isWithin } from '../rules/figures'
import type { EngineVitals } from './findings'

const FEVER_SIGNS: readonly string[] = [
  'fever',
  'high_fever',
  'very_high_fever',
  'sudden_onset_fever',
]

/** From here on nobody counts as well, and the case form marks a fever. */
export const FEVER_FROM_C = 37.5

export const isFeverSign = (code: string) => FEVER_SIGNS.includes(code)

export const isFebrile = (present: readonly string[], { temperature_c }: EngineVitals) =>
  present.some(isFeverSign) || isWithin({ from: FEVER_FROM_C }, temperature_c)
