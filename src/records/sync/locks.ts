import { STORES, type StoreName } from '../database/stores'
import { engineState } from './engineState'
import type { PushOutcome } from './syncFields'

export type Lock = 'p1' | 'p2'

export function lockName(clientUuid: string, lock: Lock) {
  return `${clientUuid}:${lock}`
}

/** A case has two locks, so that the flush can open it and then send it whole. */
export function lockNamesFor(store: StoreName, clientUuid: string): string[] {
  const locks: Lock[] = store === STORES.SECONDARY_SCREENINGS ? ['p1', 'p2'] : ['p1']
  return locks.map(lock => lockName(clientUuid, lock))
}

/** The pushes that hold one of these locks. */
export function pushesHolding(names: string[]): Promise<PushOutcome>[] {
  return names.flatMap(name => engineState.inFlightPushes.get(name) ?? [])
}

export function isSending(store: StoreName, clientUuid: string) {
  return pushesHolding(lockNamesFor(store, clientUuid)).length > 0
}

/**
 * Starts a push and holds the locks until it ends. Call it right after testing the locks, without
 * waiting in between.
 */
export async function pushUnderLocks(
  names: string[],
  push: () => Promise<PushOutcome>,
): Promise<PushOutcome> {
  const { inFlightPushes } = engineState
  const pending = push()
  for (const name of names) inFlightPushes.set(name, pending)
  try {
    return await pending
  } finally {
    for (const name of names) {
      if (inFlightPushes.get(name) === pending) inFlightPushes.delete(name)
    }
  }
}
