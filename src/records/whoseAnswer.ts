import { isSent } from './database/serverCopies'
import type { SecondaryCase } from './kinds/secondaryCase'
import { isBlank } from './lists'
import { newClientUuid } from './recordEnvelope'
import { looseText } from './values'

// Each answer of a case belongs to whoever gave it last, knowing the one before. A prefill is nobody's.

/** Who gave an answer that is new to the case. */
export type Giver = 'officer' | 'prefill'

/** By the answer's name: a field, or the code of a symptom, an exposure or a visited country. */
export type Givers = ReadonlyMap<string, Giver>

/** What follows from another answer, or means nothing without it, goes together with it. */
const DECIDED_BY: ReadonlyMap<string, string> = new Map([
  ['traveler_dob', 'traveler_age_years'],
  ['temperature_unit', 'temperature_value'],
  ['fever', 'temperature_value'],
  ['high_fever', 'temperature_value'],
])

export const isUnanswered = (value: unknown) => isBlank(value) || value === 'UNKNOWN'

const CODE_FIELDS = ['symptom_code', 'exposure_code', 'country_code']

/** Of a symptom, an exposure or a visited country. */
export const codeOf = (row: object) =>
  looseText(CODE_FIELDS.map(field => Reflect.get(row, field)).find(Boolean))

/** What the row of any list says of the traveller. */
const ROW_ANSWERS = [
  ...CODE_FIELDS,
  'travel_role',
  'arrival_date',
  'departure_date',
  'is_present',
  'onset_date',
  'response',
  'action_code',
  'is_done',
  'details',
  'disease_code',
  'rank_order',
]

/**
 * What the fields say, however they are kept. Nothing, an empty text and a flag that is not set are
 * the same, and so are 38.2 and "38.20", or a text with and without a blank at its end: phone and
 * server differ there.
 */
export const contentOf = (record: object, fields: readonly string[] = ROW_ANSWERS) =>
  JSON.stringify(
    fields.map(field => {
      const text = looseText(Reflect.get(record, field) || '').trim()
      return /^\d+\.\d+$/.test(text) ? Number(text).toString() : text
    }),
  )

export const contentOfRows = (rows: readonly object[]) =>
  rows
    .map(row => contentOf(row))
    .sort()
    .join()

/** Tells of each answer whether the givers' stands, or the one that `others` hold. */
export function judgeAnswers(givers: Givers, others: object, otherRows: readonly object[]) {
  const codes = new Set(otherRows.map(codeOf))
  const isOpen = (name: string) => isUnanswered(Reflect.get(others, name)) && !codes.has(name)
  return (name: string) => {
    const names = [name, DECIDED_BY.get(name) ?? name]
    const isOfficers = names.some(each => givers.get(each) === 'officer')
    return isOfficers || (givers.get(name) === 'prefill' && names.every(isOpen))
  }
}

export type Judge = ReturnType<typeof judgeAnswers>

/**
 * The rows of one list, each from the side whose answer stands. The own get new keys: a server that
 * counts a case's rows anew gives an earlier key to another answer.
 */
export function joinRows<Own extends object, Other extends object>(
  own: readonly Own[],
  others: readonly Other[],
  stands: Judge,
) {
  return [
    ...own
      .filter(row => stands(codeOf(row)))
      .map(row => ({ ...row, client_uuid: newClientUuid() })),
    ...others.filter(row => !stands(codeOf(row))),
  ]
}

/** The case's note of all that is unsent, once this version has brought these answers. */
export function noteGivers(stored: SecondaryCase, givers: Givers, version: number) {
  const earlier = isSent(stored) ? {} : stored.unsent_answers
  if (!earlier) return undefined
  const given = [...givers].map(([name, giver]) => [
    name,
    giver === 'officer' ? version : (earlier[name] ?? 0),
  ])
  return { ...earlier, ...Object.fromEntries(given) }
}

/** The givers of all that the server does not have yet. */
export function giversOf({ unsent_answers = {}, last_synced_record_version = 0 }: SecondaryCase) {
  return new Map(
    Object.entries(unsent_answers).flatMap(([name, version]): [string, Giver][] => {
      if (version > last_synced_record_version) return [[name, 'officer']]
      return version === 0 ? [[name, 'prefill']] : []
    }),
  )
}
