/** The screens that an update may interrupt, and that tell about it. */
const OTA_SAFE_ROUTES = ['/home', '/']

const OVERLAYS = ['modal', 'action-sheet', 'alert', 'popover', 'loading', 'picker']
const BLOCKERS = [
  ...OVERLAYS.map(name => `ion-${name}:not(.overlay-hidden)`),
  'ion-menu.show-menu',
  '[aria-modal="true"]',
  // Any element may ask to be left alone this way.
  '[data-ota-hold]',
].join()

let isPrinting = false

export function watchPrinting() {
  window.addEventListener('beforeprint', () => {
    isPrinting = true
  })
  window.addEventListener('afterprint', () => {
    isPrinting = false
  })
}

export function isSafeRoute() {
  const [route] = location.hash.slice(1).split('?')
  return OTA_SAFE_ROUTES.includes(route || '/')
}

/** Whether somebody is in the middle of something that lies over the screen or uses the camera. */
export function isScreenBlocked() {
  try {
    return (
      isPrinting ||
      [...document.querySelectorAll(BLOCKERS)].some(isVisible) ||
      [...document.querySelectorAll('video')].some(showsCamera)
    )
  } catch {
    return true
  }
}

function isVisible(element: Element): boolean {
  for (let part: Element | null = element; part; part = part.parentElement) {
    if (part.hasAttribute('hidden') || getComputedStyle(part).display === 'none') return false
  }
  return true
}

function showsCamera({ srcObject }: HTMLVideoElement) {
  if (!srcObject || !('getVideoTracks' in srcObject)) return false
  return srcObject.getVideoTracks().some(({ readyState }) => readyState === 'live')
}
