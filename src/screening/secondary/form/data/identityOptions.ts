// @translated

export const SEX_OPTIONS = [
  { value: 'MALE', label: 'Male' },
  { value: 'FEMALE', label: 'Female' },
] as const

/**
 * Values are unique within one list only: 'OTHER' also occurs among the conveyances and the
 * purposes of travel, so a stored value has a meaning only together with its field. The label may
 * be reworded freely, while a changed value no longer matches what was stored under the old one.
 */
export const DOCUMENT_TYPE_OPTIONS = [
  { value: 'PASSPORT', label: 'Passport' },
  { value: 'NATIONAL_ID', label: 'National ID' },
  { value: 'LAISSEZ_PASSER', label: 'Laissez-Passer' },
  { value: 'OTHER', label: 'Other' },
] as const

/**
 * As in the other lists of options, `as const` makes this a readonly tuple of literal values, from
 * which a union type can be derived and which the compiler protects against reordering or pushing
 * in place.
 */
export const CONVEYANCE_OPTIONS = [
  { value: 'LAND', label: 'Land' },
  { value: 'AIR', label: 'Air' },
  { value: 'SEA', label: 'Sea' },
  { value: 'OTHER', label: 'Other' },
] as const

/**
 * Says how a country figures in the journey. TRANSIT is also a purpose of travel below; the two
 * are separate answers, and the equal spelling does not link them.
 */
export const TRAVEL_ROLE_OPTIONS = [
  { value: 'VISITED', label: 'Visited' },
  { value: 'TRANSIT', label: 'Transit' },
] as const

/**
 * Some labels are wider than their code, for example VISITING_FAMILY reads 'Visiting family /
 * friends' and MEDICAL reads 'Medical / Health', so go by the label when deciding which option
 * covers a case. OTHER stands last as the catch-all; a new purpose belongs above it.
 */
export const PURPOSE_OF_TRAVEL_OPTIONS = [
  { value: 'TOURISM', label: 'Tourism / Holiday' },
  { value: 'BUSINESS', label: 'Business' },
  { value: 'VISITING_FAMILY', label: 'Visiting family / friends' },
  { value: 'RETURNING_RESIDENT', label: 'Returning resident' },
  { value: 'WORK', label: 'Work / Employment' },
  { value: 'STUDY', label: 'Study / Education' },
  { value: 'MEDICAL', label: 'Medical / Health' },
  { value: 'OFFICIAL', label: 'Official / Government' },
  { value: 'CONFERENCE', label: 'Conference / Meeting' },
  { value: 'TRANSIT', label: 'Transit' },
  { value: 'OTHER', label: 'Other' },
] as const
