/*
 * Fills secondary screening as it stands at `now`: travellers who wait, one whom an officer has
 * claimed, one who came with a pass, several under examination and one whose case is open but not
 * begun. All of them are screened first, and the later steps build on the row or referral that
 * this produces. The times of a traveller's steps are offsets from the screening, or from `now`
 * for the claim. The pass holder's row keeps the declaration, from which `seedPasses` makes the
 * matching used pass, so it has to run after this.
 */
import { PASS_DEVICE } from '../rows/screenings'
import { reviseRow, type ServerState, updateRow } from '../state'
import { HOUR_MS, MINUTE_MS, serverTime } from '../time'
import { beginCase, examine } from './cases'
import { ILLNESSES } from './data/illnesses'
import { flaggedDeclaration } from './declaration'
import { type NamedTraveller, travellerNamed, visitOf } from './namedTravellers'
import { COLLEAGUE_ID } from './officers'
import { AIRPORT, GREYWATER, MILLSTREAM } from './posts'
import { screen } from './screenings'

/**
 * The case that needs another risk spreads its illness into a new object, which leaves the shared
 * one unchanged.
 */
const { cold, influenza, upsetStomach, malaria, measles, cholera, haemorrhagicFever } = ILLNESSES

const minutes = (count: number) => count * MINUTE_MS

// biome-ignore format: a traveller a line
const WAITING: NamedTraveller[] = [
  { name: 'Josué Kitenge', sex: 'MALE', from: 'CD', illness: haemorrhagicFever, celsius: 38.7, agoMs: minutes(4), screening: { quick_symptoms_json: '["bleeding"]' } },
  { name: 'Miriam Kayombo', sex: 'FEMALE', from: 'AO', illness: influenza, celsius: 37.9, agoMs: minutes(17) },
  { name: 'Samuel Chiwaya', sex: 'MALE', from: 'QY', illness: cold, celsius: 36.8, agoMs: minutes(32) },
  { name: 'Lucy Matambo', sex: 'FEMALE', from: 'ZW', illness: upsetStomach, celsius: 37.2, agoMs: 26 * HOUR_MS },
  { name: 'Helen Whitcombe', sex: 'FEMALE', from: 'GB', illness: influenza, celsius: 38.2, agoMs: minutes(9), post: AIRPORT },
  { name: 'Pieter Vosloo', sex: 'MALE', from: 'ZA', illness: cold, celsius: 37.2, agoMs: minutes(22), post: AIRPORT },
  { name: 'Brigitte Mulongo', sex: 'FEMALE', from: 'CD', illness: cold, celsius: 37.1, agoMs: minutes(26), post: MILLSTREAM },
  { name: 'Yusuf Mtweve', sex: 'MALE', from: 'TZ', illness: malaria, celsius: 38, agoMs: minutes(41), post: GREYWATER },
]

// biome-ignore format: a traveller a line
const CLAIMED: NamedTraveller =
  { name: 'Edwin Mazuba', sex: 'MALE', from: 'TZ', illness: malaria, celsius: 38.1, agoMs: minutes(58) }

// biome-ignore format: a traveller a line
const WITH_PASS: NamedTraveller =
  { name: 'Wanjiku Gathoni', sex: 'FEMALE', from: 'KE', illness: influenza, celsius: 38.3, agoMs: minutes(12) }

/** Their cases are under way, on the phone of the officer named or of the post's examiner. */
// biome-ignore format: a traveller a line
const BEING_EXAMINED: (NamedTraveller & { officerId?: number })[] = [
  { name: 'Tendai Marufu', sex: 'FEMALE', from: 'ZW', illness: measles, celsius: 38.3, agoMs: minutes(81), officerId: COLLEAGUE_ID },
  { name: 'George Kapembwa', sex: 'MALE', from: 'QY', illness: influenza, celsius: 38, agoMs: minutes(197), officerId: 3 },
  { name: 'Mwajuma Ndunguru', sex: 'FEMALE', from: 'TZ', illness: haemorrhagicFever, celsius: 39.1, agoMs: minutes(102), post: GREYWATER },
  { name: 'Arun Venkatesan', sex: 'MALE', from: 'IN', illness: { ...cholera, risk: 'MEDIUM' }, celsius: 37.3, agoMs: minutes(137), post: AIRPORT },
]

// biome-ignore format: a traveller a line
const NOT_BEGUN: NamedTraveller =
  { name: 'Ireen Kasolo', sex: 'FEMALE', from: 'MZ', illness: cold, celsius: 37, agoMs: minutes(46) }

/** Who waits for secondary screening or is in it, at the moment when the world is made. */
export function seedQueue(state: ServerState, now: number) {
  for (const traveller of [...WAITING, CLAIMED]) screen(state, visitOf(traveller, now))
  // Throws if the traveller has no referral, so it can only follow the screening above.
  const { referral } = travellerNamed(state, CLAIMED.name)
  // Claimed six minutes ago, 52 minutes after the screening.
  reviseRow(referral, { assigned_user_id: COLLEAGUE_ID }, now - minutes(6))

  const scan = visitOf(WITH_PASS, now)
  // Takes the time and temperature of the same visit, so that the declaration and the screening
  // cannot disagree.
  const declared = flaggedDeclaration(scan.at, WITH_PASS.celsius)
  const fromPass = {
    device_id: PASS_DEVICE,
    captured_at: serverTime(scan.at),
    traveler_dob: declared.date_of_birth,
    phone_number: declared.phone,
    email: declared.email,
    destination_address_text: declared.in_country_address,
    conveyance_type: declared.conveyance_type,
    conveyance_identifier: declared.conveyance_identifier,
    public_ref: declared.public_ref,
    self_screen_snapshot: declared,
  }
  // The fields from the pass are spread last and win over those of `visitOf`. A new visit is
  // built, so `scan` itself stays unchanged.
  screen(state, { ...scan, screening: { ...scan.screening, ...fromPass } })

  for (const traveller of BEING_EXAMINED) {
    const visit = visitOf(traveller, now)
    const screening = screen(state, visit)
    // The case begins 7 minutes after the screening and is examined at 20. For the traveller of 81
    // minutes ago, that is 74 and 61 minutes ago. An entry younger than 20 minutes would get an
    // examination in the future. Where no officer is named, undefined is passed on.
    const held = beginCase(state, visit, screening, visit.at + minutes(7), traveller.officerId)
    examine(state, visit, screening, held, visit.at + minutes(20))
  }

  // Only the server's own desk leaves a case OPEN; a phone's is in progress from the start.
  const visit = visitOf(NOT_BEGUN, now)
  // With an age of 46 minutes, the case was opened 16 minutes ago; the age has to stay above 30.
  const openedAt = visit.at + minutes(30)
  const held = beginCase(state, visit, screen(state, visit), openedAt, COLLEAGUE_ID)
  // Set afterwards, because a case from `beginCase` is already in progress. It is given the
  // opening time again, so the change does not count as later work on the case.
  updateRow(held, { case_status: 'OPEN' }, openedAt)
}
