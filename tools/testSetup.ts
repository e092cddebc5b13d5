import 'fake-indexeddb/auto'

// jsdom draws nothing and has no media queries: none ever holds.
if (typeof window !== 'undefined') {
  // A test is the only tab, also when it loads the modules anew.
  Reflect.deleteProperty(window, 'BroadcastChannel')
  window.matchMedia ??= media =>
    Object.assign(new EventTarget(), {
      media,
      matches: false,
      onchange: null,
      addListener() {},
      removeListener() {},
    })
}
