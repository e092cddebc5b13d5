/*
 * Turns the stored row of a self-screening into what officers are shown: a short entry for the
 * list and a full record. Both start from the same common fields, and the record adds readable
 * names for codes, documents and conveyances. Neither passes the row on as a whole; its fields are
 * named one by one, so a new field of the row stays hidden until it is added here.
 */
import { findAccount } from '../accounts'
import type { ServerState } from '../state'
import { countryOf, type PassRow } from './passes'

/**
 * An unknown code is shown as it is, and null stays null.
 */
const countryName = (code: string | null) => countryOf(code)?.name ?? code

/** "Passport · QP4410027" */
function described(kind: string | null, number: string | null) {
  // "PASSPORT" becomes "Passport". If one part is missing, the other stands without the dot, and
  // with neither the text is empty.
  const word = kind && kind.charAt(0) + kind.slice(1).toLowerCase()
  return [word, number].filter(Boolean).join(' · ')
}

/** "Wanjiku G." */
export function displayName({ declared }: PassRow) {
  // Needs both names; otherwise the full name is used, which may itself be null.
  const { traveller_given_name: given, traveller_family_name: family } = declared
  return given && family ? `${given} ${family[0]}.` : declared.traveller_full_name
}

/** The countries that the declaration has only as codes. */
export function countryNames({ declared }: PassRow) {
  return {
    nationality: countryName(declared.nationality_country_code),
    from_country: countryName(declared.from_country_code),
    visited_countries: declared.visited_country_codes.map(countryName),
  }
}

/**
 * The rest of the row goes into `pass` only to be read here. `poe_name` repeats the code of the
 * post.
 */
function commonFields({ public_ref, poe_code, pass_status, created_at, ...pass }: PassRow) {
  const { sex, age_years, risk_band, reason_labels, is_flagged } = pass.declared
  return {
    ...{ public_ref, poe_code, poe_name: poe_code, pass_status, created_at },
    ...{ sex, age_years, risk_band, reason_labels, is_flagged },
    suspected_confidence: pass.suspected_diseases[0]?.confidence ?? null,
  }
}

/** A row of the list. */
export function passSummary(pass: PassRow) {
  const { traveller_full_name: name, expected_arrival_date } = pass.declared
  // Masking leaves the first character of each word: "Ada Obi" becomes "A•• O••". Spaces stay, so
  // the number and length of the words can still be seen.
  return {
    ...commonFields(pass),
    name: pass.is_masked ? name?.replace(/(?<=\S)\S/g, '•') : name,
    expected_arrival_date,
    suspected_name: pass.suspected_diseases[0]?.name ?? null,
    has_alert: pass.alert !== null && pass.alert.status !== 'CLOSED',
  }
}

/** All that an officer may read of a self-screening; never the code of its pass. */
export function passRecord(state: ServerState, pass: PassRow) {
  const { declared, alert, suspected_diseases, used_at } = pass
  const { nationality, from_country, visited_countries } = countryNames(pass)
  // Later spreads win: the traveller's own `from_country` gives way to the name found for the
  // country code. The declaration may be spread whole, since the code of the pass lies outside it,
  // on the row.
  return {
    ...declared,
    ...commonFields(pass),
    ...{ alert, suspected_diseases, used_at, nationality, from_country },
    full_name: declared.traveller_full_name,
    flag_reasons: declared.reason_codes,
    document: described(declared.travel_document_type, pass.document_number),
    emergency_contact: declared.emergency_contact_name,
    emergency_phone: declared.emergency_contact_phone,
    district_name: pass.district_code,
    province_name: pass.province_code,
    arrival: declared.expected_arrival_date,
    conveyance: described(declared.conveyance_type, declared.conveyance_identifier),
    visited: visited_countries,
    temperature: declared.temperature?.display,
    onset: declared.symptom_onset_date,
    symptoms: declared.symptom_codes,
    exposures: declared.exposure_codes,
    suspected: suspected_diseases[0]?.name,
    used_by_name: findAccount(state.accounts, pass.used_by_user_id)?.full_name,
    linked_primary_screening_id: pass.primary_screening_id,
    locale: 'en',
  }
}
