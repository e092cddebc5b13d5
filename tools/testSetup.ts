import 'fake-indexeddb/auto'

// jsdom draws nothing and has no media queries: none ever holds.
if (typeof window !== 'undefined') {
  window.matchMedia ??= media =>
    Object.assign(new EventTarget(), {
      media,
      matches: false,
      onchange: null,
      addListener() {},
      removeListener() {},
    })
}
