/*
 * Checks that an onset row reads the clock when its button is pressed.
 */
import { expect, it, vi } from 'vitest'
import { appears, holdClock, press } from '@/shell/testing'
import { openForm, openStep, refer, startDesk } from '../testing'

it('"Today" is the day on which it is pressed, not that on which the form was opened', async () => {
  startDesk()
  holdClock(new Date(2026, 2, 10, 23, 50).getTime())
  await refer({ quick_symptoms_json: JSON.stringify(['cough']) })
  await openForm()
  await openStep(2)
  await appears('Cough — onset date')
  // Midnight passes between opening and pressing. A date fixed at opening would give 2026-03-10
  // (months count from 0, so 2 is March).
  vi.setSystemTime(new Date(2026, 2, 11, 0, 20))
  await press('−1 day', 'Today', 'Other date')
  const field = document.querySelector('input[aria-label="Cough — onset date (optional)"]')
  expect(field).toHaveProperty('value', '2026-03-11')
})
