/*
 * Converts the state of the capture form into one complete screening record, with the envelope
 * fields supplied by newRecordEnvelope. Blank form values become null on the way. Nothing is
 * stored here, and referral_created stays 0 until storeScreening writes a referral.
 */
import type { AuthSession } from '@/records/access/session'
import type { PrimaryScreeningRecord } from '@/records/kinds/primaryScreening'
import { newRecordEnvelope, type RecordEnvelope } from '@/records/recordEnvelope'
import { sqlTimestampNow } from '@/records/time/timestamps'
import type { CaptureState } from '../captureState'
import { documentProvenanceFields } from '../documents/documentProvenance'
import { readTemperature } from '../form/temperature'
import { visibleText } from '../form/visibleText'
import { journeyFields } from '../journey/journeyFields'
import { followUpVerdict } from '../journey/journeyGaps'
import { travellerKeyOf } from '../knownTravellers/travellerKey'
import { autofillSources } from './autofillSources'

/**
 * Leaves out the envelope's keys, so the compiler demands exactly the fields that have to be
 * filled in below.
 */
type ScreeningFields = Omit<PrimaryScreeningRecord, keyof RecordEnvelope>

/** The traveller on the form as a new record, as yet without a referral. */
export function buildScreening(
  state: CaptureState,
  user: AuthSession,
  sinceInputMs: number | null,
): PrimaryScreeningRecord {
  const { form, journey } = state
  // Any answer other than 1, an open one included, is recorded as no symptoms, and the quick
  // symptoms are then dropped.
  const isSymptomatic = form.symptoms === 1
  // Read once so that value and unit agree: without a reading both are null.
  const temperature = readTemperature(form.temp)

  // Texts use || to turn '' into null, but the age is passed on as it is, because || would also
  // turn an age of 0 into null.
  const screening = newRecordEnvelope<ScreeningFields>(user, {
    traveler_direction: form.direction,
    gender: form.gender ?? 'UNKNOWN',
    ...journeyFields(journey, form.direction),
    traveler_full_name: visibleText(form.name) || null,
    temperature_value: temperature,
    temperature_unit: temperature === null ? null : 'C',
    symptoms_present: isSymptomatic ? 1 : 0,
    quick_symptoms_json: isSymptomatic ? JSON.stringify(state.quickSymptoms) : null,
    captured_at: sqlTimestampNow(),
    captured_timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    referral_created: 0,
    record_status: 'COMPLETED',
    void_reason: null,
    traveler_nationality_country_code: form._passport_nationality || null,
    travel_document_type: form._passport_doc_type || null,
    travel_document_number: form._passport_doc_number || null,
    traveler_age_years: form._passport_age_years,
    traveler_dob: form._passport_dob_iso || null,
    capture_method: form._capture_method || (state.returningTraveller ? 'REPEAT' : 'MANUAL'),
    ...documentProvenanceFields({
      doc: state.scannedDocument,
      departureAirport: state.passFilled.airport,
      sources: autofillSources(state),
      sinceInputMs,
    }),
    followup_required: followUpVerdict(journey, form.direction).required ? 1 : 0,
    traveller_key: null,
  })
  // The key is derived from the assembled record, so it starts as null and is filled in
  // afterwards.
  screening.traveller_key = travellerKeyOf(screening)
  return screening
}
