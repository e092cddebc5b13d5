/*
 * Keeps provinces, districts and points of entry as tables in the server's state, and writes them
 * back into the reference bundle. The bundle fills the tables once; later calls leave them alone,
 * so changes to the rows last. Publishing goes the other way and replaces the bundle's groups and
 * posts with what the tables hold. The tables must therefore be filled before anything is
 * published, or the bundle would end up with empty lists. The search for a free code reads the
 * same table of posts and needs it filled as well.
 */
import type { PoeRow } from '@/reference/poeBundle'
import { TENANT } from '../accounts'
import { findById, insertRow, type Row, rowsOf, type ServerState } from '../state'

export interface ProvinceFields {
  name: string
  admin_level_1_type: string
}

export interface DistrictFields {
  name: string
  province_id: number
}

export interface GeoPoeFields {
  /** The `id` of its row in the bundle. */
  external_id: string
  poe_code: string
  poe_name: string
  poe_type: string
  province_id: number
  district_id: number
  border_country: string | null
  payload: { critical_details: string; source_url: string }
  is_major_entry: boolean
  is_recommended_osbp: boolean
  is_national_level: boolean
  is_active: boolean
}

/**
 * One fixed time for all rows taken from the bundle, so that they do not seem to have been entered
 * when the server started.
 */
const FIRST_ENTERED = Date.parse('2026-01-05T06:00:00Z')

/**
 * Only the types that are not reached by land; `bundleRow` takes any other type as "land".
 */
const TRANSPORT_MODES = new Map([
  ['airport', 'air'],
  ['airstrip', 'air'],
  ['port', 'water'],
  ['island_entry', 'water'],
])

/** Fills the tables of provinces, districts and points of entry from the bundle, at their first use. */
export function ensureGeography(state: ServerState) {
  // A single province is enough to count as filled, which keeps a second call from doubling the
  // rows.
  if (rowsOf(state, 'geo_provinces').length) return
  for (const group of state.poeBundle.administrative_groups) {
    const { admin_level_1: name, admin_level_1_type } = group
    const province = insertRow(state, 'geo_provinces', { name, admin_level_1_type }, FIRST_ENTERED)
    for (const name of group.districts) {
      insertRow(state, 'geo_districts', { name, province_id: province.id }, FIRST_ENTERED)
    }
  }
  for (const post of state.poeBundle.poes) {
    // The bundle ties a post to its district by name only, so the names must match exactly. The
    // province is then taken from the district's row.
    const district = rowsOf(state, 'geo_districts').find(({ name }) => name === post.district)
    // Without a district there would be no ids to link to, so such a post gets no row.
    if (!district) continue
    // The bundle's `id` is set apart because the new row has an `id` of its own; it lives on as
    // `external_id`, by which `bundleRow` finds the old entry again.
    const { id, critical_details, source_url, ...copied } = post
    const fields = {
      ...copied,
      external_id: id,
      province_id: district.province_id,
      district_id: district.id,
      payload: { critical_details, source_url },
      is_active: true,
    }
    insertRow(state, 'geo_poes', fields, FIRST_ENTERED)
  }
}

/** A code like "QV-ABC-001" that no point of entry has. */
export function newPoeCode(state: ServerState, name: string) {
  // The padding comes before the cut, so short names still give three letters: "Oz" becomes
  // "OZXXX" and then "OZX". A name without any letters from A to Z gives "XXX".
  const letters = `${name.toUpperCase().replace(/[^A-Z]/g, '')}XXX`.slice(0, 3)
  // Takes the lowest free number, so a gap is filled first. After 999 the number simply grows to
  // four digits.
  for (let number = 1; ; number++) {
    const code = `${TENANT}-${letters}-${String(number).padStart(3, '0')}`
    if (!rowsOf(state, 'geo_poes').some(row => row.poe_code === code)) return code
  }
}

/** Makes the bundle say what the tables say. */
export function publishGeography(state: ServerState) {
  const bundle = state.poeBundle
  const country = bundle.metadata.countries[0] ?? ''
  bundle.administrative_groups = rowsOf(state, 'geo_provinces').map(province => ({
    country,
    admin_level_1: province.name,
    admin_level_1_type: province.admin_level_1_type,
    districts: rowsOf(state, 'geo_districts')
      .filter(district => district.province_id === province.id)
      .map(district => district.name),
  }))
  // `bundleRow` still reads the old posts while this runs; the new list takes their place only
  // when it is complete.
  bundle.poes = rowsOf(state, 'geo_poes').map(row => bundleRow(state, row, country))
  const total = bundle.poes.length
  bundle.metadata.country_entry_counts = { total, [country]: total }
}

/**
 * The order of the spreads decides who wins: defaults first, then the old entry of the bundle,
 * then the values of the tables. A post that has no old entry keeps the defaults, such as "OPEN"
 * and no coordinates.
 */
function bundleRow(state: ServerState, row: Row<'geo_poes'>, country: string): PoeRow {
  const province = findById(state, 'geo_provinces', row.province_id)
  const provinceName = province?.name ?? ''
  const district = findById(state, 'geo_districts', row.district_id)?.name ?? ''
  return {
    source_origin: 'Entered by the national administrator',
    opening_hours: '24/7',
    iata: null,
    icao: null,
    status: 'OPEN',
    latitude: null,
    longitude: null,
    ...state.poeBundle.poes.find(({ id }) => id === row.external_id),
    id: row.external_id,
    country,
    province: provinceName,
    admin_level_1: provinceName,
    admin_level_1_type: province?.admin_level_1_type ?? '',
    regional_cluster_or_rpheoc: provinceName,
    source_province_group: provinceName,
    district,
    district_raw: district.replace(/ District$/, ''),
    poe_name: row.poe_name,
    poe_code: row.poe_code,
    poe_type: row.poe_type,
    transport_mode: TRANSPORT_MODES.get(row.poe_type) ?? 'land',
    border_country: row.border_country,
    is_major_entry: row.is_major_entry,
    is_recommended_osbp: row.is_recommended_osbp,
    is_national_level: row.is_national_level,
    ...row.payload,
  }
}
