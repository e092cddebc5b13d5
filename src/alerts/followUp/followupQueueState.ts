import { defineScreenState } from '@/shell/screen/screenState'
import { useFollowupGroups } from './list/useFollowupGroups'
import { useRowActions } from './list/useRowActions'
import { useTravellerSheet } from './sheet/useTravellerSheet'
import { useFollowupWrites } from './useFollowupWrites'
import { usePhoneNumbers } from './usePhoneNumbers'

function makeState() {
  const groups = useFollowupGroups()
  const writes = useFollowupWrites()
  const phones = usePhoneNumbers()
  const sheet = useTravellerSheet({ groups, writes, phones })
  const actions = useRowActions({ groups, writes, phones, sheet })
  return { groups, sheet, actions, busy: writes.busy }
}

/** Makes the state of the queue and hands it down to its list and its sheet. */
export const [provideFollowupQueue, useFollowupQueue] = defineScreenState(makeState)
