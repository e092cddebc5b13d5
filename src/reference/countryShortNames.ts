/** What officers call a country where the list's own name is long; searched beside it. */
export const COUNTRY_SHORT_NAMES: ReadonlyMap<string, string> = new Map([
  ['CD', 'DR Congo'],
  ['TZ', 'Tanzania'],
  ['QY', 'Pemvaro'],
  ['ZW', 'Zimbabwe'],
  ['MZ', 'Mozambique'],
  ['BW', 'Botswana'],
  ['NA', 'Namibia'],
  ['AO', 'Angola'],
  ['QW', 'Brennia'],
  ['KE', 'Kenya'],
  ['ZA', 'South Africa'],
  ['QV', 'Kavelia'],
  ['CG', 'Congo'],
  ['GB', 'UK'],
  ['US', 'USA'],
  ['AE', 'UAE'],
])
