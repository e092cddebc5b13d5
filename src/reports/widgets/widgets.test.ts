/*
 * Checks the picker's remembered period, colour fading, the counter's easing and the canvas size,
 * each by worked values. Fake timers and session storage are put back after each test.
 */
import { mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import PeriodPicker from './PeriodPicker.vue'
import { withAlpha } from './palette'
import { setupCanvas } from './setupCanvas'
import { useAnimatedCounter } from './useAnimatedCounter'

afterEach(() => {
  vi.useRealTimers()
  sessionStorage.clear()
})

test.each([
  ['90d', [['90d']]],
  ['14d', undefined],
])('the picker takes on a remembered %s only when it is a period', (stored, emitted) => {
  sessionStorage.setItem('analytics.period', stored)
  expect(mount(PeriodPicker).emitted('update:modelValue')).toEqual(emitted)
})

test.each([
  ['#abc', 'rgba(170, 187, 204, 0.5)'],
  [' #EF4444', 'rgba(239, 68, 68, 0.5)'],
  ['rgba(1,2, 3,0.9)', 'rgba(1, 2, 3, 0.5)'],
  ['red', 'red'],
])('%s at half strength is %s', (colour, faded) => {
  expect(withAlpha(colour, 0.5)).toBe(faded)
})

test('a counter eases to its target, and sets out for a new one from where it is', () => {
  vi.useFakeTimers({ toFake: ['performance', 'requestAnimationFrame', 'cancelAnimationFrame'] })
  const counter = useAnimatedCounter()
  counter.set(10)
  // A quarter of 700 ms gives 1 - (1 - 0.251)³ ≈ 0.58, so 10 shows as 6; the second run gives 6 +
  // 100 × 0.58 ≈ 64.
  vi.advanceTimersByTime(176)
  expect(counter.value).toBe(6)
  counter.set(106)
  vi.advanceTimersByTime(176)
  expect(counter.value).toBe(64)
  vi.advanceTimersByTime(530)
  expect(counter.value).toBe(106)
  counter.set(106)
  expect(vi.getTimerCount()).toBe(0)
})

test('a surface has the pixels of the screen', () => {
  const canvas = Object.assign(document.createElement('canvas'), {
    // Without a context `setupCanvas` would return before it sets any size.
    getContext: () => ({ setTransform() {} }),
  })
  // 301 × 1.5 is 451.5, which rounds to 452; the style keeps 301 layout pixels.
  setupCanvas(canvas, 301, 160, 1.5)
  expect([canvas.width, canvas.height, canvas.style.width]).toEqual([452, 240, '301px'])
})
