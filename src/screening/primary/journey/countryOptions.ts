export interface CountryOption {
  /** Alpha-2. */
  code: string
  name: string
}

export interface CountryChip extends CountryOption {
  flag: string
}

export declare function flagEmoji(code: unknown): string
export declare function countryOptions(list: unknown): CountryOption[]
export declare function countryName(code: unknown, options?: readonly CountryOption[]): string
export declare function countryChips(
  codes: readonly string[],
  options?: readonly CountryOption[],
): CountryChip[]
export declare function searchCountries(
  options: readonly CountryOption[],
  query: string,
  exclude?: readonly string[],
  max?: number,
): CountryChip[]
