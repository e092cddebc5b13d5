/*
 * Checks how a self-screening declaration is turned into form answers: which values are
 * normalised, which are dropped, and which of several competing answers wins.
 */
import { expect, it } from 'vitest'
import { loadDiseaseEngine } from '@/engine/loadDiseaseEngine'
import { answeredFields } from '../identity/profile'
import { declaredExposures, declaredProfile, declaredSymptoms } from './declaration'

// declaredExposures looks codes up in a global. It must be in place before the cases run, or the
// rows would be dropped.
await loadDiseaseEngine()

// biome-ignore format: a case a line
it.each([
  [{ sex: 'female', nationality_country_code: ' qv ', age_years: 0 }, { traveler_gender: 'FEMALE', traveler_nationality_country_code: 'QV', traveler_age_years: 0 }],
  [{ sex: 'F', nationality_country_code: 'KEN', age_years: 131, date_of_birth: '1991-02-30', phone: {} }, {}],
  [{ date_of_birth: '1991-02-03' }, { traveler_dob: '1991-02-03', _birth_year: 1991 }],
  [{ conveyance_type: 'BUS', conveyance_identifier: 'B 1', seat_number: '4' }, {}],
  [{ conveyance_type: 'land', conveyance_identifier: 'B 1', seat_number: '4' }, { conveyance_type: 'LAND', conveyance_identifier: 'B 1' }],
])('reads the profile of %o', (declared, profile) => {
  // answeredFields leaves out empty answers, so a refused value shows as a missing key. Age 0 is
  // an answer and stays.
  expect(answeredFields(declaredProfile(declared))).toEqual(profile)
})

it('lets answers go before codes, even when there are none', () => {
  // Codes count only when there is no list of answers. In the last case null is no record, and the
  // number 1 is no boolean, so nothing is left.
  expect(declaredSymptoms({ symptom_codes: ['cough'] })).toEqual([['cough', 1]])
  expect(declaredSymptoms({ symptom_codes: ['cough'], symptom_responses: [] })).toEqual([])
  expect(
    declaredSymptoms({ symptom_responses: [null, { symptom_code: 'cough', is_present: 1 }] }),
  ).toEqual([])
})

it.each([
  [
    { CONTACT_SICK_PERSON: 'UNKNOWN', CONTACT_CONFIRMED_CASE: 'NO', SEXUAL_CONTACT: 'yes' },
    ['YES'],
  ],
  [{ CONTACT_SICK_PERSON: 'UNKNOWN', SEXUAL_CONTACT: 'NO' }, ['NO']],
  [{ SEXUAL_CONTACT: 'YES', CONTACT_PERSON_INFECTIOUS: 'NO' }, ['NO']],
  [{ CONTACT_PERSON_INFECTIOUS: 'MAYBE', DATE_PALM_SAP: 'YES' }, []],
])('makes one answer of %o', (given, responses) => {
  // Rows keep the order of the object's keys, so the expected winner is not simply the first one
  // given.
  const exposure_responses = Object.entries(given).map(([exposure_code, response]) => ({
    exposure_code,
    response,
  }))
  expect(declaredExposures({ exposure_responses })).toEqual(
    responses.map(response => ({
      exposure_code: 'CONTACT_PERSON_INFECTIOUS',
      response,
      details: null,
    })),
  )
})
