/*
 * Computes from the capture state what the screen shows and the operations consult, and changes
 * nothing in that state itself. The typed temperature becomes one number, which the band and the
 * priority share. The unmet requirements are listed once and then split by step, so the list and
 * the marks on the steps rest on the same answers.
 */
import { computed, reactive } from 'vue'
import { temperatureBand } from '@/records/temperature'
import { t } from '@/shell/language/translate'
import type { CaptureDerived } from '../capture'
import type { CaptureState } from '../captureState'
import { followUpVerdict } from '../journey/journeyGaps'
import { type CaptureStep, gapsByStep, stepOrder, stepState } from '../steps'
import { directionsAt } from './captureForm'
import { PRIORITY_REASONS, referralPriority } from './referralPriority'
import { screeningObstacle } from './screeningRight'
import { readTemperature } from './temperature'
import { unmetRequirements } from './unmetRequirements'
import { isName } from './visibleText'

/** Whether the officer has entered anything in a step: an empty one is never done. */
function holdsSomething({ form, journey }: CaptureState, step: CaptureStep): boolean {
  const { origin, email, phone, noContact, address } = journey
  // An origin that `fillJourney` carried over counts as well. Symptoms are compared with null
  // because 0 is an answer: "no symptoms" must count.
  const answers = {
    who: form.name,
    journey: origin,
    contact: email || phone || noContact || address,
    health: form.temp || form.symptoms !== null,
  }
  return Boolean(answers[step])
}

export function deriveCapture(state: CaptureState): CaptureDerived {
  const temperature = computed(() => readTemperature(state.form.temp))
  const requirements = computed(() => unmetRequirements(state))
  const stepGaps = computed(() => gapsByStep(requirements.value))
  const isSymptomatic = computed(() => state.form.symptoms === 1)
  // Without symptoms this is NORMAL even at 39 °C, so `priorityReason` below checks the symptoms
  // itself before it claims that there are any.
  const priority = computed(() => referralPriority(isSymptomatic.value, temperature.value))

  // A chosen direction does not count, since it passes from one traveller to the next.
  const isBlank = computed(
    () =>
      !state.started &&
      !state.form.name &&
      !state.form._passport_doc_number &&
      !state.pasteOpen &&
      state.activeStep === null &&
      !state.triedSave,
  )

  function shownState(step: CaptureStep) {
    const { activeStep: active, triedSave: tried } = state
    const shown = stepState(step, { missing: stepGaps.value, active, tried })
    if (shown !== 'done' || holdsSomething(state, step)) return shown
    return step === active ? 'now' : 'todo'
  }

  // `reactive` unwraps the computed refs: callers read `derived.stepGaps.health`, while the code
  // in here needs `.value`.
  return reactive({
    canScreen: computed(() => screeningObstacle(state.session) === null),
    directionOptions: computed(() =>
      directionsAt(state.session?.poe_type).map(({ value, label }) => ({ value, label: t(label) })),
    ),
    parsedTemperature: temperature,
    temperatureBand: computed(() => temperatureBand(temperature.value)),
    followUp: computed(() => followUpVerdict(state.journey, state.form.direction)),
    unmetRequirements: requirements,
    missingKeys: computed(() => (state.triedSave ? requirements.value.map(({ key }) => key) : [])),
    isBlank,
    identityReady: computed(
      () =>
        !isBlank.value &&
        isName(state.form.name) &&
        state.form.gender !== null &&
        state.activeStep !== 'who' &&
        stepGaps.value.who.length === 0,
    ),
    steps: computed(() => stepOrder(state.form.direction)),
    stepGaps,
    stepStates: computed(() => ({
      who: shownState('who'),
      journey: shownState('journey'),
      contact: shownState('contact'),
      health: shownState('health'),
    })),
    referralPriority: priority,
    priorityReason: computed(() =>
      isSymptomatic.value ? t(PRIORITY_REASONS[priority.value]) : '',
    ),
  })
}
