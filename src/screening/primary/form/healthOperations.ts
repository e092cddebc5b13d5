import { nextTick, watch } from 'vue'
import type { CaptureDerived, CaptureState, HealthOperations } from '../captureState'
import { focusInput } from '../fieldFocus'
import type { Steps } from './stepOperations'
import {
  cleanTemperature,
  isCompleteReading,
  isFever,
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

  function warnOfReading(value: number | null) {
    const warning = value === null ? '' : temperatureWarning(value)
    if (warning) state.fieldErrors.tempWarn = warning
  }

  function clearTemperatureErrors() {
    clearFieldError('temp')
    clearFieldError('tempWarn')
  }

  function onTemperatureInput() {
    markStarted()
    const text = cleanTemperature(state.form.temp)
    state.form.temp = text
    clearTemperatureErrors()
    warnOfReading(readTemperature(text))
    if (isCompleteReading(text)) void focusInput('symptoms')
  }

  function checkTemperature(): boolean {
    clearTemperatureErrors()
    const { temp } = state.form
    if (!temp) return true
    const refusal = temperatureRefusal(temp)
    if (refusal) {
      state.form.temp = ''
      state.fieldErrors.temp = refusal
      return false
    }
    warnOfReading(readTemperature(temp))
    return true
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
