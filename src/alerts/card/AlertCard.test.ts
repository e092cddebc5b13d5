/*
 * Mounts the alert card and checks what a user gets from it: an age that keeps up with the clock,
 * texts for sparse and full alerts, the tone of a temperature, and the events that a tap or a
 * swipe gives. Each case mounts its own card, and the hooks below undo the mounts, fake timers and
 * time zone after it.
 */
import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, describe, expect, it, vi } from 'vitest'
import type { ServerAlertRow } from '@/records/kinds/alert'
import { sqlTimestamp } from '@/records/time/timestamps'
import { textOf } from '@/shell/testing'
import AlertCard from './AlertCard.vue'

function show(alert: ServerAlertRow, swipeAck = false) {
  // A button of the screen's own in the footer, needed to show that a drag begun on it does not
  // count as a swipe.
  const slots = { footer: '<button class="own">Close</button>' }
  return mount(AlertCard, { props: { alert, swipeAck }, slots })
}

enableAutoUnmount(afterEach)
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

describe('the alert card', () => {
  it('keeps its age right, also after the clock has stood still', async () => {
    vi.stubEnv('TZ', 'Africa/Lusaka')
    // Five hours ahead of real time, so a card that went by a time read earlier would show a wrong
    // age. The whole second keeps the age exact.
    vi.useFakeTimers({ now: Math.ceil(Date.now() / 1000) * 1000 + 5 * 3_600_000 })
    const created_at = sqlTimestamp(Date.now() - 30 * 60_000)
    const [first, second] = [show({}), show({ created_at, risk_level: 'CRITICAL', status: 'OPEN' })]
    // An alert of 30 minutes has 23 hours and 30 minutes left out of 24.
    expect(textOf(second.element)).toMatch('Acknowledge within 23 hours 30m')
    // The first card goes while the second stays: its leaving must not stop the clock for the
    // other.
    first.unmount()
    await vi.advanceTimersByTimeAsync(15 * 60_000)
    // 30 minutes at the start and 15 passed since.
    expect(second.get('.age').text()).toBe('45m')
    second.unmount()
    // With the last card gone no timer may be left running.
    expect(vi.getTimerCount()).toBe(0)
  })

  it.each<[ServerAlertRow, string]>([
    [{ hours_since_creation: 30 }, '30h Health alert'],
    [{ traveler_label: 'Anonymous traveller' }, '— Health alert Identity not recorded'],
    [{ ihr_tier: 'TIER_1' }, 'Must always be reported'],
    [
      { alert_code: 'IDSR_AHF_HIGH', top_disease_name: 'Ebola', top_disease_confidence: 0 },
      'Suspected viral haemorrhagic fever Ebola · 0%',
    ],
    [
      { status: 'CLOSED', closed_at: '2026-03-07 12:00:00', close_category: 'RESOLVED' },
      'Closed 07 Mar · Dealt with',
    ],
  ])('tells %o', (alert, text) => {
    expect(textOf(show(alert).element)).toContain(text)
  })

  // 37.4 and 37.5 lie on either side of a limit. 98.6 °F is 37 °C, so it is normal; read as
  // Celsius it would be marked as danger.
  it.each([
    [37.4, 'C', 'success'],
    [37.5, 'C', 'warning'],
    [38.5, 'C', 'danger'],
    [98.6, 'F', 'success'],
  ] as const)('marks %s°%s as %s', (temperature_value, temperature_unit, tone) => {
    const tag = show({ temperature_value, temperature_unit }).get('.tag.nowrap')
    expect(tag.text()).toBe(`${temperature_value}°${temperature_unit}`)
    expect(tag.attributes('data-tone')).toBe(tone)
  })

  // A swipe counts from 64 pixels. At 63 nothing happens, not even an opening, while a small
  // movement of 12 is still a tap. An acknowledged alert has nothing to swipe for, so the same
  // drag opens it.
  it.each([
    ['OPEN', 'article', 64, 0, ['ack-swipe']],
    ['OPEN', 'article', 63, 0, []],
    ['OPEN', 'article', 12, 30, ['open']],
    ['OPEN', '.own', 90, 0, []],
    ['ACKNOWLEDGED', 'article', 90, 0, ['open']],
  ] as const)(
    '%s, dragged on %s by %i and %i, gives %j',
    (status, where, clientX, clientY, events) => {
      const card = show({ status }, true)
      const { element } = card.get(where)
      // Begins at 0 and 0, the default of the event, so the coordinates below are also the
      // distances dragged.
      element.dispatchEvent(new MouseEvent('pointerdown', { bubbles: true }))
      // A browser sends a click after the release too; a swipe must not open the card through it.
      for (const type of ['pointermove', 'pointerup', 'click']) {
        element.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, clientY }))
      }
      // Tells which events came, not how often or in what order.
      expect(['open', 'ack-swipe'].filter(event => card.emitted(event))).toEqual(events)
    },
  )
})
