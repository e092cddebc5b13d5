import { randomUUID } from 'node:crypto'
import { DAY_MS } from '@/records/calendar'
import { sqlTimestamp } from '@/records/timestamps'
import type { ScreeningFields } from '../rows/screenings'
import { insertRow, type ServerState } from '../state'
import { AIRPORT, NORTHGATE } from './posts'

const VISITS: (Partial<ScreeningFields> & { daysAgo: number })[] = [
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
    poe_code: NORTHGATE,
  },
  {
    daysAgo: 40,
    traveler_full_name: 'Thomas Berg',
    traveler_dob: '1968-01-30',
    gender: 'MALE',
    traveler_direction: 'ENTRY',
    traveler_origin_country_code: 'NO',
    phone_number: '+15550100168',
    poe_code: AIRPORT,
  },
]

/** Two travellers whom the capture form knows again. */
export function seedReturningTravellers(state: ServerState, now = Date.now()) {
  for (const { daysAgo, ...visit } of VISITS) {
    const at = now - daysAgo * DAY_MS
    const screening = { ...visit, client_uuid: randomUUID(), captured_at: sqlTimestamp(at) }
    insertRow(state, 'primary_screenings', screening, at)
  }
}
