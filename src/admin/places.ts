import { row, texts } from '@/records/rowReader'
import { isFlagSet } from '@/records/values'
import type { PoeBundle } from '@/reference/poeBundle'

/** The home country, as the bundle in use and the server name it. */
export const bundleCountryName = (bundle: PoeBundle) => bundle.metadata.countries?.[0] ?? ''

export function poesOfCountry(bundle: PoeBundle, country = bundleCountryName(bundle)) {
  return bundle.poes.filter(row => row?.country === country)
}

const readPointOfEntry = row({
  ...texts('id', 'poe_name', 'poe_code', 'poe_type', 'transport_mode', 'border_country'),
  ...texts('province', 'admin_level_1', 'admin_level_1_type', 'district', 'district_raw'),
  ...texts('regional_cluster_or_rpheoc', 'critical_details'),
  ...texts('source_province_group', 'source_url', 'source_origin'),
  is_major_entry: isFlagSet,
  is_recommended_osbp: isFlagSet,
  is_national_level: isFlagSet,
})

export type PointOfEntry = ReturnType<typeof readPointOfEntry>

/** As `poesOfCountry`, with an empty text for whatever the server left out of a row. */
export function pointsOfEntry(bundle: PoeBundle, country?: string) {
  return poesOfCountry(bundle, country).map(readPointOfEntry)
}
