/*
 * Issues self-screening passes of three kinds: named ones from the data, invented unused or
 * expired ones, and used ones that belong to arrivals already in the state. The first two kinds
 * are turned into a declaration from a short description of traveller and answers; a used pass
 * takes its declaration from the screening row. The arrivals must therefore be seeded first. One
 * source of chance is shared by the invented passes and the used tokens, so the order of the draws
 * decides what comes out.
 */
import type { SelfScreenDeclaration } from '@/records/kinds/selfScreenDeclaration'
import { DAY_MS } from '@/records/time/calendar'
import { issuePass } from '../rows/passes'
import { capturedAt, isVoided, type ScreeningRow } from '../rows/screenings'
import { rowsOf, type ServerState } from '../state'
import { HOUR_MS, MINUTE_MS, serverTime } from '../time'
import { Chance } from './chance'
import {
  COUGHING,
  FEVERISH,
  FROM_OUTBREAK,
  NAMED_PASSES,
  type NamedPass,
  WELL,
} from './data/passes'
import { ADDRESSES, AT_HOME, EAST_AFRICAN, FRENCH_SPEAKING, OVERSEAS } from './data/people'
import { AIRPORT, MILLSTREAM, NORTHGATE } from './posts'

const UNUSED_PASSES = 40
const USED_PASSES = 20
/**
 * Leaves out I, L, O, 0 and 1, which are easily misread.
 */
const REFERENCE_SYMBOLS = [...'ABCDEFGHJKMNPQRSTUVWXYZ23456789']
/**
 * Repetition is weight: five picks in seven fall on Northgate.
 */
const POSTS = [NORTHGATE, NORTHGATE, NORTHGATE, NORTHGATE, NORTHGATE, MILLSTREAM, AIRPORT]
/**
 * Weighted in the same way: six in ten are well, two cough, and the other two kinds come up once
 * in ten.
 */
const ANSWERS = [WELL, WELL, WELL, WELL, WELL, WELL, FROM_OUTBREAK, COUGHING, COUGHING, FEVERISH]

const dateOf = (time: number) => serverTime(time).slice(0, 10)

/** Self-screenings that travellers have filled in before their journey. */
export function seedPasses(state: ServerState, now = Date.now()) {
  const chance = new Chance('passes')
  // The first named pass is 25 minutes old, the second 50, and so on.
  for (const [place, pass] of Object.values(NAMED_PASSES).entries()) {
    issueNamedPass(state, pass, now - (place + 1) * 25 * MINUTE_MS)
  }
  for (let count = 1; count <= UNUSED_PASSES; count += 1) {
    // Passes 31 to 40 are expired. Ages grow by three hours a pass, from 6 hours for the first to
    // 96 for the first expired one and 123 for the last, so the expired ones are also the oldest.
    const pass_status = count > 30 ? 'EXPIRED' : 'ISSUED'
    const stranger = { ...inventPass(chance), pass_status, is_masked: count % 9 === 0 } as const
    issueNamedPass(state, stranger, now - (count + 1) * 3 * HOUR_MS)
  }

  const arrived = rowsOf(state, 'primary_screenings').filter(
    row => row.poe_code === NORTHGATE && row.traveler_direction === 'ENTRY' && !isVoided(row),
  )
  const well = arrived.filter(row => row.traveler_full_name && !row.symptoms_present)
  // Takes every fifth of the well arrivals, then at most the last 20 of those. Arrivals that carry
  // a snapshot are added below, whatever their symptoms.
  const used = well.filter((_, place) => place % 5 === 0).slice(-USED_PASSES)
  for (const screening of [...used, ...arrived.filter(row => row.self_screen_snapshot)]) {
    issueUsedPass(state, screening, inventToken(chance, screening.public_ref))
  }
}

/** Issues a pass for the practice post, unless it names another. */
export function issueNamedPass(state: ServerState, pass: NamedPass, at = Date.now()) {
  // What is left in `fields`, such as the token, post and status, goes to `issuePass` as it is. It
  // is spread after the default post so that the pass's own post wins.
  const { name, sex, born, nationality, answers, ...fields } = pass
  const declared = { ...travellerOf(pass, at), ...healthOf(pass, at) }
  const suspected_diseases = answers.suspected ?? []
  return issuePass(state, { poe_code: NORTHGATE, ...fields, declared, suspected_diseases }, at)
}

/** The pass that a traveller who has been screened came with. */
function issueUsedPass(state: ServerState, screening: ScreeningRow, token: string) {
  const arrival = capturedAt(screening)
  // A stored snapshot is what the traveller really declared; without one, a minimal declaration is
  // put together from the row, so that pass and screening agree.
  const declared = screening.self_screen_snapshot ?? {
    traveller_full_name: screening.traveler_full_name ?? null,
    sex: screening.gender ?? null,
    nationality_country_code: screening.traveler_nationality_country_code ?? null,
    from_country_code: screening.traveler_origin_country_code ?? null,
    expected_arrival_date: dateOf(arrival),
  }
  const use = {
    pass_status: 'USED',
    primary_screening_id: screening.id,
    used_at: serverTime(arrival),
    used_by_user_id: screening.captured_by_user_id,
  } as const
  // Issued 14 hours before the arrival, in line with `flaggedDeclaration`.
  issuePass(state, { token, poe_code: NORTHGATE, declared, ...use }, arrival - 14 * HOUR_MS)
}

