/*
 * Invents primary screenings and writes them into the server state. A visit fixes the post, the
 * moment and the source of chance; from these come a person, a journey and a health reading, which
 * are merged with the officer's phone details into one row. The helpers draw from the same chance
 * object one after another, so adding or moving a draw can change what the later ones yield.
 * Fields given by the visit win over invented ones, and an illness leads to a referral as well.
 */
import { APP_CONFIG } from '@/records/appConfig'
import type { PrimaryScreeningPayload } from '@/records/sync/payloads/primaryScreeningPayload'
import { sqlTimestamp } from '@/records/time/timestamps'
import { TENANT } from '../accounts'
import { refer } from '../rows/referrals'
import type { ScreeningFields, ScreeningRow } from '../rows/screenings'
import { insertRow, type ServerState } from '../state'
import type { Chance } from './chance'
import type { Illness } from './data/illnesses'
import { ADDRESSES, AT_HOME, EAST_AFRICAN, FRENCH_SPEAKING, OVERSEAS } from './data/people'
import { CREWS } from './officers'
import { AIRPORT, GREYWATER, MILLSTREAM, NORTHGATE, type PracticePost } from './posts'

/** One traveller's coming to a post. Whatever it does not say is left to its chance. */
export interface Visit {
  post: PracticePost
  /**
   * Milliseconds since the epoch. It becomes the capture time and the time of the row, and the
   * years of birth and expiry are counted from it.
   */
  at: number
  chance: Chance
  /**
   * Its presence does more than cause a referral: the traveller also has a name, a measured
   * temperature and symptoms.
   */
  illness?: Illness
  screening?: Partial<ScreeningFields>
}

export const TIME_ZONE = 'Africa/Maputo'

/**
 * Repeated entries act as weights. Five of the seven entries for NORTHGATE are AT_HOME, so most of
 * its travellers are drawn from that tradition.
 */
const TRADITIONS = {
  [NORTHGATE]: [AT_HOME, AT_HOME, AT_HOME, AT_HOME, AT_HOME, FRENCH_SPEAKING, EAST_AFRICAN],
  [MILLSTREAM]: [AT_HOME, AT_HOME, FRENCH_SPEAKING],
  [GREYWATER]: [AT_HOME, EAST_AFRICAN],
  [AIRPORT]: [AT_HOME, AT_HOME, OVERSEAS, OVERSEAS, EAST_AFRICAN],
}

const DIRECTIONS = ['ENTRY', 'ENTRY', 'ENTRY', 'ENTRY', 'EXIT', 'EXIT', 'TRANSIT'] as const

/** What every push says of the phone that it comes from; each officer has one. */
export function phoneOf(officerId: number) {
  return {
    reference_data_version: APP_CONFIG.REFERENCE_DATA_VER,
    device_id: `practice-phone-${officerId}`,
    app_version: APP_CONFIG.VERSION,
    platform: 'ANDROID',
    record_version: 1,
  } as const
}

/** Screens the traveller of a visit; an ill one is referred. */
export function screen(state: ServerState, visit: Visit): ScreeningRow {
  const { post, at, chance, illness } = visit
  // The officer must belong to the crew of this post, and the same id goes into both the capturing
  // user and the device id.
  const officerId = chance.pick(CREWS[post].screeners)
  // The person comes first because the journey needs the nationality.
  const person = inventPerson(visit)
  const sent = {
    client_uuid: chance.uuid(),
    captured_by_user_id: officerId,
    captured_at: sqlTimestamp(at),
    captured_timezone: TIME_ZONE,
    ...phoneOf(officerId),
    ...person,
    ...inventJourney(visit, person.traveler_nationality_country_code),
    ...inventHealth(visit),
    country_code: TENANT,
    province_code: null,
    pheoc_code: null,
    district_code: null,
    poe_code: post,
  } satisfies PrimaryScreeningPayload
  // The visit's own fields are spread last so that they override the invented ones, including
  // explicit nulls.
  const screening = insertRow(state, 'primary_screenings', { ...sent, ...visit.screening }, at)
  // The referral is made from the inserted row, so the insert has to come first. Its client_uuid
  // is then replaced by one drawn from the visit's chance, which ties the id to the visit.
  if (illness) refer(state, screening, at).client_uuid = chance.uuid()
  return screening
}

