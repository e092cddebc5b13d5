// @vitest-environment node
import { expect, test } from 'vitest'
import {
  emailProblem,
  normalizePhone,
  phoneHint,
  phoneProblem,
  suggestEmailFix,
  tidyEmail,
} from './contact'

/**
 * Passed in explicitly, so that the expected numbers do not depend on the calling code in the
 * build settings.
 */
const HOME = '999'
const AT_HOME = /^Saved as a number in Kavelia\./
const UNKNOWN = /^Begin with \+/

// '0971 234 567' has ten digits with a leading 0, which gives way to +999. '441234567890' fits no
// home pattern, so it keeps its bare digits and gets the hint. '00' leaves nothing after the
// prefix, so not even a + is kept.
test.each([
  ['0971 234 567', `+${HOME}971234567`, AT_HOME],
  ['971234567', `+${HOME}971234567`, AT_HOME],
  [`${HOME}971234567`, `+${HOME}971234567`, AT_HOME],
  [`+${HOME}971234567`, `+${HOME}971234567`, AT_HOME],
  ['00 441 234 567 890', '+441234567890', /^$/],
  ['+44 (1234) 567-890', '+441234567890', /^$/],
  ['+1234567890123456', '+123456789012345', /^$/],
  ['441234567890', '441234567890', UNKNOWN],
  ['00', '', /^$/],
  ['+', '', /^$/],
  [' ', '', /^$/],
])('the phone number "%s" is kept as "%s"', (typed, kept, hint) => {
  expect(normalizePhone(typed, HOME)).toBe(kept)
  expect(phoneHint(typed, HOME)).toMatch(hint)
})

test('a phone number has 7 to 15 digits', () => {
  const refused = ['123456', '1234567890123456', 'none']
  expect(refused.map(phoneProblem)).toEqual(refused.map(() => 'This phone number is too short'))
  expect(['', ' ', '1234567'].map(phoneProblem)).toEqual(['', '', ''])
})

test('an e-mail address is tidied, checked and its misspelt domain put right', () => {
  expect(tidyEmail(' Ann . Doe@Example.ORG ')).toBe('ann.doe@example.org')
  expect(emailProblem('Ann@Example.org')).toBe('')
  expect(emailProblem('ann@example')).toContain('not complete')
  expect(suggestEmailFix('Ann@GMIAL.com')).toBe('ann@gmail.com')
  expect(suggestEmailFix('ann@gmail.com')).toBe('')
  // Here the @ is at index 0, with no name before it. Without an @ the index is -1 and the whole
  // text is looked up as a domain, but the test for at > 0 still refuses it.
  expect(suggestEmailFix('@gmial.com')).toBe('')
  expect(suggestEmailFix('gmial.com')).toBe('')
})
