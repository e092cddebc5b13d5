import { CALIBRATION } from '../data/calibration'
import { isFebrile } from '../scorer/fever'
import type { EngineVitals } from '../scorer/findings'
import type { ClinicalPicture } from './ihrEscalationRules'

/** Signs that speak for no disease in particular. */
const EVERYDAY_SIGNS: readonly string[] = [
  ...CALIBRATION.generic_hallmarks_excluded_from_support.filter(sign => !sign.endsWith('fever')),
  'painful_rash',
]

/** After one of these, a mild sign may be how a grave disease begins. */
const GRAVE_EXPOSURES = [
  'contact_body_fluids',
  'contact_dead_body',
  'funeral_or_burial_exposure',
  'contact_with_rash_case',
  'laboratory_exposure',
  'travel_from_outbreak_area',
]

/** Whether a traveller without a fever has only a cold, a headache or the like. */
export function isEverydayAilment(
  { present, exposures }: ClinicalPicture,
  vitals: EngineVitals,
): boolean {
  const mayBeMeasles =
    present.includes('rash_maculopapular') &&
    (present.includes('cough') || present.includes('coryza'))
  return (
    // A caller that told no signs has not ruled the others out.
    present.length > 0 &&
    present.every(sign => EVERYDAY_SIGNS.includes(sign)) &&
    !mayBeMeasles &&
    !isFebrile(present, vitals) &&
    !exposures.some(exposure => GRAVE_EXPOSURES.includes(exposure))
  )
}
