import { isBlank } from './lists'
import { isFlagSet } from './values'

/** The values that a secondary case's coded fields may hold. */
export const CASE_ENUMS = {
  case_status: ['OPEN', 'IN_PROGRESS', 'DISPOSITIONED', 'CLOSED'],
  traveler_gender: ['MALE', 'FEMALE', 'OTHER', 'UNKNOWN'],
  risk_level: ['LOW', 'MEDIUM', 'HIGH', 'CRITICAL'],
  triage_category: ['NON_URGENT', 'URGENT', 'EMERGENCY'],
  general_appearance: ['WELL', 'UNWELL', 'SEVERELY_ILL'],
  conveyance_type: ['AIR', 'LAND', 'SEA', 'OTHER'],
  temperature_unit: ['C', 'F'],
  followup_assigned_level: ['POE', 'DISTRICT', 'PHEOC', 'NATIONAL'],
  final_disposition: [
    'RELEASED',
    'DELAYED',
    'QUARANTINED',
    'ISOLATED',
    'REFERRED',
    'TRANSFERRED',
    'DENIED_BOARDING',
    'OTHER',
    'RELEASED_NO_CONDITION',
    'RELEASED_UNDER_FOLLOWUP',
    'REFERRED_HEALTH_FACILITY',
    'ISOLATED_ADMITTED',
    'DECEASED_AT_POE',
    'RETURN_TO_ORIGIN',
  ],
} as const

/** The syndromes that the server knows; every other one reaches it as `OTHER`. */
export const SYNDROME_CODES: readonly string[] = [
  'ILI',
  'SARI',
  'AWD',
  'BLOODY_DIARRHEA',
  'VHF',
  'RASH_FEVER',
  'JAUNDICE',
  'NEUROLOGICAL',
  'MENINGITIS',
  'OTHER',
  'NONE',
  'ACUTE_FEBRILE_ILLNESS',
  'ACUTE_HAEMORRHAGIC_FEVER',
  'ACUTE_RESPIRATORY_SYNDROME',
  'SEVERE_ACUTE_RESPIRATORY_INFECTION',
  'ACUTE_WATERY_DIARRHOEA',
  'ACUTE_BLOODY_DIARRHOEA',
  'ACUTE_JAUNDICE_SYNDROME',
  'ACUTE_NEUROLOGICAL_SYNDROME',
  'ACUTE_FLACCID_PARALYSIS',
  'RASH_ILLNESS_FEVER',
  'RESPIRATORY_ILLNESS_NON_SEVERE',
  'ACUTE_VECTOR_BORNE',
  'FOODBORNE_ILLNESS',
  'ZOONOTIC_EXPOSURE_ILLNESS',
  'MENINGITIS_ENCEPHALITIS',
  'UNEXPLAINED_DEATH',
  'NO_SYNDROME',
]

export const SYNDROME_ALIASES: ReadonlyMap<string, string> = new Map([
  ['DIARRHOEAL_DISEASE', 'AWD'],
  ['DIARRHEAL_DISEASE', 'AWD'],
  ['DIARRHEA', 'AWD'],
  ['DIARRHOEA', 'AWD'],
  ['INFLUENZA_LIKE_ILLNESS', 'ILI'],
  ['VIRAL_HAEMORRHAGIC_FEVER', 'VHF'],
  ['HAEMORRHAGIC_FEVER', 'VHF'],
  ['RASH_AND_FEVER', 'RASH_FEVER'],
  ['NEUROLOGICAL_SYNDROME', 'NEUROLOGICAL'],
])

/** The dispositions that the server keeps; the newer ones are sent as the one they belong to. */
export const LEGACY_DISPOSITIONS: readonly string[] = [
  'RELEASED',
  'DELAYED',
  'QUARANTINED',
  'ISOLATED',
  'REFERRED',
  'TRANSFERRED',
  'DENIED_BOARDING',
  'OTHER',
]

