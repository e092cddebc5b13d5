/*
 * Carries the case of an ill traveller from opening to closing, one save per stage. `beginCase`
 * opens the row and writes the identity with blank findings, `examine` fills the findings in, and
 * `fileCase` records the decision and closes. They must run in that order, since the record
 * version they write rises from 2 to 4 to 5. `closeUnscreened` is the other ending, for a case
 * that skips the examination. What the screening doesn't supply comes from the illness or from the
 * visit's chance, so the order of draws matters as well.
 */
import { celsiusOf } from '@/records/temperature'
import { DAY_MS } from '@/records/time/calendar'
import { sqlTimestamp } from '@/records/time/timestamps'
import { TENANT } from '../accounts'
import { type CaseRow, openCase, saveCase } from '../rows/cases'
import { referralOf } from '../rows/referrals'
import type { ScreeningRow } from '../rows/screenings'
import type { ServerState } from '../state'
import { serverTime } from '../time'
import type { Illness } from './data/illnesses'
import { OCCUPATIONS } from './data/people'
import { CREWS } from './officers'
import { phoneOf, TIME_ZONE, type Visit } from './screenings'

export type IllVisit = Visit & { illness: Illness }

/** What an officer asks of everybody; the answer is no unless the illness says yes. */
const ALWAYS_ASKED = {
  symptoms: ['fever', 'cough', 'diarrhea', 'bleeding'],
  exposures: ['CONTACT_PERSON_INFECTIOUS', 'CONTACT_DEAD_BODY', 'HEALTHCARE_EXPOSURE'],
}

/**
 * `examine` sends `emergency_signs_present` only when the illness's vitals contain it, so for the
 * other illnesses the 0 given here is the only value these steps write.
 */
const UNEXAMINED = {
  temperature_value: null,
  temperature_unit: null,
  pulse_rate: null,
  respiratory_rate: null,
  bp_systolic: null,
  bp_diastolic: null,
  oxygen_saturation: null,
  triage_category: null,
  emergency_signs_present: 0,
  general_appearance: null,
  syndrome_classification: null,
  risk_level: null,
  symptoms: [],
  exposures: [],
} satisfies Partial<CaseRow>

/**
 * Follow-up starts at 0 and both lists start empty; `fileCase` replaces them, while
 * `closeUnscreened` sends nothing for them.
 */
const UNDECIDED = {
  officer_notes: null,
  final_disposition: null,
  followup_required: 0,
  followup_assigned_level: null,
  followup_consent_at: null,
  followup_consent_version: null,
  followup_channel_pref: null,
  dispositioned_at: null,
  closed_at: null,
  actions: [],
  suspected_diseases: [],
} satisfies Partial<CaseRow>

const dateOf = (time: number) => serverTime(time).slice(0, 10)

/** Opens the case of a referred traveller and notes who it is, as the first step of the form does. */
export function beginCase(
  state: ServerState,
  visit: IllVisit,
  screening: ScreeningRow,
  at: number,
  officerId = visit.chance.pick(CREWS[visit.post].examiners),
) {
  // The referral is looked up by the screening's own uuid; without one, `notification_id` is
  // undefined rather than an error.
  const opening = {
    client_uuid: visit.chance.uuid(),
    notification_id: referralOf(state, screening.client_uuid)?.client_uuid,
    opened_by_user_id: officerId,
    opened_at: sqlTimestamp(at),
    opened_timezone: TIME_ZONE,
    ...phoneOf(officerId),
  }
  const opened = openCase(state, screening, opening, at)
  const firstStep = { user_id: officerId, ...identityOf(visit, screening), ...UNEXAMINED }
  return saveCase(state, opened, { ...firstStep, ...UNDECIDED, record_version: 2 }, at)
}

/**
 * What the screening recorded comes first, and chance fills only the gaps. `??` skips the draw
 * when a value is there, so a known birth date or phone number also changes which draws the later
 * fields get.
 */
function identityOf({ at, chance }: Visit, screening: ScreeningRow): Partial<CaseRow> {
  const { traveler_dob: born = null, traveler_origin_country_code: origin = null } = screening
  // Whole years at the time of the visit, with 365.25 days to a year. Born 2000-01-01 and seen
  // 2024-07-01 makes 8948 days, or 24.49 years, so the age is 24. Without a birth date it stays
  // null and an age from 6 to 64 is drawn below.
  const age = born ? Math.floor((at - Date.parse(born)) / (365.25 * DAY_MS)) : null
  const stay = { arrival_date: dateOf(at - 12 * DAY_MS), departure_date: dateOf(at) }
  // With an unknown origin, or one at home, the list of visited countries stays empty. Otherwise
  // it holds one stay that began 12 days before the visit and ended on its day.
  const isFromAbroad = origin !== null && origin !== TENANT
  return {
    traveler_full_name: screening.traveler_full_name,
    traveler_gender: screening.gender,
    traveler_age_years: age ?? chance.between(6, 64),
    traveler_dob: born,
    travel_document_type: screening.travel_document_number ? 'PASSPORT' : 'NATIONAL_ID',
    travel_document_number: screening.travel_document_number ?? chance.digits(9),
    traveler_nationality_country_code: screening.traveler_nationality_country_code,
    residence_country_code: screening.traveler_nationality_country_code,
    traveler_occupation: chance.pick(OCCUPATIONS),
    phone_number: screening.phone_number ?? `+1555010${chance.digits(4)}`,
    alternative_phone: null,
    email: screening.email,
    emergency_contact_name: null,
    emergency_contact_phone: null,
    residence_address_text: null,
    journey_start_country_code: origin,
    conveyance_type: screening.conveyance_type === 'AIR' ? 'AIR' : 'LAND',
    conveyance_identifier: screening.conveyance_identifier,
    arrival_datetime: `${serverTime(at).slice(0, 16)}:00`,
    purpose_of_travel: null,
    destination_district_code: null,
    destination_address_text: screening.destination_address_text,
    travel_countries: isFromAbroad
      ? [{ country_code: origin, travel_role: 'VISITED', ...stay }]
      : [],
  }
}

