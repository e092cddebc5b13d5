/*
 * Builds one complete self-screening for a fixed traveller with fever, cough and headache, in
 * which the times hang on the moment of the scan and the temperature on the caller. The queue uses
 * it twice over: some fields are copied onto the screening row, and the whole object is kept there
 * as a snapshot. The traveller's name is written both here and in the queue's own entry, so the
 * two have to be changed together.
 */
import type { SelfScreenDeclaration } from '@/records/kinds/selfScreenDeclaration'
import { DAY_MS } from '@/records/time/calendar'
import { HOUR_MS, serverTime } from '../time'

/** A declaration with every answer given, by a traveller whose pass is scanned at that time. */
export function flaggedDeclaration(scannedAt: number, celsius: number): SelfScreenDeclaration {
  // The form is filled in 14 hours before the scan, the same lead that `issueUsedPass` gives a
  // used pass. Consent carries this time too.
  const declared_at = serverTime(scannedAt - 14 * HOUR_MS)
  // The birthday is 1 January, so subtracting the years gives the right age on any date: a scan in
  // 2026 gives 35. Symptoms begin two days before the scan. Labels, codes and the responses marked
  // present describe the same symptoms and must stay in step.
  return {
    public_ref: 'QVT5W8K3NDH7XA',
    declared_at,
    traveller_full_name: 'Wanjiku Gathoni',
    traveller_family_name: 'Gathoni',
    traveller_given_name: 'Wanjiku',
    sex: 'FEMALE',
    age_years: new Date(scannedAt).getUTCFullYear() - 1991,
    date_of_birth: '1991-01-01',
    nationality_country_code: 'KE',
    travel_document_type: 'PASSPORT',
    phone: '+15550100177',
    email: 'wanjiku.gathoni@travel.example',
    home_address: '22 Jacaranda Avenue, Nakuru',
    in_country_address: 'Acacia Guest House, Northgate',
    emergency_contact_name: 'Kamau Gathoni',
    emergency_contact_phone: '+15550100178',
    from_country: 'Kenya',
    from_country_code: 'KE',
    visited_country_codes: ['TZ', 'CD'],
    conveyance_type: 'LAND',
    conveyance_identifier: 'BAC 4471',
    seat_number: '18',
    travelling_alone: false,
    expected_arrival_date: serverTime(scannedAt).slice(0, 10),
    companions: [{ full_name: 'Njeri Gathoni' }],
    symptoms: ['Fever', 'Cough', 'Headache'],
    symptom_codes: ['fever', 'cough', 'headache'],
    symptom_responses: [
      { symptom_code: 'fever', is_present: true },
      { symptom_code: 'cough', is_present: true },
      { symptom_code: 'headache', is_present: true },
      { symptom_code: 'diarrhea', is_present: false },
      { symptom_code: 'bleeding', is_present: false },
    ],
    symptom_onset_date: serverTime(scannedAt - 2 * DAY_MS).slice(0, 10),
    exposures: ['Close contact with a sick person'],
    exposure_codes: ['CONTACT_PERSON_INFECTIOUS'],
    exposure_responses: [
      { exposure_code: 'CONTACT_PERSON_INFECTIOUS', response: 'YES' },
      { exposure_code: 'CONTACT_DEAD_BODY', response: 'NO' },
      { exposure_code: 'HEALTHCARE_EXPOSURE', response: 'UNKNOWN' },
    ],
    feels_unwell: true,
    temperature: {
      celsius,
      display: `${celsius} °C`,
      value: celsius,
      unit: 'C',
      source: 'observed',
    },
    risk_band: 'MEDIUM',
    is_flagged: true,
    reason_labels: ['Reports symptoms', 'Contact with a sick person'],
    reason_codes: ['SYMPTOMS_DECLARED', 'EXPOSURE_DECLARED'],
    suspected: null,
    engine_version: null,
    consent_notice_version: '2026-08-28',
    consent_accepted_at: declared_at,
  }
}
