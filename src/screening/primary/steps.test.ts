// @vitest-environment node
import { expect, test } from 'vitest'
import { firstStepWithGaps, gapsByStep, gapsJustCleared, stepOrder, stepState } from './steps'

/**
 * The label plays no part in the grouping, so it repeats the key.
 */
const gap = (key: string) => ({ key, label: key })

test('who leaves the country skips the contact step', () => {
  // Lower case counts as leaving, and an unset direction keeps the contact step.
  expect(stepOrder('exit')).toEqual(['who', 'journey', 'health'])
  expect(stepOrder(null)).toEqual(['who', 'journey', 'contact', 'health'])
})

test('each step shows what is left to do in it', () => {
  // No step lists guard among its fields, so that gap falls out of the grouping.
  const missing = gapsByStep([gap('origin'), gap('conveyanceId'), gap('temp'), gap('guard')])
  expect(missing.journey).toEqual([gap('origin'), gap('conveyanceId')])

  const show = (tried: boolean) =>
    stepOrder('ENTRY').map(step => stepState(step, { missing, active: 'journey', tried }))
  expect(show(false)).toEqual(['done', 'now', 'done', 'todo'])
  // After a refused save, the open step and the waiting one both turn to miss.
  expect(show(true)).toEqual(['done', 'miss', 'done', 'miss'])

  // The order passed in decides, so health comes before journey.
  expect(firstStepWithGaps(['who', 'health', 'journey'], missing)).toBe('health')
  expect(firstStepWithGaps(['who', 'contact'], missing)).toBe('')
})

test('a step is finished when its own last gap closes', () => {
  const open = { step: 'who', gaps: 2 } as const
  expect(gapsJustCleared(open, { ...open, gaps: 0 })).toBe(true)
  expect(gapsJustCleared(open, { ...open, gaps: 1 })).toBe(false)
  // The count falls from 2 to 0, but only because another step was opened.
  expect(gapsJustCleared(open, { step: 'health', gaps: 0 })).toBe(false)
  expect(gapsJustCleared({ step: null, gaps: 2 }, { step: null, gaps: 0 })).toBe(false)
})
