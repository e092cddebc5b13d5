import { tenantCountryCode } from '@/records/countryRules'
import { flagEmoji } from '@/reference/flagEmoji'
import type { PoeBundle } from '@/reference/poeBundle'

/** As the bundle and the server name it. @english */
export const HOME_COUNTRY = 'Kavelia'

export const homeFlag = () => flagEmoji(tenantCountryCode())

export const bundleCountryName = (bundle: PoeBundle) => bundle.metadata.countries?.[0] ?? ''

export function poesOfCountry(bundle: PoeBundle, country = bundleCountryName(bundle)) {
  return bundle.poes.filter(row => row?.country === country)
}
