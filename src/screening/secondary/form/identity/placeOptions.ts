/*
 * Prepares the choices for the country and district selects. Countries are split into a pinned
 * group and an alphabetical rest; districts are grouped under their province.
 */
import { buildSettings } from '@/buildSettings'
import { NO_NATIONALITY } from '@/reference/countries'
import type { PoeBundle } from '@/reference/poeBundle'

interface CountryOption {
  code2: string
  name: string
}

/** The searchable select shows it as the heading "All countries". */
const COUNTRY_SEPARATOR_VALUE = '__sep__'
const SEPARATOR: CountryOption = { code2: COUNTRY_SEPARATOR_VALUE, name: '─'.repeat(13) }

/**
 * The order here is the order on screen.
 */
const PINNED_COUNTRY_CODES = [
  buildSettings.tenant,
  ...buildSettings.neighbours,
  NO_NATIONALITY.code2,
]

const collator = new Intl.Collator()

/** The home country and its neighbours first, then all others by name. */
export function orderCountryOptions(list: readonly Partial<CountryOption>[]): CountryOption[] {
  // Rows without a code or a name are dropped, as they could not be picked or read.
  const countries = list.flatMap(({ code2, name }) => (code2 && name ? { code2, name } : []))
  // Going through the codes first gives their order to the rows; a code that the list lacks adds
  // nothing.
  const pinned = PINNED_COUNTRY_CODES.flatMap(code => countries.filter(row => row.code2 === code))
  const rest = countries
    .filter(country => !pinned.includes(country))
    .sort((a, b) => collator.compare(a.name, b.name))
  return pinned.length > 0 ? [...pinned, SEPARATOR, ...rest] : rest
}

export function districtGroups({ administrative_groups }: PoeBundle) {
  return administrative_groups
    .map(({ admin_level_1, country, districts }) => ({
      label: admin_level_1 || country || 'Province',
      districts: [...(districts ?? [])].sort(collator.compare),
    }))
    .filter(({ districts }) => districts.length > 0)
}
