import { type InjectionKey, inject, provide } from 'vue'
import { useFollowupGroups } from './list/useFollowupGroups'
import { useRowActions } from './list/useRowActions'
import { useTravellerSheet } from './sheet/useTravellerSheet'
import { useFollowupWrites } from './useFollowupWrites'
import { usePhoneNumbers } from './usePhoneNumbers'

type FollowupQueueState = ReturnType<typeof makeState>

const STATE: InjectionKey<FollowupQueueState> = Symbol('followupQueue')

function makeState() {
  const groups = useFollowupGroups()
  const writes = useFollowupWrites()
  const phones = usePhoneNumbers()
  const sheet = useTravellerSheet({ groups, writes, phones })
  const actions = useRowActions({ groups, writes, phones, sheet })
  return { groups, sheet, actions, busy: writes.busy }
}

/** Makes the state of the queue and hands it down to its list and its sheet. */
export function provideFollowupQueue() {
  const state = makeState()
  provide(STATE, state)
  return state
}

export function useFollowupQueue() {
  const state = inject(STATE)
  if (!state) throw new Error('This part belongs inside the follow-up queue')
  return state
}
