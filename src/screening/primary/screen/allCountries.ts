import { type CountryOption, countryOptions } from '../journey/countryOptions'

let options: CountryOption[] | undefined

/** The whole country list to choose from; it is the same for as long as the application runs. */
export function allCountries(): CountryOption[] {
  options ??= countryOptions(globalThis.COUNTRIES)
  return options
}
