/**
 * Announces something to the whole application. Listeners hear it before this returns. False when
 * the event is `cancelable` and a listener has cancelled it.
 */
export function emitAppEvent(name: string, detail?: unknown, { cancelable = false } = {}): boolean {
  return window.dispatchEvent(new CustomEvent(name, { detail, cancelable }))
}

/** Listens to an app-wide event; the result stops listening. */
export function onAppEvent(
  name: string,
  listener: (detail: unknown, event: Event) => void,
): () => void {
  const handle = (event: Event) =>
    listener(event instanceof CustomEvent ? event.detail : undefined, event)
  window.addEventListener(name, handle)
  return () => window.removeEventListener(name, handle)
}
