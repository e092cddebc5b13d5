import { isRecord } from '@/records/guards'
import builtin from './data/pointsOfEntry.json'

/** One airport, land border post or port where travellers are screened. */
export interface PoeRow {
  /** The tenant code, then three letters each for province, district and point, then a sequence. */
  id: string
  country: string
  province: string
  admin_level_1: string
  admin_level_1_type: string
  district: string
  district_raw: string
  poe_name: string
  /** Names the point in user assignments and records. */
  poe_code: string
  /** "land_border", "airport" or "port"; the server may know others. */
  poe_type: string
  /** "land", "air" or "water". */
  transport_mode: string
  border_country: string | null
  is_major_entry: boolean
  is_recommended_osbp: boolean
  is_national_level: boolean
  regional_cluster_or_rpheoc: string
  critical_details: string
  source_province_group: string
  source_url: string
  source_origin: string
  opening_hours: string
  iata: string | null
  icao: string | null
  status: string
  latitude: number | null
  longitude: number | null
}

/** A province, or the national level, with the districts that hold points of entry. */
export interface AdministrativeGroup {
  country: string
  admin_level_1: string
  admin_level_1_type: string
  districts: string[]
}

export interface TravelerNote {
  /** The `poe_name` of the point that the note belongs to. */
  recommended_poe: string
  note: string
}

export interface PoeBundleMetadata {
  dataset_name: string
  schema_version: string
  /** The first is the home country. */
  countries: string[]
  /** Rows in total and by country name. */
  country_entry_counts: Record<string, number>
  primary_filter_fields: string[]
  created_from_user_supplied_text_on?: string
  data_quality_notes?: string[]
}

export interface PoeBundle {
  metadata: PoeBundleMetadata
  traveler_notes: Record<string, TravelerNote>
  administrative_groups: AdministrativeGroup[]
  poes: PoeRow[]
}

/** The copy that ships with the application, in the server's own format. */
export const BUILTIN_POE_BUNDLE: PoeBundle = builtin

/** Tells a bundle by its four members; what stands in the rows is the server's business. */
export function isValidPoeBundle(value: unknown): value is PoeBundle {
  return (
    isRecord(value) &&
    Array.isArray(value.poes) &&
    Array.isArray(value.administrative_groups) &&
    Boolean(value.metadata) &&
    Boolean(value.traveler_notes)
  )
}
