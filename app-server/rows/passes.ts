import type { UserId } from '@/records/kinds/codes'
import type { SelfScreenDeclaration } from '@/records/kinds/selfScreenDeclaration'
import countries from '@/reference/data/countries.json'
import { TENANT } from '../accounts'
import { insertRow, type Row, rowsOf, type ServerState } from '../state'
import { serverTime } from '../time'

/** A traveller's self-screening, and the pass that was issued for it. */
export interface PassFields {
  public_ref: string
  /** What follows the dot in the pass's token. */
  code: string
  pass_status: 'ISSUED' | 'USED' | 'REVOKED' | 'EXPIRED'
  country_code: string
  poe_code: string
  declared: SelfScreenDeclaration
  document_number: string | null
  suspected_diseases: { name: string; confidence: number }[]
  /** Lists show only the first letters of the name. */
  is_masked: boolean
  alert: {
    status: 'OPEN' | 'ACKNOWLEDGED' | 'CLOSED'
    acknowledged_at?: string
    closed_at?: string
    close_note?: string
  } | null
  /** The server id of the screening that the pass became. */
  primary_screening_id?: number
  used_at?: string
  used_by_user_id?: UserId | null
}

export type PassRow = Row<'self_screenings'>

export type NewPass = Pick<PassFields, 'poe_code'> &
  Partial<Omit<PassFields, 'public_ref' | 'code' | 'declared'>> & {
    token: string
    declared?: Partial<SelfScreenDeclaration>
  }

export const countryOf = (code: string | null) => countries.find(({ code2 }) => code2 === code)

export function findPass(state: ServerState, reference: unknown) {
  return rowsOf(state, 'self_screenings').find(pass => pass.public_ref === reference)
}

/** A reference alone is taken on trust; a token must be the one that was issued. */
export function isGenuine({ public_ref, code }: PassRow, token: unknown) {
  return !token || token === `${public_ref}.${code}`
}

/** Takes in a self-screening. What it does not declare is left open, and a flagged one raises an alert. */
export function issuePass(state: ServerState, { token, ...pass }: NewPass, at?: number): PassRow {
  const [public_ref = '', code = ''] = token.split('.')
  const declared = { ...blankDeclaration(public_ref, serverTime(at)), ...pass.declared, public_ref }
  const usual = {
    pass_status: 'ISSUED',
    country_code: TENANT,
    document_number: null,
    is_masked: false,
    alert: declared.is_flagged ? ({ status: 'OPEN' } as const) : null,
  } as const
  const fields = { ...usual, suspected_diseases: [], ...pass, public_ref, code, declared }
  return insertRow(state, 'self_screenings', fields, at)
}

// biome-ignore format: a topic a line
function blankDeclaration(public_ref: string, declared_at: string): SelfScreenDeclaration {
  return {
    public_ref, declared_at,
    traveller_full_name: null, traveller_family_name: null, traveller_given_name: null,
    sex: null, age_years: null, date_of_birth: null,
    nationality_country_code: null, travel_document_type: null,
    phone: null, email: null, home_address: null, in_country_address: null,
    emergency_contact_name: null, emergency_contact_phone: null,
    from_country: null, from_country_code: null, visited_country_codes: [],
    conveyance_type: null, conveyance_identifier: null, seat_number: null,
    travelling_alone: null, companions: [], expected_arrival_date: null,
    symptoms: [], symptom_codes: [], symptom_responses: [], symptom_onset_date: null,
    exposures: [], exposure_codes: [], exposure_responses: [],
    feels_unwell: false, temperature: null,
    risk_band: 'LOW', is_flagged: false, reason_labels: [], reason_codes: [], suspected: null,
    engine_version: '2.3', consent_notice_version: '2026-08-28', consent_accepted_at: declared_at,
  }
}
