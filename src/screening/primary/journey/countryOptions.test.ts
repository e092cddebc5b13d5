// @vitest-environment node
import { beforeEach, expect, test, vi } from 'vitest'
import { initCountries } from '@/reference/countries'
import { flagEmoji } from '@/reference/flagEmoji'
import {
  type CountryOption,
  countryChips,
  countryName,
  countryOptions,
  searchCountries,
} from './countryOptions'

let countries: CountryOption[]
beforeEach(() => {
  vi.useFakeTimers()
  initCountries()
  countries = countryOptions(globalThis.COUNTRIES)
})

test('the choices come from the list or from what it wraps, each country once', () => {
  // Only the first row survives: 'FR' repeats its code, 'DE' has no name, 'DEU' yields no
  // two-letter code and null is no record.
  const rows = [
    { code2: 'fr', name: 'France' },
    { code2: 'FR', name: 'Again' },
    { code2: 'DE', name: '' },
    { code2: 'DEU', name: 'Germany' },
    null,
  ]
  const france = [{ code: 'FR', name: 'France' }]
  expect(countryOptions(rows)).toEqual(france)
  expect(countryOptions([rows])).toEqual(france)
  expect([undefined, [], 'x'].map(countryOptions)).toEqual([[], [], []])
  expect(countries.length).toBeGreaterThan(200)
})

test('a country goes by its short name, else by that of the list', () => {
  // 'gb' is put in upper case before the lookup, a short name wins over the one in the list, and
  // 'ZZ', found in neither, comes back as its own code.
  const names = ['UNKNOWN', 'gb', 'FR', 'ZZ'].map(code => countryName(code, countries))
  expect(names).toEqual(['Not known', 'UK', 'France', 'ZZ'])
  expect(countryChips(['cd', 'CD', 'COD', 'fr'], countries)).toEqual([
    { code: 'CD', name: 'DR Congo', flag: '🇨🇩' },
    { code: 'FR', name: 'France', flag: '🇫🇷' },
  ])
  expect(flagEmoji('FRA')).toBe('')
})

test('a search finds the country meant before those that only sound like it', () => {
  const find = (query: string, ...rest: [exclude?: string[], max?: number]) =>
    searchCountries(countries, query, ...rest).map(({ code }) => code)
  // 'UK' equals the short name of GB, which ranks 0; UA has only a name that begins with it and
  // ranks 1.
  expect(find(' UK ').slice(0, 2)).toEqual(['GB', 'UA'])
  expect(find('ke')[0]).toBe('KE')
  expect(find('ke', ['ke'])).not.toContain('KE')
  // Eight is the default limit, applied after sorting, so the best matches are the ones kept.
  expect(find('land')).toHaveLength(8)
  expect(find('land', [], 3)).toHaveLength(3)
  expect(find(' ')).toEqual([])
  // Names and query go through the same normalization, so accents and case do not matter.
  // 'ethiopia' is found through the english field alone.
  const inFrench = [{ code: 'ET', name: 'Éthiopie', english: 'Ethiopia' }]
  for (const name of ['ethiopie', 'Éth', 'ethiopia']) {
    expect(searchCountries(inFrench, name)).toHaveLength(1)
  }
  expect(searchCountries(countries, 'france')).toEqual([{ code: 'FR', name: 'France', flag: '🇫🇷' }])
})
