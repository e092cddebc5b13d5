import { CASE_ANSWERS } from '@/records/sync/payloads/secondaryCasePayload'
import type { CaseRows } from './caseRows'
import type { CaseChange } from './caseWrites'

const ROW_ANSWERS: { [List in keyof CaseRows]: readonly (keyof CaseRows[List][number])[] } = {
  travel: ['country_code', 'travel_role', 'arrival_date', 'departure_date'],
  symptoms: ['symptom_code', 'is_present', 'onset_date', 'details'],
  exposures: ['exposure_code', 'response', 'details'],
  actions: ['action_code', 'is_done', 'details'],
  suspected: ['disease_code', 'rank_order'],
}

/** Nothing, an empty text and a flag that is not set are the same: phone and server differ there. */
const textOf = (record: object, fields: readonly string[]) =>
  JSON.stringify(fields.map(field => Reflect.get(record, field) || null))

/** What a case says of the traveller, however it is kept and in whichever order. */
function contentOf({ fields, rows = {} }: CaseChange) {
  const lists = Object.entries(ROW_ANSWERS).map(([list, answers]) => {
    const given: readonly object[] = rows[list as keyof CaseRows] ?? []
    return given.map(row => textOf(row, answers)).sort()
  })
  return JSON.stringify([textOf(fields, CASE_ANSWERS), lists])
}

export const isSameContent = (one: CaseChange, other: CaseChange) =>
  contentOf(one) === contentOf(other)
