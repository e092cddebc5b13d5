/** Announces something to the whole application. Listeners hear it before this returns. */
export function emitAppEvent(name: string, detail?: unknown) {
  window.dispatchEvent(new CustomEvent(name, { detail }))
}

/** Listens to an app-wide event; the result stops listening. */
export function onAppEvent(name: string, listener: (detail: unknown) => void): () => void {
  const handle = (event: Event) => listener(event instanceof CustomEvent ? event.detail : undefined)
  window.addEventListener(name, handle)
  return () => window.removeEventListener(name, handle)
}
