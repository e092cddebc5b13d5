/*
 * Checks how stored codes become the words on the screen, from single labels up to the summary
 * line of a traveller. The cases dwell on input that is missing, misspelt or of the wrong type,
 * which must give a default or nothing and never an error.
 */
import { expect, test } from 'vitest'
import { directionLabel, priorityLabel, priorityTone, sexLabel } from '@/shell/wording'
import { captureQueueLabel, quickSymptomNames, travellerSummaryLine } from './labels'

test('codes are shown in words, and unknown ones as the usual case', () => {
  expect([' entry ', 'NORTH', null].map(directionLabel)).toEqual(['Arriving', '', ''])
  expect(['unknown', 'X'].map(sexLabel)).toEqual(['Not recorded', ''])
  expect(['in_progress', 'LOST'].map(captureQueueLabel)).toEqual(['Being seen', 'Waiting'])
  expect(['critical', undefined].map(priorityLabel)).toEqual(['Critical', 'Routine'])
  expect(['critical', 'HIGH', 'x'].map(priorityTone)).toEqual(['danger', 'warning', 'info'])
})

// Blank entries and the number 7 are dropped, broken JSON gives an empty list, and skin_rash has a
// label of its own instead of the derived "Skin rash".
test.each([
  ['["fever","chills",""," ",7,"joint_pain"]', ['Fever', 'Chills', 'Joint pain']],
  [['skin_rash'], ['Skin / Rash']],
  ['["fever"', []],
  ['', []],
  [5, []],
])('the quick symptoms %o are %o', (stored, names) => {
  expect(quickSymptomNames(stored)).toEqual(names)
})

test('a traveller is summed up in one line, without what is not known', () => {
  // The double nearest to 38.05 lies just below it, so a plain toFixed(1) would give 38.0; the
  // line has to show 38.1.
  const record = { gender: 'MALE', traveler_direction: 'ENTRY', temperature_value: 38.05 } as const
  expect(travellerSummaryLine(record)).toBe('Male · Arriving · 38.1 °C')
  expect(travellerSummaryLine(record, text => text.toUpperCase())).toBe('MALE · ARRIVING · 38.1 °C')
  expect(travellerSummaryLine({ temperature_value: 100.4, temperature_unit: 'F' })).toBe('100.4 °F')
  // A temperature of 0 counts as not measured.
  expect(travellerSummaryLine({ gender: 'FEMALE', temperature_value: 0 })).toBe('Female')
  expect(travellerSummaryLine(null)).toBe('')
})
