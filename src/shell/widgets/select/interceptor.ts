/*
 * Capture-phase listeners on the given root work out for each event whether its target lies in a
 * single-choice select that the sheet can replace. If so, they open the sheet and cancel the
 * event's default action. Mouse, tap and key presses on native selects share one path, while
 * clicks on kit selects take their own. A touch is remembered from start to end so that a scroll
 * opens nothing, and one abort signal removes the listeners.
 */
import { kitOptions, openSheetForKitSelect } from './kitSelect'
import { openSheetForNativeSelect } from './nativeSelect'
import { isSelectSheetOpen } from './selectSheet'

/** @english */
const SELECT_OPEN_KEYS = ['Enter', ' ', 'ArrowDown', 'ArrowUp', 'F4']
/** A touch that moves further is a scroll. */
const TAP_SLOP_PX = 10

function keepsNativePicker(select: Element) {
  return select.closest('[data-native-select]') || select.classList.contains('goog-te-combo')
}

function closest<Name extends keyof HTMLElementTagNameMap>(event: Event, name: Name) {
  return event.target instanceof Element ? event.target.closest(name) : null
}

function nativeSelectOf(event: Event) {
  const select = closest(event, 'select')
  // A touch reaches it in a locked form, too.
  if (!select || select.matches(':disabled') || select.multiple || select.size > 1) return null
  return select.options.length && !keepsNativePicker(select) ? select : null
}

function kitSelectOf(event: Event) {
  const select = closest(event, 'ion-select')
  if (!select || select.disabled || select.multiple) return null
  return kitOptions(select).length && !keepsNativePicker(select) ? select : null
}

function warn(error: unknown) {
  console.warn('[select-sheet] left to the native picker:', error)
}

/**
 * Catches every gesture and key that would open the platform's picker of a single-choice select and
 * opens the searchable sheet in its place. The result stops that.
 */
export function installSelectInterceptor(root: Document | Element = document): () => void {
  const installed = new AbortController()
  let touched: { select: HTMLSelectElement; x: number; y: number } | null = null

  function listen<Name extends keyof DocumentEventMap>(
    name: Name,
    handle: (event: DocumentEventMap[Name]) => void,
  ) {
    // A handler that throws gets no further than its failing step, so an error before
    // `preventDefault` leaves the event to the browser.
    function guarded(event: Event) {
      try {
        handle(event as DocumentEventMap[Name])
      } catch (error) {
        warn(error)
      }
    }
    const { signal } = installed
    // Browsers may treat touch listeners on the document as passive, and `preventDefault` would
    // then do nothing.
    root.addEventListener(name, guarded, { capture: true, passive: false, signal })
  }

  /** One press arrives as several events; the first opens the sheet, the others are kept still. */
  function openNative(event: Event, select: HTMLSelectElement | null) {
    if (!select) return
    // The sheet's state turns open within this very call, so the next event of the same press
    // already finds it open.
    if (!isSelectSheetOpen()) openSheetForNativeSelect(select).catch(warn)
    event.preventDefault()
  }

  listen('mousedown', event => {
    if (event.button === 0) openNative(event, nativeSelectOf(event))
  })

  listen('touchstart', event => {
    const select = nativeSelectOf(event)
    const [touch] = event.touches
    // A second finger makes this false and so forgets the first touch: a pinch opens nothing.
    const single = select && touch && event.touches.length === 1
    touched = single ? { select, x: touch.clientX, y: touch.clientY } : null
  })

  listen('touchend', event => {
    const start = touched
    const [touch] = event.changedTouches
    touched = null
    if (!start || !touch || nativeSelectOf(event) !== start.select) return
    // The larger of the two distances counts: 6 px across and 9 px down give 9, still a tap, while
    // 11 px either way is a scroll.
    const moved = Math.max(Math.abs(touch.clientX - start.x), Math.abs(touch.clientY - start.y))
    if (moved <= TAP_SLOP_PX) openNative(event, start.select)
  })

  listen('click', event => {
    const kitSelect = kitSelectOf(event)
    if (!kitSelect) return openNative(event, nativeSelectOf(event))
    if (!isSelectSheetOpen()) openSheetForKitSelect(kitSelect).catch(warn)
    event.preventDefault()
    event.stopImmediatePropagation()
  })

  listen('keydown', event => {
    if (!SELECT_OPEN_KEYS.includes(event.key) || event.ctrlKey || event.metaKey) return
    openNative(event, nativeSelectOf(event))
  })

  return () => installed.abort()
}
