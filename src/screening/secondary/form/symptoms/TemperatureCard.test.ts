/*
 * Checks the colours of the fever and high-fever read-outs for a range of typed temperatures.
 */
import { expect, it } from 'vitest'
import { type } from '@/shell/testing'
import { openForm, openStep, refer, startDesk } from '../testing'

it('shows no fever in green only where the reading is a good one', async () => {
  startDesk()
  await refer()
  await openForm()
  await openStep(2)
  const tones = []
  for (const celsius of ['36.8', '38.2', '39.5', '']) {
    await type('Temperature (°C)', celsius)
    const readOuts = document.querySelectorAll<HTMLElement>('[role=status] > .notice.grow')
    tones.push([...readOuts].map(({ dataset }) => dataset.tone))
  }
  // At 39.5 the fever flag is 0, since only high_fever is set; its read-out must be neutral, not
  // green.
  expect(tones).toEqual([
    ['success', 'success'],
    ['danger', 'success'],
    ['neutral', 'danger'],
    ['neutral', 'neutral'],
  ])
})
