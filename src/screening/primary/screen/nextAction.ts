import type { CaptureDerived, CaptureState } from '../captureState'

/**
 * Of the buttons at the foot of the screen one leads: the next step, for as long as the open one is
 * not the last and something is still to be asked, and the save from then on.
 */
export function isNextStepDue({ activeStep }: CaptureState, derived: CaptureDerived): boolean {
  if (activeStep === null || activeStep === derived.steps.at(-1)) return false
  return derived.unmetRequirements.length > 0 || derived.stepStates.health === 'todo'
}
