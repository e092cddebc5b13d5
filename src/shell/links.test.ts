// @vitest-environment node
import { expect, test } from 'vitest'
import { dialLink, mailLink } from './links'

test('a number or an address cannot rewrite its link', () => {
  expect(dialLink('+999 (70) 123-4567;ext=*#')).toBe('tel:+999701234567')
  // Both "@" stay, because the address is split there before encoding; "?" and "=" become %3F and
  // %3D.
  expect(mailLink(' a@b.org?bcc=c@d.org')).toBe('mailto:a@b.org%3Fbcc%3Dc@d.org')
  expect(mailLink('a@b.org,c@d.org')).toBe('mailto:a@b.org%2Cc@d.org')
})
