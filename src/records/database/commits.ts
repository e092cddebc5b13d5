import type { StoreName } from './stores'

/** The keys that one transaction has put or deleted, by store. */
export type Written = Map<StoreName, Set<IDBValidKey>>

interface Journal {
  commits: number
  /** For each key, the commit that wrote it last. */
  lastWrites: Map<IDBValidKey, number>
}

const journals = new Map<StoreName, Journal>()

function note(written: Written) {
  for (const [store, keys] of written) {
    const journal = journals.get(store) ?? { commits: 0, lastWrites: new Map() }
    journals.set(store, journal)
    journal.commits += 1
    for (const key of keys) journal.lastWrites.set(key, journal.commits)
  }
}

const otherTabs = globalThis.window?.BroadcastChannel && new BroadcastChannel('poe-db-commits')
otherTabs?.addEventListener('message', ({ data }) => note(data))

export function noteCommit(written: Written) {
  if (written.size === 0) return
  note(written)
  otherTabs?.postMessage(written)
}

/** How many transactions, of any tab, have written to the store since this page was loaded. */
export function commitsTo(store: StoreName): number {
  return journals.get(store)?.commits ?? 0
}

/** The keys that have been put or deleted since `commitsTo` gave this number. */
export function keysWrittenSince(store: StoreName, commits: number): IDBValidKey[] {
  const lastWrites = [...(journals.get(store)?.lastWrites ?? [])]
  return lastWrites.filter(([, commit]) => commit > commits).map(([key]) => key)
}
