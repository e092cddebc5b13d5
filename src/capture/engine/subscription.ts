import type { ListenerHandle } from '../scanner/scannerTypes'
import { quietly } from './quietly'

/** A plugin's listeners as one: added once however often asked, and removed even while on their way. */
export function subscription() {
  let handles: Promise<(ListenerHandle | null)[]> | null = null
  return {
    async open(listen: () => Promise<ListenerHandle>[]) {
      handles ??= Promise.all(listen().map(quietly))
      await handles
    },
    async close() {
      const closing = handles
      handles = null
      const added = (await closing) ?? []
      await Promise.all(added.map(handle => handle && quietly(handle.remove())))
    },
  }
}
