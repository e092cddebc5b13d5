import { insertRow, type ServerState } from '../state'

/** Reference, document, nationality and birthday; the last two are of one traveller. */
const PASSES = [
  ['QVH7K2M9PXT4RC', 'QP4410027', 'FRA', '1987-11-03'],
  ['QVB3N8W5DYJ6FG', 'QP5520038', 'DEU', '1979-04-21'],
  ['QVR9C4E7TKH2ZM', 'QP5520038', 'DEU', '1979-04-21'],
]

/** Self-screenings that travellers have filled in before their journey. */
export function seedPasses(state: ServerState) {
  for (const [public_ref, document_number, nationality, date_of_birth] of PASSES) {
    insertRow(state, 'self_screenings', { public_ref, document_number, nationality, date_of_birth })
  }
}
