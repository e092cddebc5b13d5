/*
 * Turns a screening record into label and value rows, with one exported function for each block of
 * the case. Each function picks its fields, has them worded by the shared text helpers and passes
 * them through `row`, which gives a list of one row or none; `flat` then joins these lists, so an
 * empty field leaves no gap. The blocks other than scoring first check their leading fields and
 * stop with an empty list when none is filled. No state is kept here between calls.
 */
import { emergencySigns } from '@/records/caseFields'
import { untoldDisposition } from '@/screening/secondary/labels'
import { t, tf } from '@/shell/language/translate'
import type { Tone } from '@/shell/theme/tone'
import type { DetailRow } from '@/shell/widgets/detailRow'
import { dotted, yearsText } from '@/shell/wording'
import type { CaseScreening } from '../../lifecycle/caseFile/clinicalRecord'
import {
  alertLevelLabel,
  caseStatusText,
  outcomeText,
  travellerSexLabel,
} from '../../words/alertLabels'
import { codeText } from '../../words/codeWords'
import { countryDisplayName, districtDisplayName } from '../../words/places'
import { deviceDateTimeText, wallDateText, wallDateTimeText } from '../texts'

// The rows of each block of a case. A block whose leading fields are all empty has none.

type Value = string | false | null

/** Nothing without a value; `under` is a second line. */
function row(label: string, value: Value, under?: Value, tone?: Tone): DetailRow[] {
  // An empty string, `false` and null all count as no value, so callers can write `field &&
  // format(field)`. The second line needs a first: an alternative phone without a main number
  // gives no row.
  return value ? [{ label, value: under ? `${value}\n${under}` : value, tone }] : []
}

/**
 * Goes by truthiness, so 0 and an empty string count as empty.
 */
const anyOf = (...fields: unknown[]) => fields.some(Boolean)

/**
 * Origin, seat, conveyance identifier, departure and stay do not open the block: a record that
 * holds just a seat number gives no rows. A stay of 0 days is left out as well.
 */
export function journeyRows(held: CaseScreening) {
  const { embarkation_port_city, conveyance_type, arrival_datetime, purpose_of_travel } = held
  if (!anyOf(embarkation_port_city, conveyance_type, arrival_datetime, purpose_of_travel)) return []
  const { departure_datetime, planned_length_of_stay_days: days } = held
  return [
    row(t('Origin'), countryDisplayName(held.journey_start_country_code)),
    row(t('Embarkation'), embarkation_port_city),
    row(t('Conveyance'), codeText(conveyance_type), held.conveyance_identifier),
    row(t('Seat'), held.seat_number),
    row(t('Arrival'), arrival_datetime && wallDateTimeText(arrival_datetime)),
    row(t('Departure'), departure_datetime && wallDateTimeText(departure_datetime)),
    row(t('Purpose'), codeText(purpose_of_travel)),
    row(t('Stay'), days ? tf('{n} days', { n: days }) : null),
  ].flat()
}

/**
 * Initials or an age alone do not open the block. `traveler_nationality` is read when the country
 * code is empty.
 */
export function demographicsRows(held: CaseScreening) {
  const { traveler_full_name: name, traveler_dob: born, traveler_gender: sex } = held
  const { traveler_nationality_country_code: nation, traveler_age_years: age } = held
  if (!anyOf(name, born, held.traveler_occupation, nation, sex)) return []
  return [
    row(t('Full name'), name),
    row(t('Initials'), held.traveler_initials),
    row(t('Date of birth'), born && wallDateText(born)),
    row(t('Age'), yearsText(age)),
    row(t('Gender'), sex && travellerSexLabel(sex)),
    row(t('Nationality'), countryDisplayName(nation || held.traveler_nationality)),
    row(t('Occupation'), held.traveler_occupation),
  ].flat()
}

/**
 * With an address, the residence country goes on the second line. Without one, the country moves
 * up to be the value and the second line stays empty, so it is not shown twice.
 */
export function contactRows(held: CaseScreening) {
  const { travel_document_number, phone_number, email, residence_address_text: address } = held
  if (!anyOf(travel_document_number, phone_number, email, address)) return []
  const { alternative_phone: number } = held
  const country = countryDisplayName(held.residence_country_code)
  const district = districtDisplayName(held.destination_district_code)
  return [
    row(t('Travel Document'), travel_document_number, codeText(held.travel_document_type)),
    row(t('Phone'), phone_number, number && tf('Alt · {number}', { number })),
    row(t('Email'), email),
    row(t('Residence'), address || country, address && country),
    row(t('Destination'), held.destination_address_text, district),
    row(t('Emergency Contact'), held.emergency_contact_name, held.emergency_contact_phone),
  ].flat()
}

/**
 * The details are held back when `untoldDisposition` gives a text, because `outcomeText` already
 * shows that text in the Disposition row.
 */
export function assessmentRows(held: CaseScreening) {
  const { triage_category, officer_notes, final_disposition, case_status } = held
  if (!anyOf(triage_category, officer_notes, final_disposition, case_status)) return []
  const { followup_assigned_level: level } = held
  // There are three cases: a truthy result gives the danger row, exactly `false` gives "None", and
  // anything else gives no row, so that unknown signs do not read as absent.
  const hasSigns = emergencySigns(held)
  return [
    row(t('Case status'), caseStatusText(case_status)),
    row(t('Triage'), codeText(triage_category)),
    hasSigns
      ? row(t('Emergency signs'), t('PRESENT'), null, 'danger')
      : row(t('Emergency signs'), hasSigns === false && t('None')),
    row(t('Disposition'), outcomeText(held)),
    row(t('Outcome'), codeText(held.screening_outcome)),
    row(t('Follow-up'), held.followup_required && t('Required'), level && alertLevelLabel(level)),
    row(t('Details'), !untoldDisposition(held) && held.disposition_details, null, 'neutral'),
  ].flat()
}

/**
 * No leading fields are checked here; each row depends on its own value. The score is compared
 * with null because 0 is a real score: 0 gives "0%" and 0.876 gives "88%". An override reason
 * shows only if the override was applied.
 */
export function scoringRows(held: CaseScreening) {
  const { concordance_score: score } = held
  return [
    row(t('Concordance'), score !== null && `${Math.round(score * 100)}%`),
    row(t('Engine'), held.scoring_engine_version),
    row(t('Override Applied'), held.override_applied && t('YES'), held.override_reason, 'danger'),
  ].flat()
}

/**
 * An id that contains eight hex digits, a hyphen, four more and a hyphen, as a UUID does, is
 * replaced by plain words. Other ids show as they are, and an empty one gives no row.
 */
function deviceIdText(id: string) {
  return /[0-9a-f]{8}-[0-9a-f]{4}-/i.test(id) ? t('Phone on record') : id
}

/**
 * These times are read on the device clock, unlike the wall times of the journey block. An app
 * version alone does not open the block.
 */
export function encounterRows(held: CaseScreening) {
  const { opened_at, dispositioned_at, closed_at, device_id, app_version } = held
  if (!anyOf(opened_at, dispositioned_at, closed_at, device_id)) return []
  return [
    row(t('Opened'), opened_at && deviceDateTimeText(opened_at)),
    row(t('Dispositioned'), dispositioned_at && deviceDateTimeText(dispositioned_at)),
    row(t('Closed'), closed_at && deviceDateTimeText(closed_at)),
    row(t('Timezone'), held.opened_timezone),
    row(t('Device'), deviceIdText(device_id)),
    row(t('App'), app_version && dotted(app_version, codeText(held.platform))),
  ].flat()
}
