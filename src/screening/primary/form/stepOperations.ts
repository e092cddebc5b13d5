import { nextTick, watch } from 'vue'
import type { TravelDirection } from '@/records/kinds/codes'
import type { CaptureDerived } from '../capture'
import type { CaptureState } from '../captureState'
import { type CaptureStep, firstStepWithGaps, gapsJustCleared, stepOfField } from '../steps'
import type { FieldErrors } from './captureForm'
import { fillJourney } from './carriedJourney'
import { focusInput, isTypingInStep, showField } from './fieldFocus'
import { rememberShiftDirection } from './shiftDirection'

export type Steps = ReturnType<typeof stepOperations>

export function stepOperations(state: CaptureState, derived: CaptureDerived) {
  function stampFirstInput() {
    state.firstInputAt ??= performance.now()
  }

  function markStarted() {
    state.started = true
    stampFirstInput()
  }

  function clearFieldError(key: keyof FieldErrors) {
    delete state.fieldErrors[key]
  }

  /** A direction alone does not start a traveller: it stays for the whole shift. */
  function chooseDirection(direction: TravelDirection) {
    state.form.direction = direction
    clearFieldError('direction')
    state.shiftConfirmed = true
    rememberShiftDirection(direction, state.session?.id)
    fillJourney(state)
    stampFirstInput()
  }

  const nextStepWithGaps = () => firstStepWithGaps(derived.steps, derived.stepGaps) || null

  /** Opens what still has to be answered, or closes the sheet when that is nothing. */
  async function openStepWithGaps() {
    await nextTick()
    state.activeStep = nextStepWithGaps()
  }

  function typeInstead() {
    state.started = true
    state.activeStep = 'who'
    void focusInput('name')
  }

  function toggleStep(step: CaptureStep) {
    state.activeStep = state.activeStep === step ? null : step
  }

  function moveStep(delta: 1 | -1) {
    const index = state.activeStep ? derived.steps.indexOf(state.activeStep) : -1
    state.activeStep = derived.steps[index + delta] ?? null
  }

  function jumpToField(key: string) {
    // The direction is chosen on the card, which an open step would cover.
    state.activeStep = key === 'direction' ? null : stepOfField(key) || state.activeStep
    void showField(key)
  }

  /** The officer has just settled the open step, and the sheet may go on by itself. */
  let mayAdvance = false

  function autoAdvanceStep() {
    const { activeStep: step, form } = state
    if (!mayAdvance || !step || derived.stepGaps[step].length > 0) return
    // Whoever has one symptom may have more: the officer says when the health check is over.
    if ((step === 'health' && form.symptoms !== 0) || isTypingInStep()) return
    mayAdvance = false
    state.activeStep = nextStepWithGaps() ?? step
  }

  watch(
    () => {
      const { activeStep: step } = state
      return { step, gaps: step ? derived.stepGaps[step].length : 0 }
    },
    (open, before) => {
      if (open.step !== before.step) mayAdvance = false
      if (!gapsJustCleared(before, open)) return
      mayAdvance = true
      // The press that settled it may be on its way to another control.
      setTimeout(autoAdvanceStep)
    },
  )

  // What is missing stays marked after a refused save, until nothing is.
  watch(
    () => derived.unmetRequirements.length,
    count => {
      if (count < 2) state.unmetListOpen = false
      if (count === 0) state.triedSave = false
    },
  )

  return {
    markStarted,
    typeInstead,
    toggleStep,
    moveStep,
    openStepWithGaps,
    nextStepWithGaps,
    // The focus is on its way to the next control until the event is over.
    onFormFocusOut: () => void setTimeout(autoAdvanceStep),
    jumpToField,
    clearFieldError,
    chooseDirection,
  }
}