/** Notes vital signs, symptoms and exposures, and what the analysis makes of them. */
export function examine(
  state: ServerState,
  { illness, chance }: IllVisit,
  screening: ScreeningRow,
  held: CaseRow,
  at: number,
) {
  // A screening without a temperature counts as 37, so it adds neither fever nor high fever.
  const celsius = celsiusOf(screening) ?? 37
  const isFeverish = celsius >= 38
  // A copy, because the next line changes it and the illness's own list is shared by every
  // traveller who has it.
  const present = new Set(illness.symptoms)
  // High fever takes the place of fever. As `asked` still adds the always asked `fever`, a
  // traveller at 39.2 gets `high_fever` present and `fever` absent.
  if (celsius >= 39) present.add('high_fever').delete('fever')
  const onset_date = dateOf(at - chance.between(1, 4) * DAY_MS)
  // What was found comes first, then the standard questions, and the set drops repeats. A dog bite
  // gives muscle_pain, fever, cough, diarrhea, bleeding, of which only the first is present.
  const asked = (list: keyof typeof ALWAYS_ASKED, found: Iterable<string>) => [
    ...new Set([...found, ...ALWAYS_ASKED[list]]),
  ]
  // The illness's vitals are spread after the drawn signs and win over them. The draws happen all
  // the same, so an illness with fixed vitals uses up as many as one without. Only the illness's
  // first symptom gets an onset date, and only below 39: the illnesses that reach 39 list fever
  // first, which by then is marked absent.
  const findings: Partial<CaseRow> = {
    temperature_value: screening.temperature_value,
    temperature_unit: screening.temperature_unit,
    pulse_rate: chance.between(68, 86) + (isFeverish ? 18 : 0),
    respiratory_rate: chance.between(14, 18) + (isFeverish ? 3 : 0),
    bp_systolic: chance.between(110, 134),
    bp_diastolic: chance.between(68, 86),
    oxygen_saturation: chance.between(96, 99),
    triage_category: 'NON_URGENT',
    general_appearance: 'WELL',
    ...illness.vitals,
    symptoms: asked('symptoms', present).map(symptom_code => ({
      symptom_code,
      is_present: present.has(symptom_code) ? 1 : 0,
      onset_date: symptom_code === illness.symptoms[0] && celsius < 39 ? onset_date : null,
      details: null,
    })),
    exposures: asked('exposures', illness.exposures).map(exposure_code => ({
      exposure_code,
      response: illness.exposures.includes(exposure_code) ? 'YES' : 'NO',
      details: null,
    })),
    syndrome_classification: illness.syndrome,
    risk_level: illness.risk,
  }
  return saveCase(state, held, { ...findings, record_version: 4 }, at)
}

/** Files the decision that the illness calls for. */
export function fileCase(state: ServerState, illness: Illness, held: CaseRow, at: number) {
  // Every suspected disease gets this same text, for cholera "diarrhea, vomiting,
  // severe_dehydration".
  const reasoning = illness.symptoms.slice(0, 3).join(', ')
  const decision: Partial<CaseRow> = {
    ...ended(at),
    final_disposition: illness.disposition,
    officer_notes: illness.notes,
    followup_required: 1,
    followup_assigned_level: 'DISTRICT',
    actions: illness.actions.map(action_code => ({ action_code, is_done: 1, details: null })),
    suspected_diseases: illness.suspected.map(([disease_code, confidence], index) => ({
      disease_code,
      rank_order: index + 1,
      confidence,
      reasoning,
    })),
  }
  return saveCase(state, held, decision, at)
}

/** Ends a case before anybody was examined: it has no syndrome and no risk. */
export function closeUnscreened(state: ServerState, held: CaseRow, reason: string, at: number) {
  // The reason is kept only in this text, as the disposition itself is just `OTHER`.
  const disposition_details = `Closed without screening: ${reason}`
  return saveCase(
    state,
    held,
    { ...ended(at), final_disposition: 'OTHER', disposition_details },
    at,
  )
}

/**
 * Shared by both endings, so that a case is decided and closed at the same moment and ends at
 * version 5 either way.
 */
function ended(at: number): Partial<CaseRow> {
  const time = sqlTimestamp(at)
  return { case_status: 'CLOSED', dispositioned_at: time, closed_at: time, record_version: 5 }
}
