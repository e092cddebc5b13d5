/*
 * Puts a fixed list of past visits into the practice state. Each entry holds its age in days and
 * its post apart from its screening fields, and those fields are laid over whatever the shared
 * screening step invents for the same traveller.
 */
import { DAY_MS } from '@/records/time/calendar'
import type { ScreeningFields } from '../rows/screenings'
import type { ServerState } from '../state'
import { Chance } from './chance'
import { AIRPORT, NORTHGATE, type PracticePost } from './posts'
import { screen } from './screenings'

/**
 * A null written here counts as a value and replaces the invented one, while a field left out
 * keeps its invention. Thomas Berg therefore has no document number even when his chance makes him
 * a scanned traveller.
 */
const VISITS: (Partial<ScreeningFields> & { daysAgo: number; post: PracticePost })[] = [
  {
    daysAgo: 6,
    traveler_full_name: 'Amina Diallo',
    traveler_dob: '1992-08-17',
    gender: 'FEMALE',
    travel_document_number: 'VS7730041',
    traveler_nationality_country_code: 'SN',
    traveler_direction: 'ENTRY',
    traveler_origin_country_code: 'CD',
    email: 'amina.diallo@travel.example',
    phone_number: '+15550100141',
    destination_address_text: 'Riverside Lodge, Northgate',
    post: NORTHGATE,
  },
  {
    daysAgo: 40,
    traveler_full_name: 'Thomas Berg',
    traveler_dob: '1968-01-30',
    gender: 'MALE',
    travel_document_number: null,
    traveler_nationality_country_code: 'NO',
    destination_address_text: null,
    traveler_direction: 'ENTRY',
    traveler_origin_country_code: 'NO',
    phone_number: '+15550100168',
    post: AIRPORT,
  },
]

/** Two travellers whom the capture form knows again. */
export function seedReturningTravellers(state: ServerState, now = Date.now()) {
  for (const { daysAgo, post, ...screening } of VISITS) {
    // The chance is made from the name alone, so neither the clock nor the place in the list
    // enters into it.
    const chance = new Chance(String(screening.traveler_full_name))
    screen(state, { post, at: now - daysAgo * DAY_MS, chance, screening })
  }
}
