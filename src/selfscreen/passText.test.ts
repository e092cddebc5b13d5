/*
 * Pins down how the text of a pass is read, from a scan, from typing and from an address. One
 * reference and one code of full length serve as the model, and the cases bend them one at a time.
 */
import { expect, test } from 'vitest'
import {
  checkManualEntry,
  extractPassToken,
  passFromQuery,
  recaseManualInput,
  selfScreenLink,
} from './passText'

const REF = 'QV7K3QF2AH9DXY'
const CODE = '0123456789abcdef01234567'
const TOKEN = `${REF}.${CODE}`

// A link of the form's own path hands over whatever follows it, even "anything". Elsewhere the
// code needs 16 hexadecimal digits or more, so one of 15 gives null.
test.each([
  [` ${TOKEN} `, TOKEN],
  ['abc.0123456789ABCDEF', 'abc.0123456789ABCDEF'],
  [`https://health.example/self-screen/pass/${TOKEN}?lang=fr`, TOKEN],
  ['x/self-screen/verify/anything#top', 'anything'],
  [`https://short.example/p/${TOKEN}/`, TOKEN],
  [`${REF}.0123456789abcde`, null],
  ['https://health.example/self-screen/verify/', null],
  [undefined, null],
])('the token in %s', (text, token) => {
  expect(extractPassToken(text)).toBe(token)
})

// Spaces, dashes and the zero-width space are stripped before the length is checked. The zero in
// the third reference brings only a warning, because a code of the right form stands beside it.
test.each([
  ['qv 7k3q-f2ah\u200b\u20139dxy', { token: REF, warn: '' }],
  [`qv7k3qf2ah9dxy . ${CODE.toUpperCase()}`, { token: TOKEN, ref: REF }],
  [`QV7K3QF2AH9DX0.${CODE}`, { warn: expect.stringContaining('never print zero (0)') }],
  [`https://health.example/self-screen/verify/${TOKEN}`, { token: TOKEN, ref: REF }],
])('typing %s is accepted', (typed, check) => {
  expect(checkManualEntry(typed)).toMatchObject({ ok: true, ...check })
})

// Without a code a wrong symbol is named, and with one the message is general. The last case fails
// because "O" becomes "o", which is no hexadecimal digit.
test.each([
  ['  ', /^$/],
  ['https://health.example/', /not a pass link/],
  ['QV7K3QF2AH9DX', /has 13 characters/],
  ['abc.0123456789abcdef', /has 3 characters/],
  ['7V7K3QF2AH9DXY', /starts with two letters/],
  ['QV7K3QF2AH9D#Y', /digits, not "#"/],
  ['QV7K3QF2AH9DXl', /never print L /],
  [`QV7K3QF2AH9D#Y.${CODE}`, /letters and digits\.$/],
  [`${REF}.abc`, /Code has 3 characters/],
  [`${REF}.${CODE.replace('0', 'O')}`, /check O vs 0/],
])('typing %s is refused', (typed, msg) => {
  expect(checkManualEntry(typed)).toEqual({ ok: false, msg: expect.stringMatching(msg) })
})

// The last dot parts reference from code, so "q.v7" is all reference.
test('what is typed takes the case of the print, but for a link', () => {
  const typed = ['qv 7k', 'q.v7.AB c', 'a/B c']
  expect(typed.map(recaseManualInput)).toEqual(['QV7K', 'Q.V7.abc', 'a/B c'])
})

// A reference that does not normalise still passes with 4 to 64 word characters or hyphens:
// "old_ref" does, "abc" is too short and "ab.cd" has a dot.
test.each([
  [{ token: TOKEN, ref: 'other' }, TOKEN],
  [{ token: 'none', ref: 'qv7k3q-f2ah9dxy' }, REF],
  [{ ref: 'old_ref' }, 'old_ref'],
  [{ ref: 'abc' }, ''],
  [{ ref: 'ab.cd', token: [TOKEN] }, ''],
])('the query %j hands over "%s"', (query, pass) => {
  expect(passFromQuery(query)).toBe(pass)
})

test('the link to the form lies beside the server, and names the post', () => {
  const form = 'https://health.example/self-screen'
  expect(selfScreenLink('https://health.example/api//', 'A&B')).toBe(`${form}?poe=A%26B`)
  expect(selfScreenLink('https://health.example', ' ')).toBe(form)
})
