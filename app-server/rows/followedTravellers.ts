import { followUpRequired } from '@/records/countryRules'
import { travellerKeyOf } from '@/screening/primary/knownTravellers/travellerKey'
import { placeCodes } from '../place'
import { deleteRow, rowsOf, type ServerState, updateRow } from '../state'
import { serverDay } from '../time'
import { caseOf, isFiled } from './cases'
import { channelOf, FOLLOW_UP_DAYS, type FollowUpRow, follow, type Person } from './followUps'
import { capturedAt, isVoided, type ScreeningRow } from './screenings'

/** The case of whoever was referred, once it is filed. */
function filedCaseOf(state: ServerState, { client_uuid, symptoms_present }: ScreeningRow) {
  const held = symptoms_present ? caseOf(state, client_uuid) : undefined
  return held && isFiled(held) ? held : undefined
}

const isFromDesignatedCountry = (screening: ScreeningRow) =>
  followUpRequired({
    direction: screening.traveler_direction,
    origin: screening.traveler_origin_country_code,
    visited: screening.countries_visited_json,
  }).required

/** The journey calls for it, a flagged health pass, or the consent in a filed case. */
export function callsForFollowUp(state: ServerState, screening: ScreeningRow) {
  if (isVoided(screening)) return false
  const isFlagged = screening.self_screen_snapshot?.is_flagged && !screening.symptoms_present
  const consent = filedCaseOf(state, screening)?.followup_consent_at
  return isFromDesignatedCountry(screening) || Boolean(isFlagged || consent)
}

/** The examiner's word on how to reach the traveller comes before the screener's. */
function personOf(state: ServerState, screening: ScreeningRow): Person {
  const held = filedCaseOf(state, screening)
  const reason = isFromDesignatedCountry(screening) ? 'EVD_ORIGIN' : 'ROUTINE'
  return {
    name: screening.traveler_full_name ?? 'Unnamed traveller',
    cohort: screening.symptoms_present ? 'SYMPTOMATIC' : reason,
    phone_e164: held?.phone_number || screening.phone_number || null,
    email: held?.email || screening.email || null,
    channel_pref: held?.followup_channel_pref ?? null,
    consent_version: held?.followup_consent_version ?? null,
    screening_uuid: screening.client_uuid,
    case_uuid: held?.client_uuid ?? null,
    start_day: serverDay(capturedAt(screening)),
  }
}

export const followScreened = (state: ServerState, screening: ScreeningRow) =>
  follow(state, personOf(state, screening), screening, capturedAt(screening))

/** Goes on from another arrival, or with what the examiner has found out. */
function renew(state: ServerState, row: FollowUpRow, arrival: ScreeningRow) {
  const person = personOf(state, arrival)
  const { screening_uuid, case_uuid, start_day } = person
  if (row.screening_uuid === screening_uuid && (row.case_uuid ?? null) === case_uuid) return
  const checkins = row.checkins
    .map(checkin => ({ ...checkin, day_no: checkin.day_no + row.start_day - start_day }))
    .filter(({ day_no }) => day_no > 0)
  updateRow(row, { ...person, ...placeCodes(arrival), channel: channelOf(person), checkins })
}

/**
 * Follows every traveller of the last three weeks who calls for it: each once, from the last such
 * arrival, and no longer once that is voided.
 */
export function followArrivals(state: ServerState, today: number) {
  const rows = new Map(
    rowsOf(state, 'traveller_followups').map(row => [row.screening_uuid, row] as const),
  )
  const travellers = new Map<string, { followed: FollowUpRow[]; arrival?: ScreeningRow }>()
  for (const screening of rowsOf(state, 'primary_screenings')) {
    if (today - serverDay(capturedAt(screening)) > FOLLOW_UP_DAYS) continue
    const row = rows.get(screening.client_uuid)
    const isCalled = callsForFollowUp(state, screening)
    if (!row && !isCalled) continue
    const key = travellerKeyOf(screening) ?? screening.client_uuid
    const traveller = travellers.get(key) ?? { followed: [] }
    travellers.set(key, traveller)
    if (row) traveller.followed.push(row)
    const { arrival } = traveller
    if (isCalled && (!arrival || capturedAt(screening) >= capturedAt(arrival))) {
      traveller.arrival = screening
    }
  }
  for (const { followed, arrival } of travellers.values()) {
    const [first, ...others] = followed
    for (const row of arrival ? others : followed) deleteRow(state, 'traveller_followups', row)
    if (arrival && first) renew(state, first, arrival)
    else if (arrival) followScreened(state, arrival)
  }
}

/** As the case tells, or the closing of an alert about the traveller. */
export function hasDied(state: ServerState, { id, screening_uuid }: FollowUpRow) {
  const held = caseOf(state, screening_uuid)
  return (
    [held?.final_disposition, held?.disposition_details].some(text =>
      /^deceased/i.test(text ?? ''),
    ) ||
    rowsOf(state, 'alerts').some(
      ({ close_category, secondary_screening_id, reported }) =>
        close_category === 'DECEASED' &&
        (reported?.followup_id === id || (held && secondary_screening_id === held.id)),
    )
  )
}
