import { STORES } from '../../database/stores'
import { engineState } from '../engineState'
import type { PushOutcome, SyncStore } from '../syncFields'

export type Lock = 'p1' | 'p2'

export function lockName(clientUuid: string, lock: Lock) {
  return `${clientUuid}:${lock}`
}

/** A case has two locks, so that the flush can open it and then send it whole. */
export function lockNamesFor(store: SyncStore, clientUuid: string): string[] {
  const locks: Lock[] = store === STORES.SECONDARY_SCREENINGS ? ['p1', 'p2'] : ['p1']
  return locks.map(lock => lockName(clientUuid, lock))
}

/** The pushes that hold one of these locks. */
export function pushesHolding(names: string[]): Promise<PushOutcome>[] {
  return names.flatMap(name => engineState.inFlightPushes.get(name) ?? [])
}

export function isSending(store: SyncStore, clientUuid: string) {
  return pushesHolding(lockNamesFor(store, clientUuid)).length > 0
}

export function isPrimarySending(clientUuid: string) {
  return isSending(STORES.PRIMARY_SCREENINGS, clientUuid)
}
