import { type InjectionKey, inject, provide } from 'vue'

/** Two functions: the screen makes its state with the first, its parts reach it with the second. */
export function defineScreenState<Given extends unknown[], State>(
  makeState: (...given: Given) => State,
) {
  const key: InjectionKey<State> = Symbol()

  function provideState(...given: Given) {
    const state = makeState(...given)
    provide(key, state)
    return state
  }

  function useState() {
    const state = inject(key)
    if (!state) throw new Error('This part belongs inside its screen')
    return state
  }

  return [provideState, useState] as const
}
