import { computed, shallowRef } from 'vue'

/** The step in view of a form that is walked from its first step to its last. */
export function useSteps<const Steps extends readonly [{ key: string }, ...{ key: string }[]]>(
  steps: Steps,
) {
  const step = shallowRef<Steps[number]['key']>(steps[0].key)
  const position = computed(() => steps.findIndex(({ key }) => key === step.value))

  function move(by: 1 | -1) {
    step.value = steps[position.value + by]?.key ?? step.value
  }

  return { step, position, goOn: () => move(1), goBack: () => move(-1) }
}
