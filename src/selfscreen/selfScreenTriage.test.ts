// @vitest-environment node
import { expect, test } from 'vitest'
import { selfScreenTriageInput, triageSelfScreen } from './selfScreenTriage'

// The limit itself counts as fever: 38 refers, even as text, and 37.9 does not. In the unreadable
// row, 'yes' is not true, a bare 39 is no temperature record and 'x' counts as 0, so nothing
// speaks for a referral.
test.each([
  ['feels unwell', { feels_unwell: true }, 0, true],
  ['declared a symptom', { symptom_count: '1' }, 0, true],
  ['shows a symptom', {}, 1, true],
  ['has 38 °C', { temperature: { celsius: '38' } }, 0, true],
  ['has 37.9 °C', { temperature: { celsius: 37.9 } }, 0, false],
  ['told nothing that can be read', { feels_unwell: 'yes', temperature: 39 }, 'x', false],
  ['sent nothing', null, 0, false],
])('a traveller who %s', (_, data, observed, symptomatic) => {
  expect(triageSelfScreen(selfScreenTriageInput(data, observed))).toEqual({
    symptomatic,
    next_action: symptomatic ? 'REFER' : 'CLEARED',
    follow_up: false,
  })
})

test('a flagged traveller is followed up unless referred', () => {
  const flagged = selfScreenTriageInput({ is_flagged: true })
  expect(triageSelfScreen(flagged).follow_up).toBe(true)
  // Feeling unwell makes the flagged traveller symptomatic, and a referral takes the place of the
  // follow-up.
  expect(triageSelfScreen({ ...flagged, feels_unwell: true }).follow_up).toBe(false)
})
