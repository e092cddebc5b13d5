/*
 * Feeds refusal texts to explainServerRefusal and checks which explanation comes back. The texts
 * carry codes, HTTP statuses and odd spacing on purpose, because these are stripped before the
 * wording is matched.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { setLang, t } from './language/translate'
import { explainServerRefusal } from './refusals'

const TRY_AGAIN = 'Try again. If it comes back, tell your supervisor.'

// "telescope" contains "scope", and that is enough for the first explanation. A string in the
// second column needs only to occur in the result, while the patterns also fix where it starts.
test.each([
  ['POE_SCOPE_DENIED: Access denied for this POE', /^This record belongs to a different point/],
  ['Seen through a telescope', /^This record belongs to a different point/],
  ['HTTP 401 (Unauthorized)', 'The server did not recognise this sign-in.'],
  ['(http 409): Case already closed', /holds a different version/],
  [
    'VALIDATION_FAILED:  The temperature\nfield is required.',
    'The server found something missing or wrong in this record: The temperature field is required.',
  ],
  ['HTTP 500: Out of order', 'The server did not accept this record: Out of order.'],
  [null, 'The server did not accept this record.'],
])('the refusal %j is explained', (refusal, what) => {
  expect(explainServerRefusal(refusal).what).toMatch(what)
})

test('each explanation says what to do', () => {
  expect(explainServerRefusal('').todo).toBe(TRY_AGAIN)
  expect(explainServerRefusal('session expired').todo).toMatch(/^Sign out, sign in again/)
})

test('what the phone wrote about a second filing is translated, and a server’s words are not', async () => {
  // The language outlives a test, so it is set back even when an expectation fails.
  onTestFinished(() => setLang('en'))
  setLang('fr')
  // The French texts are not there at once; without this wait the sentence could still come out in
  // English.
  await vi.waitFor(() => expect(t('Yes')).toBe('Oui'))
  const shown = (refusal: string) => explainServerRefusal(refusal).what
  expect(
    shown(
      'Another officer filed this case first (RELEASED, LOW risk). Your filing is kept on this phone only.',
    ),
  ).toMatch(
    /: Un autre agent a enregistré ce cas avant vous \(RELEASED, LOW risk\)\. Votre décision reste sur ce téléphone seulement\.$/,
  )
  expect(shown('Out of order')).toMatch(/: Out of order\.$/)
})
