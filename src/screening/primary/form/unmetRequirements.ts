/*
 * Builds the list of what blocks a save from the user's rights, the form, the journey and the
 * temperature refusal left in `fieldErrors`. The list is computed anew from the state, and an
 * empty one means that nothing is missing.
 */
import { isFever } from '@/records/temperature'
import { t, tf, tKnown } from '@/shell/language/translate'
import type { CaptureState } from '../captureState'
import { journeyGaps, type UnmetRequirement } from '../journey/journeyGaps'
import { screeningObstacle } from './screeningRight'
import { readTemperature } from './temperature'
import { isName } from './visibleText'

/**
 * Gives one entry or none, so that the list below can spread it without a condition.
 */
const unmet = (key: string, isMissing: boolean, label: string): UnmetRequirement[] =>
  isMissing ? [{ key, label: t(label) }] : []

const confirmText = (direction: string) =>
  tf("Confirm {direction} as this shift's direction", { direction: tKnown(direction) })

/** Everything that blocks the save, in the order in which the form asks for it. */
export function unmetRequirements(state: CaptureState): UnmetRequirement[] {
  // Stands alone in the list: no answer on the form could lift it.
  if (screeningObstacle(state.session)) {
    return unmet('guard', true, 'No permission to screen at this POE')
  }
  const { form, journey, quickSymptoms, fieldErrors, shiftConfirmed } = state
  const { direction } = form
  const symptomatic = form.symptoms === 1
  const hasFever = isFever(readTemperature(form.temp))
  // The two direction entries exclude each other, as do the two for symptoms. At 38.6 without
  // symptoms the fever entry appears; once Symptomatic is marked, the watcher in
  // `healthOperations` adds the fever chip, which also meets the last requirement.
  return [
    ...unmet('direction', !direction, 'Choose the direction of travel'),
    ...(direction && !shiftConfirmed ? [{ key: 'direction', label: confirmText(direction) }] : []),
    ...unmet('name', !isName(form.name), "Scan the document or type the traveller's name"),
    ...unmet('gender', !form.gender, 'Choose sex'),
    ...journeyGaps(journey, direction, { whenReachable: true, symptomatic }).map(
      ({ key, label }) => ({ key, label: t(label) }),
    ),
    ...(fieldErrors.temp ? [{ key: 'temp', label: fieldErrors.temp }] : []),
    ...unmet(
      'symptoms',
      hasFever && !symptomatic,
      'Fever ≥38 °C is a symptom — mark Symptomatic, or clear the temperature',
    ),
    ...unmet('symptoms', symptomatic && quickSymptoms.length === 0, 'Mark at least one symptom'),
  ]
}
