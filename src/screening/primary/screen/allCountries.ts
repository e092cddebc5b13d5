import { computed } from 'vue'
import { currentLang, tKnown } from '@/shell/language/translate'
import { type CountryOption, countryName, countryOptions } from '../journey/countryOptions'

const collator = new Intl.Collator()

const options = computed((): CountryOption[] => {
  const countries = countryOptions(globalThis.COUNTRIES)
  if (currentLang.value === 'en') return countries
  return countries
    .map(({ code, name }) => ({
      code,
      name: tKnown(countryName(code, countries)),
      english: name,
    }))
    .sort((a, b) => collator.compare(a.name, b.name))
})

/** The whole country list to choose from, in the display language. */
export const allCountries = () => options.value

/** What a country is called in the display language. */
export const countryText = (code: unknown) => tKnown(countryName(code, allCountries()))
