import { letGo, type RowsByStore } from './heldRows'
import type { StoreName } from './stores'

/** The keys that one transaction has put or deleted, by store. */
type Written = Map<StoreName, IDBValidKey[]>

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
    letGo(store, keys)
  }
}

const otherTabs = globalThis.window?.BroadcastChannel && new BroadcastChannel('poe-db-commits')
otherTabs?.addEventListener('message', ({ data }) => note(data))

/** Other tabs hear only of what is in the store. */
export function noteCommit(rows: RowsByStore, isStored: boolean) {
  if (rows.size === 0) return
  const written: Written = new Map([...rows].map(([store, byKey]) => [store, [...byKey.keys()]]))
  note(written)
  if (isStored) otherTabs?.postMessage(written)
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
