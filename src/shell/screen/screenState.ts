import { createInjectionState } from '@vueuse/core'

/**
 * Gives two functions. A screen makes its state with the first, once; its components find it with
 * the second, and so does a state that the same screen makes later.
 */
export function defineScreenState<Given extends unknown[], State>(
  makeState: (...given: Given) => State,
) {
  const [provideState, injectState] = createInjectionState(makeState)

  function useState(): State {
    const state = injectState()
    if (!state) throw new Error('This component belongs inside its screen')
    return state
  }

  return [provideState, useState] as const
}
