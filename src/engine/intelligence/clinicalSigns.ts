/*
 * Answers three yes-or-no questions about a case, whether it shows fever, bleeding or a skin
 * lesion, from its present sign codes and, for fever, the measured temperature too.
 */
import { isWithin } from '../rules/figures'
import { isFeverSign } from '../scorer/fever'
import type { EngineVitals } from '../scorer/findings'
import { GUARD_RAIL_BLEEDING_SIGNS } from './bleedingSigns'
import { overlaps } from './codes'

const FEVER_C = 38

/** Some signs stand in no catalogue. */
const SKIN_LESION_SIGNS = [
  'rash_maculopapular',
  'rash_vesicular_pustular',
  'rash_petechial',
  'pustular_rash',
  'skin_ulcer',
  'skin_lesion',
  'skin_eschar',
]

/**
 * Either source is enough: 39.5 °C counts without a fever code, and a fever code counts without a
 * reading.
 */
export function hasFeverSignal(present: readonly string[], vitals: EngineVitals): boolean {
  return present.some(isFeverSign) || isWithin({ from: FEVER_C }, vitals.temperature_c)
}

export function hasBleedingSign(present: readonly string[]): boolean {
  return overlaps(present, GUARD_RAIL_BLEEDING_SIGNS)
}

export function hasSkinLesion(present: readonly string[]): boolean {
  return overlaps(present, SKIN_LESION_SIGNS)
}
