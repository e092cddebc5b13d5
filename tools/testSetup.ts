import 'fake-indexeddb/auto'
import { afterAll, vi } from 'vitest'

// The application outlives its last test, and would log or load a module while the file ends.
const timers = new Set<ReturnType<typeof setTimeout>>()
function noteTimers<Start extends typeof setTimeout | typeof setInterval>(start: Start): Start {
  return new Proxy(start, {
    apply(_, self, details) {
      const timer = Reflect.apply(start, self, details)
      timers.add(timer)
      return timer
    },
  })
}
globalThis.setTimeout = noteTimers(setTimeout)
globalThis.setInterval = noteTimers(setInterval)
afterAll(() => {
  timers.forEach(clearTimeout)
  for (const level of ['debug', 'log', 'info', 'warn', 'error'] as const) console[level] = () => {}
})

// On a busy machine what a test waits for may take longer than the second that it would get.
const { waitFor } = vi
vi.waitFor = (check, options = 15_000) => waitFor(check, options)

// jsdom draws nothing and has no media queries: none ever holds.
if (typeof window !== 'undefined') {
  // A test is the only tab, also when it loads the modules anew.
  Reflect.deleteProperty(window, 'BroadcastChannel')
  // jsdom cannot load a page anew. Its own objects lie behind a symbol of those that scripts see.
  for (const inner of Object.getOwnPropertySymbols(location)) {
    Reflect.get(location, inner).reload = () => {}
  }
  window.matchMedia ??= media =>
    Object.assign(new EventTarget(), {
      media,
      matches: false,
      onchange: null,
      addListener() {},
      removeListener() {},
    })
}
