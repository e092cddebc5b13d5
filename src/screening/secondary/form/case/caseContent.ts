import { CASE_ANSWERS } from '@/records/sync/payloads/secondaryCasePayload'
import { codeOf, contentOf, contentOfRows } from '@/records/whoseAnswer'
import type { CaseChange } from './caseWrites'

const LISTS = ['travel', 'symptoms', 'exposures', 'actions', 'suspected'] as const

/** What a case says of the traveller, however it is kept and in whichever order. */
const contentOfCase = ({ fields, rows = {} }: CaseChange) =>
  [contentOf(fields, CASE_ANSWERS), ...LISTS.map(list => contentOfRows(rows[list] ?? []))].join(';')

export const isSameContent = (one: CaseChange, other: CaseChange) =>
  contentOfCase(one) === contentOfCase(other)

/** The names of the findings that `known` holds in another way or not at all, or that it alone holds. */
export function newAnswers({ fields, rows = {} }: CaseChange, known: CaseChange) {
  const given = Object.keys(fields).filter(
    field => contentOf(fields, [field]) !== contentOf(known.fields, [field]),
  )
  const codes = LISTS.flatMap(list => {
    const [now = [], before = []] = rows[list] ? [rows[list], known.rows?.[list]] : []
    const isIn = (others: readonly object[]) => {
      const contents = new Set(others.map(row => contentOf(row)))
      return (row: object) => contents.has(contentOf(row))
    }
    const [isKnown, isKept] = [isIn(before), isIn(now)]
    return [...now.filter(row => !isKnown(row)), ...before.filter(row => !isKept(row))].map(codeOf)
  })
  return [...given, ...codes]
}
