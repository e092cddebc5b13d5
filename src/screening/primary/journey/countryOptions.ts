import { isRecord } from '@/records/guards'
import { alpha2, upperCode } from '@/records/values'
import { COUNTRY_SHORT_NAMES } from '@/reference/countryShortNames'
import { flagEmoji } from '@/reference/flagEmoji'
import { normalizeSearchText } from '@/shell/widgets/select/options'
import { UNKNOWN_ORIGIN } from './journeyDetails'

export interface CountryOption {
  /** Alpha-2. */
  code: string
  name: string
  /** The English name, where another is shown. */
  english?: string
}

export interface CountryChip extends CountryOption {
  flag: string
}

/** The countries to choose from, out of `COUNTRIES` or of the list that it wraps. */
export function countryOptions(list: unknown): CountryOption[] {
  const outer = Array.isArray(list) ? list : []
  const rows: unknown[] = Array.isArray(outer[0]) ? outer[0] : outer
  const options = new Map<string, CountryOption>()
  for (const row of rows) {
    if (!isRecord(row) || typeof row.name !== 'string' || !row.name) continue
    const code = alpha2(row.code2)
    if (code && !options.has(code)) options.set(code, { code, name: row.name })
  }
  return [...options.values()]
}

export function countryName(value: unknown, options: readonly CountryOption[] = []): string {
  const code = upperCode(value)
  if (code === UNKNOWN_ORIGIN) return 'Not known'
  const option = options.find(listed => listed.code === code)
  return COUNTRY_SHORT_NAMES.get(code) ?? option?.name ?? code
}

/** Each country once, under its short name. */
export function countryChips(
  codes: readonly string[],
  options: readonly CountryOption[] = [],
): CountryChip[] {
  return [...new Set(codes.map(alpha2))]
    .filter(Boolean)
    .map(code => ({ code, name: countryName(code, options), flag: flagEmoji(code) }))
}

const collator = new Intl.Collator()

/** The short name comes first. */
const namesOf = ({ code, name, english }: CountryOption) =>
  [COUNTRY_SHORT_NAMES.get(code), name, english].map(normalizeSearchText)

/** 0 for the country meant, 1 for a name that begins with the query, 2 for one that contains it. */
function searchRank(option: CountryOption, query: string): number | null {
  const names = namesOf(option)
  if (option.code.toLowerCase() === query || names[0] === query) return 0
  if (names.some(text => text.startsWith(query))) return 1
  return names.some(text => text.includes(query)) ? 2 : null
}

export function searchCountries(
  options: readonly CountryOption[],
  text: string,
  exclude: readonly string[] = [],
  max = 8,
): CountryChip[] {
  const query = normalizeSearchText(text)
  if (!query) return []
  const excluded = new Set(exclude.map(upperCode))
  return options
    .filter(({ code }) => !excluded.has(code))
    .flatMap(option => {
      const rank = searchRank(option, query)
      return rank === null ? [] : { option, rank }
    })
    .sort((a, b) => a.rank - b.rank || collator.compare(a.option.name, b.option.name))
    .slice(0, max)
    .map(({ option: { code, name } }) => ({ code, name, flag: flagEmoji(code) }))
}

/** The country that a search text stands for by itself: named in full, or the only one found. */
export function typedCountry(
  options: readonly CountryOption[],
  text: string,
  exclude: readonly string[] = [],
): string {
  const query = normalizeSearchText(text)
  const named = query && options.find(option => namesOf(option).includes(query))
  // Niger, once it is chosen, does not stand for Nigeria.
  if (named) return exclude.map(upperCode).includes(named.code) ? '' : named.code
  const [hit, ...others] = searchCountries(options, text, exclude)
  return hit && others.length === 0 ? hit.code : ''
}
