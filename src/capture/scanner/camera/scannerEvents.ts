/*
 * Keeps a set of handlers per event name and calls them in the order they were added; a handler
 * added twice runs once.
 */
import type { DocScannerEvents, Listenable } from '../scannerTypes'

type EventName = keyof DocScannerEvents
type Handlers = { [Name in EventName]?: Set<(event: DocScannerEvents[Name]) => void> }

export type Emit = <Name extends EventName>(name: Name, event: DocScannerEvents[Name]) => void

export function createScannerEvents(): Listenable<DocScannerEvents> & { emit: Emit } {
  const handlers: Handlers = {}
  return {
    async addListener(name, handler) {
      const named: Set<typeof handler> = handlers[name] ?? new Set()
      Object.assign(handlers, { [name]: named.add(handler) })
      return { remove: async () => void named.delete(handler) }
    },
    emit(name, event) {
      // Looping over a copy lets a handler add or remove handlers without changing who gets this
      // event.
      for (const handler of [...(handlers[name] ?? [])]) handler(event)
    },
  }
}