function inventToken(chance: Chance, reference?: string) {
  // Drawn even when a reference is given, so that the later draws do not depend on it.
  const symbols = Array.from({ length: 12 }, () => chance.pick(REFERENCE_SYMBOLS)).join('')
  // A screening's own reference is reused, which ties the pass to it. Otherwise it is QV and 12
  // symbols, 14 characters in all. The part after the dot is the last 24 of the 32 hex digits of a
  // UUID.
  return `${reference ?? `QV${symbols}`}.${chance.uuid().replaceAll('-', '').slice(-24)}`
}

function inventPass(chance: Chance): NamedPass {
  const tradition = chance.pick([AT_HOME, AT_HOME, FRENCH_SPEAKING, EAST_AFRICAN, OVERSEAS])
  const sex = chance.pick(['FEMALE', 'MALE'] as const)
  // The property order is the draw order. In the birth date, a single-digit month follows a fixed
  // 0 and the day runs from 10 to 28, so the text is always a valid date.
  return {
    token: inventToken(chance),
    name: `${chance.pick(tradition[sex])} ${chance.pick(tradition.families)}`,
    sex,
    born: `${chance.between(1958, 2005)}-0${chance.between(1, 9)}-${chance.between(10, 28)}`,
    nationality: chance.pick(tradition.nationalities),
    answers: chance.pick(ANSWERS),
    poe_code: chance.pick(POSTS),
  }
}

function travellerOf(pass: NamedPass, at: number): Partial<SelfScreenDeclaration> {
  const { token, name, sex, born, nationality } = pass
  // Seeded with the token, so the details belong to the pass and take no draws from the shared
  // chance.
  const chance = new Chance(token)
  // Only the first two words count; a third would be dropped from the given and family names.
  const [given = '', family = ''] = name.split(' ')
  // Made up whether or not the child travels along, and used for about three passes in ten.
  const child = { full_name: `${chance.pick(AT_HOME.FEMALE)} ${family}`, relationship: 'Daughter' }
  const companions = chance.happens(0.3) ? [{ ...child, age_years: chance.between(0, 9) }] : []
  return {
    traveller_full_name: name,
    traveller_given_name: given,
    traveller_family_name: family,
    sex,
    date_of_birth: born,
    age_years: Math.floor((at - Date.parse(born)) / (365.25 * DAY_MS)),
    nationality_country_code: nationality,
    travel_document_type: 'PASSPORT',
    phone: `+1555010${chance.digits(4)}`,
    email: `${family.toLowerCase()}@travel.example`,
    in_country_address: chance.pick(ADDRESSES),
    emergency_contact_name: `${chance.pick(AT_HOME.MALE)} ${family}`,
    emergency_contact_phone: `+1555010${chance.digits(4)}`,
    from_country_code: nationality === 'QV' ? 'TZ' : nationality,
    conveyance_type: pass.poe_code === AIRPORT ? 'AIR' : 'LAND',
    conveyance_identifier: pass.poe_code === AIRPORT ? 'KQ 724' : `BAC ${chance.digits(4)}`,
    travelling_alone: companions.length === 0,
    companions,
    expected_arrival_date: dateOf(at + (pass.pass_status === 'EXPIRED' ? 0 : DAY_MS)),
  }
}

function healthOf({ answers }: NamedPass, at: number): Partial<SelfScreenDeclaration> {
  const { celsius, symptoms = [], exposures = [], reasons = [], visited = [], risk } = answers
  // Code and label come as pairs. Splitting them in the same order keeps the two lists parallel,
  // index by index.
  const codes = (pairs: typeof reasons) => pairs.map(([code]) => code)
  const labels = (pairs: typeof reasons) => pairs.map(([, label]) => label)
  // Used only when there is a temperature; otherwise the whole field is null.
  const display = `${celsius} °C`
  return {
    visited_country_codes: visited,
    feels_unwell: symptoms.length > 0,
    symptoms: labels(symptoms),
    symptom_codes: codes(symptoms),
    symptom_responses: symptoms.map(([symptom_code]) => ({ symptom_code, is_present: true })),
    symptom_onset_date: symptoms.length > 0 ? dateOf(at - 2 * DAY_MS) : null,
    exposures: labels(exposures),
    exposure_codes: codes(exposures),
    exposure_responses: exposures.map(([exposure_code]) => ({ exposure_code, response: 'YES' })),
    temperature: celsius
      ? { celsius, display, value: celsius, unit: 'C', source: 'declared' }
      : null,
    risk_band: risk ?? 'LOW',
    is_flagged: reasons.length > 0,
    reason_codes: codes(reasons),
    reason_labels: labels(reasons),
  }
}