function inventPerson({ post, at, chance, illness }: Visit) {
  const tradition = chance.pick(TRADITIONS[post])
  const gender = chance.happens(0.46) ? 'FEMALE' : 'MALE'
  const nationality = chance.pick(tradition.nationalities)
  const name = `${chance.pick(tradition[gender])} ${chance.pick(tradition.families)}`
  const isScanned = chance.happens(0.6)
  // The last draw happens only for a healthy traveller who was not scanned. Of those, 5 in 100
  // stay nameless, which is about 0.4 × 0.05 = 2% of all healthy travellers.
  const hasName = isScanned || illness !== undefined || chance.happens(0.95)
  // Months run from 1 to 9 behind a fixed zero and days from 10 to 28, so the text has two digits
  // in each place and the day exists in every month. A visit in 2026 with years at -30 can give
  // 1996-07-15.
  const dateIn = (years: number) =>
    `${new Date(at).getUTCFullYear() + years}-0${chance.between(1, 9)}-${chance.between(10, 28)}`
  // The argument is worked out before this function drops it, so a manual capture uses up the same
  // draws for document and dates as a scanned one.
  const scanned = <T>(value: T) => (isScanned ? value : null)
  return {
    gender,
    traveler_full_name: hasName ? name : null,
    traveler_nationality_country_code: nationality,
    traveler_dob: scanned(dateIn(-chance.between(17, 66))),
    travel_document_type: scanned('PASSPORT'),
    travel_document_number: scanned(`P${chance.digits(8)}`),
    travel_document_expiry: scanned(dateIn(chance.between(1, 9))),
    travel_document_issuer: null,
    document_check: scanned('VERIFIED'),
    capture_method: isScanned ? 'SCAN' : 'MANUAL',
    capture_seconds: isScanned ? chance.between(14, 45) : chance.between(35, 110),
    autofill_json: null,
  } as const
}

function inventJourney({ post, chance }: Visit, nationality: string) {
  const traveler_direction = chance.pick(DIRECTIONS)
  // A traveller with the tenant's nationality needs some other country to come from; anyone else
  // comes from the country of their nationality. On EXIT the origin is the tenant country instead,
  // and this value goes unused.
  const abroad = nationality === TENANT ? chance.pick(['TZ', 'QY', 'AO', 'ZW']) : nationality
  const isArriving = traveler_direction === 'ENTRY'
  const conveyance_type = post === AIRPORT ? 'AIR' : chance.pick(['LAND', 'LAND', 'FOOT'])
  // A number is drawn for travellers on foot too, but their identifier is stored as null.
  const vehicle =
    conveyance_type === 'AIR' ? `KV${chance.between(201, 209)}` : `BAC ${chance.digits(4)}`
  return {
    traveler_direction,
    traveler_origin_country_code: traveler_direction === 'EXIT' ? TENANT : abroad,
    countries_visited_json: isArriving ? '[]' : null,
    conveyance_type,
    conveyance_identifier: conveyance_type === 'FOOT' ? null : vehicle,
    departure_airport: null,
    email: null,
    phone_number: isArriving && chance.happens(0.85) ? `+1555010${chance.digits(4)}` : null,
    destination_address_text: isArriving ? chance.pick(ADDRESSES) : null,
  }
}

function inventHealth({ chance, illness }: Visit) {
  // Some are warm from the road without being ill, and some are waved through unmeasured.
  const [least, most] = illness?.temperature ?? (chance.happens(0.02) ? [37.5, 37.9] : [36.1, 37.1])
  // The draw is made in whole tenths of a degree: 36.1 to 37.1 becomes 361 to 371, and a draw of
  // 365 gives 36.5. Rounding removes the floating-point error of the multiplication.
  const celsius = chance.between(Math.round(least * 10), Math.round(most * 10)) / 10
  // Value and unit are null together when nothing was measured. That happens to about 7 in 100
  // healthy travellers and to no ill one.
  const isMeasured = illness !== undefined || chance.happens(0.93)
  const reading = chance.happens(0.02) ? inFahrenheit(celsius) : inCelsius(celsius)
  return {
    ...(isMeasured ? reading : { temperature_value: null, temperature_unit: null }),
    symptoms_present: illness ? 1 : 0,
    quick_symptoms_json: illness ? JSON.stringify(illness.chips) : null,
  } as const
}

export function inCelsius(celsius: number) {
  return { temperature_value: celsius, temperature_unit: 'C' } as const
}

export function inFahrenheit(celsius: number) {
  // Multiplying by 18 and adding 320 gives tenths of a degree Fahrenheit, so one rounding leaves
  // one decimal: 36.5 becomes 977 and then 97.7.
  return { temperature_value: Math.round(celsius * 18 + 320) / 10, temperature_unit: 'F' } as const
}
