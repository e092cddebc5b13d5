/** Usual misspellings of the domains that most travellers write from. @english */
const MISSPELT_DOMAINS = {
  'gmail.com':
    'gmial.com gamil.com gmai.com gmil.com gmaill.com gnail.com gmail.co gmail.cm gmail.con',
  'yahoo.com': 'yhaoo.com yaho.com yahooo.com yahoo.co yahoo.con',
  'hotmail.com': 'hotmial.com hotmal.com hotmail.co hotmail.con',
  'outlook.com': 'outlok.com outloook.com outlook.con',
  'icloud.com': 'iclod.com icloud.con',
}

/**
 * Turns the table round, so that the misspelling is the key: 'gmial.com' leads to 'gmail.com'.
 * Misspellings must be in lower case and parted by single spaces, because suggestEmailFix looks up
 * the lowercased domain by exact match.
 */
export const EMAIL_DOMAIN_FIXES: ReadonlyMap<string, string> = new Map(
  Object.entries(MISSPELT_DOMAINS).flatMap(([domain, misspellings]) =>
    misspellings.split(' ').map(misspelt => [misspelt, domain] as const),
  ),
)
