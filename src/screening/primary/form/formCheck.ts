/*
 * Decides whether the form may be saved and leaves a message on each field that fails its own
 * check. Journey gaps also refuse the save, but add no message here.
 */
import { isFever } from '@/records/temperature'
import { t } from '@/shell/language/translate'
import type { CaptureState } from '../captureState'
import { journeyGaps } from '../journey/journeyGaps'
import type { FieldErrors } from './captureForm'
import { readTemperature } from './temperature'
import { isName } from './visibleText'

/** The last look at the form before a save; it marks the fields that are wrong. */
export function validateCaptureForm(state: CaptureState, checkTemperature: () => boolean): boolean {
  const { form, journey } = state
  const symptomatic = form.symptoms === 1
  const errors: FieldErrors = {}
  if (!form.direction) errors.direction = t('Required')
  if (!form.gender) errors.gender = t('Required')
  if (!isName(form.name)) errors.name = t("The traveller's name is required")
  if (isFever(readTemperature(form.temp)) && !symptomatic) {
    errors.symptoms = t(
      'Fever ≥38°C detected — fever is a symptom. Mark "Symptomatic" or clear the temperature.',
    )
  }
  // Runs after the fever check, because a refusal empties `form.temp`. It runs even when other
  // errors exist, so that they all show together.
  const isTemperatureFine = checkTemperature()
  // Merging keeps the `temp` or `tempWarn` message that `checkTemperature` has just set.
  Object.assign(state.fieldErrors, errors)
  const gaps = journeyGaps(journey, form.direction, { whenReachable: true, symptomatic })
  return isTemperatureFine && Object.keys(errors).length === 0 && gaps.length === 0
}
