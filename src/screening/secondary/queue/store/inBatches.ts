import type { StoreName } from '@/records/database/stores'
import { type Transaction, transact } from '@/records/database/transact'

/** A page of the server. */
const BATCH_SIZE = 200

/**
 * Does `work` for one item after the other, many to a transaction, and gives the results of each
 * commit. When a transaction fails, its items are tried singly, so that each fails alone.
 */
export async function* inBatches<Stores extends StoreName, Item, Result>(
  stores: readonly Stores[],
  items: readonly Item[],
  work: (tx: Transaction<Stores>, item: Item) => Promise<Result>,
  onFailure: (error: unknown, item: Item) => void,
): AsyncGenerator<Result[]> {
  const commit = (batch: readonly Item[]) =>
    transact(stores, async tx => {
      const results: Result[] = []
      for (const item of batch) results.push(await work(tx, item))
      return results
    })

  async function singly(batch: readonly Item[]) {
    const results: Result[] = []
    for (const item of batch) {
      try {
        results.push(...(await commit([item])))
      } catch (error) {
        onFailure(error, item)
      }
    }
    return results
  }

  for (let start = 0; start < items.length; start += BATCH_SIZE) {
    const batch = items.slice(start, start + BATCH_SIZE)
    yield await commit(batch).catch(() => singly(batch))
  }
}
