import { CASE_ANSWERS } from '@/records/sync/payloads/secondaryCasePayload'
import type { CaseChange } from './caseWrites'

const ROW_ANSWERS = [
  { list: 'travel', answers: ['country_code', 'travel_role', 'arrival_date', 'departure_date'] },
  { list: 'symptoms', answers: ['symptom_code', 'is_present', 'onset_date', 'details'] },
  { list: 'exposures', answers: ['exposure_code', 'response', 'details'] },
  { list: 'actions', answers: ['action_code', 'is_done', 'details'] },
  { list: 'suspected', answers: ['disease_code', 'rank_order'] },
] as const

/** Nothing, an empty text and a flag that is not set are the same: phone and server differ there. */
const textOf = (record: object, fields: readonly string[]) =>
  JSON.stringify(fields.map(field => Reflect.get(record, field) || null))

/** What a case says of the traveller, however it is kept and in whichever order. */
function contentOf({ fields, rows = {} }: CaseChange) {
  const lists = ROW_ANSWERS.map(({ list, answers }) =>
    (rows[list] ?? []).map(row => textOf(row, answers)).sort(),
  )
  return JSON.stringify([textOf(fields, CASE_ANSWERS), lists])
}

export const isSameContent = (one: CaseChange, other: CaseChange) =>
  contentOf(one) === contentOf(other)
