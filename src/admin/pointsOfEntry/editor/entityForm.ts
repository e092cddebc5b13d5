/*
 * Holds what the user enters for a place, checks it and turns it into the body of a request. The
 * form starts blank, or filled from the server's row when a point is edited. The editor validates
 * first and builds the payload only when no error came back. Ids stay text in the form and become
 * numbers on the way out. Checks and payload both go by the kind, so a new kind needs a shortest
 * name, its checks and its own body.
 */
import type { JsonObject } from '@/records/server/requestJson'
import { t, tf } from '@/shell/language/translate'
import type { GeoPoeRow } from './geoRequests'
import type { GeoDistrict } from './useDirectories'

/**
 * These words also form the request path: the editor adds an "s", so 'hospital' is sent to
 * "hospitals".
 */
export type GeoEntityKind = 'poe' | 'province' | 'district' | 'hospital'

export const POE_TYPE_OPTIONS = [
  { value: 'land_border', label: 'Land Border Post' },
  { value: 'airport', label: 'International Airport' },
  { value: 'airstrip', label: 'Airstrip' },
  { value: 'port', label: 'Lake / River Port' },
  { value: 'island_entry', label: 'Island Entry Point' },
  { value: 'rail', label: 'Rail Border' },
  { value: 'other', label: 'Other' },
]

/**
 * A province is accepted only with one of these values.
 */
export const ADMIN_LEVEL_1_TYPE_OPTIONS = [
  { value: 'PHEOC', label: 'PHEOC (Provincial)' },
  { value: 'PROVINCE', label: 'Province' },
  { value: 'REGION', label: 'Region' },
]

export const HOSPITAL_TYPE_OPTIONS = [
  { value: 'TEACHING', label: 'Teaching Hospital' },
  { value: 'GENERAL', label: 'General Hospital' },
  { value: 'DISTRICT', label: 'District Hospital' },
  { value: 'RURAL', label: 'Rural Health Centre' },
  { value: 'CLINIC', label: 'Clinic' },
  { value: 'PRIVATE', label: 'Private Facility' },
  { value: 'MILITARY', label: 'Military Medical Facility' },
  { value: 'OTHER', label: 'Other' },
]

/** One form serves all kinds: each shows, checks and sends only its own fields. */
export const blankEntityForm = () => ({
  name: '',
  /** The server gives it, and gets it back unchanged. */
  poe_code: '',
  poe_type: 'land_border',
  admin_level_1_type: 'PHEOC',
  hospital_type: 'GENERAL',
  province_id: '',
  district_id: '',
  border_country: '',
  critical_details: '',
  source_url: '',
  phone: '',
  address: '',
  is_major_entry: false,
  is_recommended_osbp: false,
  is_national_level: false,
  is_active: true,
})

/**
 * Both types follow the blank form, so a field added there is known here at once.
 */
export type EntityForm = ReturnType<typeof blankEntityForm>
export type EntityErrors = Partial<Record<keyof EntityForm, string>>

/**
 * Fields that a POE does not send keep their blank values. An empty source falls back to the
 * gazette's, which a later save then sends as `source_url`.
 */
export function formOfPoe(copy: GeoPoeRow): EntityForm {
  return {
    ...blankEntityForm(),
    name: copy.poe_name,
    poe_code: copy.poe_code,
    poe_type: copy.poe_type || 'land_border',
    province_id: copy.province_id,
    district_id: copy.district_id,
    border_country: copy.border_country,
    critical_details: copy.payload.critical_details,
    source_url: copy.payload.source_url || copy.gazette_source,
    is_major_entry: copy.is_major_entry,
    is_recommended_osbp: copy.is_recommended_osbp,
    is_national_level: copy.is_national_level,
    is_active: copy.is_active,
  }
}

/**
 * Gives null for whatever cannot be an id: '' becomes 0 and 'abc' becomes NaN, and both are
 * refused, while '12' gives 12.
 */
function validId(text: string) {
  const id = Number(text)
  return Number.isFinite(id) && id > 0 ? id : null
}

/**
 * A field left blank is sent as null, not left out of the body.
 */
const optionalText = (text: string) => text.trim() || null

/**
 * Compared as numbers, so that '7' and '07' name the same province.
 */
export const liesIn = (district: GeoDistrict, provinceId: string) =>
  Number(district.province_id) === Number(provinceId)

/**
 * Counted after trimming.
 */
const SHORTEST_NAME = { poe: 2, province: 3, district: 2, hospital: 3 }

/** The text for every field that fails. A district that the directory lacks may lie anywhere. */
export function validateEntityForm(
  kind: GeoEntityKind,
  form: EntityForm,
  districts: readonly GeoDistrict[],
) {
  // No keys in the result means that the form may be sent; the editor counts them.
  const errors: EntityErrors = {}
  const { length } = form.name.trim()
  if (length < SHORTEST_NAME[kind]) {
    // For a hospital, 'St' has 2 of 3 characters and is told the minimum; a name of blanks only
    // has length 0 and reads as missing.
    errors.name = length ? tf('At least {n} characters', { n: SHORTEST_NAME[kind] }) : t('Required')
  }
  if (kind === 'province') {
    const isKnown = ADMIN_LEVEL_1_TYPE_OPTIONS.some(type => type.value === form.admin_level_1_type)
    if (!isKnown) errors.admin_level_1_type = t('Invalid type')
    // A province lies in no other place, so the checks of province and district below do not apply
    // to it.
    return errors
  }

  // With no district chosen `validId` gives null, which equals no number, so nothing is found and
  // the comparison with the province is skipped.
  const district = districts.find(({ id }) => Number(id) === validId(form.district_id))
  if (!validId(form.province_id)) errors.province_id = t('Required')
  else if (district && !liesIn(district, form.province_id)) {
    errors.district_id = t('District does not belong to the selected PHEOC.')
  }
  // Only a POE must have a district; a hospital may go without. This cannot replace the message
  // above, since a district that was found has a valid id.
  if (kind === 'poe' && !validId(form.district_id)) errors.district_id = t('Required')
  return errors
}

export function buildEntityPayload(kind: GeoEntityKind, form: EntityForm): JsonObject {
  const { is_national_level, is_active } = form
  const name = form.name.trim()
  const place = { province_id: validId(form.province_id), district_id: validId(form.district_id) }
  switch (kind) {
    case 'poe':
      // An undefined code drops out of the JSON, so a new point sends none, while an edited one
      // sends back the code it came with.
      return {
        poe_name: name,
        poe_code: form.poe_code.trim() || undefined,
        poe_type: form.poe_type,
        ...place,
        border_country: optionalText(form.border_country),
        critical_details: optionalText(form.critical_details),
        source_url: optionalText(form.source_url),
        is_major_entry: form.is_major_entry,
        is_recommended_osbp: form.is_recommended_osbp,
        is_national_level,
        is_active,
      }
    case 'province':
      return { name, admin_level_1_type: form.admin_level_1_type, is_active }
    case 'district':
      // Only the province is taken from `place`, as the district is itself what is being saved.
      return { name, province_id: place.province_id, is_active }
    case 'hospital':
      return {
        name,
        hospital_type: form.hospital_type,
        ...place,
        phone: optionalText(form.phone),
        address: optionalText(form.address),
        is_national_level,
        is_active,
      }
  }
}
