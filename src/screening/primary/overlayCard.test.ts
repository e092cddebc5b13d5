/*
 * Checks when the card over the capture screen goes: after its time, at an event on the document,
 * or not by itself when it carries actions. Each test gets a new state and the `show` that works
 * on it, and fake timers let the time pass without waiting.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { type CaptureOverlayCard, type CaptureState, createCaptureState } from './captureState'
import { OVERLAY_ID, OVERLAY_MS, overlayOperations } from './overlayCard'

const CARD: CaptureOverlayCard = { kind: 'cleared', title: 'Saved', rows: [], foot: '' }
const ACTION = { label: 'Next traveller', testid: 'next', run: () => {} }

let state: CaptureState
let show: (card: CaptureOverlayCard) => void

beforeEach(() => {
  vi.useFakeTimers()
  state = createCaptureState()
  // The operations set up listeners on the document, which end with this scope. Left running, they
  // would hear the events of the next test.
  const scope = effectScope()
  scope.run(() => (show = overlayOperations(state).showOverlay))
  return () => {
    scope.stop()
    vi.useRealTimers()
  }
})

it('closes by itself unless it offers something to do', () => {
  show(CARD)
  vi.advanceTimersByTime(OVERLAY_MS - 1)
  expect(state.overlay).toEqual(CARD)
  vi.advanceTimersByTime(1)
  expect(state.overlay).toBe(null)

  show({ ...CARD, actions: [ACTION] })
  vi.advanceTimersByTime(60_000)
  document.dispatchEvent(new Event('keydown'))
  expect(state.overlay).not.toBe(null)
})

it.each(['keydown', 'pointerdown', 'visibilitychange'])('closes at once at a %s', event => {
  show(CARD)
  document.dispatchEvent(new Event(event))
  expect(state.overlay).toBe(null)
})

it('keeps the press that closes it from the control beneath', () => {
  document.body.innerHTML = `<div id="${OVERLAY_ID}"></div><button></button>`
  const pressed = vi.fn()
  const control = document.querySelector('button')
  control?.addEventListener('click', pressed)
  show(CARD)
  const press = new Event('pointerdown', { bubbles: true })
  document.getElementById(OVERLAY_ID)?.dispatchEvent(press)
  // This click follows the press and is dropped. That uses up the drop, so the second click gets
  // through.
  control?.click()
  expect(pressed).not.toHaveBeenCalled()
  control?.click()
  expect(pressed).toHaveBeenCalledOnce()
})
