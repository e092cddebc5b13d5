import { nextTick, watch } from 'vue'
import { cleanTemperature, isFever } from '@/records/temperature'
import type { CaptureDerived, HealthOperations } from '../capture'
import type { CaptureState } from '../captureState'
import { focusInput } from './fieldFocus'
import type { Steps } from './stepOperations'
import {
  isCompleteReading,
  readTemperature,
  temperatureRefusal,
  temperatureWarning,
} from './temperature'

const FEVER = 'fever'

export function healthOperations(
  state: CaptureState,
  derived: CaptureDerived,
  { markStarted, clearFieldError, nextStepWithGaps }: Steps,
): HealthOperations {
  function setSymptoms(value: 1 | 0) {
    state.form.symptoms = value
    clearFieldError('symptoms')
    markStarted()
    if (value === 0) void nextTick(leaveHealthStep)
  }

  function leaveHealthStep() {
    if (state.activeStep !== 'health' || derived.stepGaps.health.length > 0) return
    state.activeStep = nextStepWithGaps() ?? 'health'
  }

  function markSymptomatic() {
    setSymptoms(1)
    state.activeStep = 'health'
  }

  function toggleQuickSymptom(code: string) {
    const others = state.quickSymptoms.filter(chosen => chosen !== code)
    const wasChosen = others.length < state.quickSymptoms.length
    state.quickSymptoms = wasChosen ? others : [...others, code]
    markStarted()
  }

  /** Forgets what was said of the last reading and asks to verify an unlikely one. */
  function refreshTemperatureWarning() {
    clearFieldError('temp')
    clearFieldError('tempWarn')
    const value = readTemperature(state.form.temp)
    const warning = value === null ? '' : temperatureWarning(value)
    if (warning) state.fieldErrors.tempWarn = warning
  }

  function onTemperatureInput() {
    markStarted()
    state.form.temp = cleanTemperature(state.form.temp)
    refreshTemperatureWarning()
    if (isCompleteReading(state.form.temp)) void focusInput('symptoms')
  }

  function checkTemperature(): boolean {
    const { temp } = state.form
    // A refusal empties the field, and stands until the officer types again or presses the "×".
    if (!temp) return !state.fieldErrors.temp
    refreshTemperatureWarning()
    const refusal = temperatureRefusal(temp)
    if (!refusal) return true
    state.form.temp = ''
    state.fieldErrors.temp = refusal
    return false
  }

  // Fever is a symptom that the thermometer tells. A chip that the officer pressed stays until the
  // temperature changes; a form that is put in the place of another is no change.
  watch(
    () => [state.form, derived.parsedTemperature, state.form.symptoms] as const,
    ([form, temperature, symptoms], [formBefore, temperatureBefore]) => {
      if (form !== formBefore) return
      const { quickSymptoms } = state
      if (symptoms === 1 && isFever(temperature)) {
        if (!quickSymptoms.includes(FEVER)) state.quickSymptoms = [...quickSymptoms, FEVER]
      } else if (symptoms !== 1 || temperature !== temperatureBefore) {
        state.quickSymptoms = quickSymptoms.filter(code => code !== FEVER)
      }
    },
  )

  return { markSymptomatic, setSymptoms, toggleQuickSymptom, onTemperatureInput, checkTemperature }
}
