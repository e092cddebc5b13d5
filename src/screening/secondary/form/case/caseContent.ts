import { CASE_ANSWERS } from '@/records/sync/payloads/secondaryCasePayload'
import { codeOf } from '@/records/whoseAnswer'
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

/** The names of the findings that `known` holds in another way or not at all, or that it alone holds. */
export function newAnswers({ fields, rows = {} }: CaseChange, known: CaseChange) {
  const given = Object.keys(fields).filter(
    field => textOf(fields, [field]) !== textOf(known.fields, [field]),
  )
  const codes = ROW_ANSWERS.flatMap(({ list, answers }) => {
    const [now = [], before = []] = rows[list] ? [rows[list], known.rows?.[list]] : []
    const isIn = (others: readonly object[]) => {
      const texts = new Set(others.map(row => textOf(row, answers)))
      return (row: object) => texts.has(textOf(row, answers))
    }
    const [isKnown, isKept] = [isIn(before), isIn(now)]
    return [...now.filter(row => !isKnown(row)), ...before.filter(row => !isKept(row))].map(codeOf)
  })
  return [...given, ...codes]
}
