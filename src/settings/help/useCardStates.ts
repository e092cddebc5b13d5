import { reactive } from 'vue'
import { CAPABILITY_KEYS, isEnabled, subscribe } from '@/shell/capabilities'
import { useLatest } from '@/shell/screen/useLatest'
import { useView } from '@/shell/screen/useView'
import { maybeRunWelcomeTour } from '@/shell/tours/welcomeTour'
import { CAPABILITY_CARDS, type CapabilityCard } from './capabilityCards'

/** "na": switched on, but this device cannot do it. */
export type CardState = 'ready' | 'off' | 'na'

async function stateOf({ toggleKey, isAvailable }: CapabilityCard): Promise<CardState> {
  if (!isEnabled(toggleKey)) return 'off'
  return !isAvailable || (await isAvailable()) ? 'ready' : 'na'
}

/** The state of each card by its id, worked out at every entry. */
export function useCardStates() {
  const states = reactive(new Map<string, CardState>())
  const { run } = useLatest()
  let unsubscribe: (() => void) | undefined

  function readStates() {
    return run(async signal => {
      for (const card of CAPABILITY_CARDS) {
        const state = await stateOf(card)
        if (signal.aborted) return
        states.set(card.id, state)
      }
    })
  }

  const { isShown } = useView({
    async enter() {
      unsubscribe = subscribe(CAPABILITY_KEYS.HAPTICS, readStates)
      await readStates()
      // Only now: the tour points at a card, which moves while the states arrive.
      if (isShown.value) maybeRunWelcomeTour()
    },
    leave: () => unsubscribe?.(),
  })
  return { states, readStates }
}
