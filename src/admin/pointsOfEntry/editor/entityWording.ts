/*
 * Supplies the wording of the editor for each kind of place: labels and success messages in the
 * user's language, example names and derived fields in English.
 */
import { t } from '@/shell/language/translate'
import type { GeoEntityKind } from './entityForm'

/**
 * Kept in English and translated at each call, so the text follows the language in force at that
 * moment. A new kind needs an entry here before either function can serve it.
 */
const KIND_WORDS = {
  poe: { label: 'POE', added: 'Added POE.' },
  province: { label: 'Region / PHEOC', added: 'Added Region / PHEOC.' },
  district: { label: 'District', added: 'Added District.' },
  hospital: { label: 'Hospital', added: 'Added Hospital.' },
}

export const entityLabel = (kind: GeoEntityKind) => t(KIND_WORDS[kind].label)
export const addedText = (kind: GeoEntityKind) => t(KIND_WORDS[kind].added)

/** Places of the home country. @english */
export const EXAMPLE_NAMES = {
  poe: 'Northgate Land Post',
  province: 'National PHEOC',
  district: 'Northgate District',
  hospital: 'Northgate General Hospital',
}

/** What the server fills in by itself, under its own names. @english */
export const DERIVED_FIELDS = {
  poe: 'country · province · admin_level_1 · admin_level_1_type · district · district_raw · regional_cluster_or_rpheoc · source_province_group · transport_mode · source_origin · id (external)',
  province: 'country_code · code (slug) · display_order',
  district: 'country_code · code (slug) · name_raw (District suffix stripped) · display_order',
  hospital: '',
}