export const DISPOSITION_ALIASES: ReadonlyMap<string, string> = new Map([
  ['RELEASED_NO_CONDITION', 'RELEASED'],
  ['RELEASED_UNDER_FOLLOWUP', 'RELEASED'],
  ['CLEARED', 'RELEASED'],
  ['OBSERVATION', 'DELAYED'],
  ['REFERRED_HEALTH_FACILITY', 'REFERRED'],
  ['REFERRED_HOSPITAL', 'REFERRED'],
  ['ISOLATED_ADMITTED', 'ISOLATED'],
  ['RETURN_TO_ORIGIN', 'DENIED_BOARDING'],
  ['REPATRIATED', 'DENIED_BOARDING'],
  ['REFUSED_ENTRY', 'DENIED_BOARDING'],
  ['DECEASED_AT_POE', 'OTHER'],
])

export const TRIAGE_ALIASES: ReadonlyMap<string, string> = new Map([
  ['ROUTINE', 'NON_URGENT'],
  ['LOW', 'NON_URGENT'],
  ['NORMAL', 'NON_URGENT'],
])

const NO_ALIASES: ReadonlyMap<string, string> = new Map()

const upperCase = (value: unknown) => String(value).toUpperCase()
const codeKey = (value: unknown) => upperCase(value).replace(/[\s-]/g, '_')

interface FieldRule<Otherwise> {
  accepted: readonly string[]
  keyOf: (value: unknown) => string
  aliases?: ReadonlyMap<string, string>
  empty: Otherwise
  unknown: Otherwise
}

function normalizer<Otherwise extends string | null>(rule: FieldRule<Otherwise>) {
  const { accepted, keyOf, aliases = NO_ALIASES, empty, unknown } = rule
  return (value: unknown): string | Otherwise => {
    if (!value) return empty
    const key = keyOf(value)
    return accepted.includes(key) ? key : (aliases.get(key) ?? unknown)
  }
}

/** Turns what a case holds, in the words of whichever release wrote it, into what the server takes. */
export const CASE_FIELD_NORMALIZERS = {
  case_status: normalizer({
    accepted: CASE_ENUMS.case_status,
    keyOf: upperCase,
    empty: 'IN_PROGRESS',
    unknown: 'IN_PROGRESS',
  }),
  triage_category: normalizer({
    accepted: CASE_ENUMS.triage_category,
    keyOf: codeKey,
    aliases: TRIAGE_ALIASES,
    empty: null,
    unknown: null,
  }),
  syndrome_classification: normalizer({
    accepted: SYNDROME_CODES,
    keyOf: codeKey,
    aliases: SYNDROME_ALIASES,
    empty: null,
    unknown: 'OTHER',
  }),
  risk_level: normalizer({
    accepted: CASE_ENUMS.risk_level,
    keyOf: upperCase,
    empty: null,
    unknown: 'MEDIUM',
  }),
  final_disposition: normalizer({
    accepted: LEGACY_DISPOSITIONS,
    keyOf: codeKey,
    aliases: DISPOSITION_ALIASES,
    empty: null,
    unknown: 'OTHER',
  }),
}

/** Sent only when the case has them at all. */
export const OPTIONAL_CASE_FIELDS = [
  'traveler_initials',
  'traveler_anonymous_code',
  'embarkation_port_city',
  'seat_number',
  'departure_datetime',
  'planned_length_of_stay_days',
  'disposition_details',
] as const

const emptyAsNull = (value: unknown) => (value === '' ? null : value)

/** The optional fields that a case brings along, an empty text as null. */
export function optionalCaseFields(record: object): Record<string, unknown> {
  const values = new Map<string, unknown>(Object.entries(record))
  const sent = OPTIONAL_CASE_FIELDS.filter(field => values.get(field) !== undefined)
  const fields = Object.fromEntries(sent.map(field => [field, emptyAsNull(values.get(field))]))
  const outcome = values.get('screening_outcome')
  const hasOutcome = sent.includes('disposition_details') && !isBlank(outcome)
  return hasOutcome ? { ...fields, screening_outcome: outcome } : fields
}

/**
 * Whether the traveller had emergency signs; null where nobody can tell. The case form only knows that
 * there were some, so that a missing answer reaches the server as a no: a triage makes it one.
 */
export function emergencySigns(held: {
  emergency_signs_present?: unknown
  triage_category?: unknown
}): boolean | null {
  if (isFlagSet(held.emergency_signs_present)) return true
  return held.triage_category ? false : null
}
