import { isRecord } from '@/records/guards'
import type { CaseChange } from './caseWrites'

/** The form's answers by their kind and then their own key. One that is missing is not given. */
export type Answers = Record<string, Record<string, unknown>>

/** An answer that the stored case does not have yet. */
export interface UnsavedAnswer {
  /** What the form has shown beneath it: no colleague's word on the officer's. */
  known: readonly unknown[]
  officerId: string
  officer: string
  /** What another officer had entered there, unsaved: it comes back when this answer is discarded. */
  over?: { given: unknown; by: UnsavedAnswer }
}

/** Names one answer, such as "symptoms.cough". */
export type AnswerPath = `${string}.${string}`

export const asRecord = (value: unknown) => (isRecord(value) ? value : {})

/** Nothing, an empty text, or a box that is not ticked. */
const isGap = (answer: unknown) => (answer ?? '') === '' || answer === false

export const isSameAnswer = (one: unknown, other: unknown) =>
  JSON.stringify(one ?? null) === JSON.stringify(other ?? null)

export function answerAt(answers: unknown, path: AnswerPath) {
  const [kind = '', key = ''] = path.split('.')
  return asRecord(asRecord(answers)[kind])[key]
}

export function withAnswer(answers: Answers, path: AnswerPath, answer: unknown): Answers {
  const [kind = '', key = ''] = path.split('.')
  return { ...answers, [kind]: { ...answers[kind], [key]: answer } }
}

/** The answers that were given, changed or taken back in between. */
export function changedPaths(before: Answers, after: Answers): AnswerPath[] {
  return Object.entries(after).flatMap(([kind, given]) =>
    Object.keys({ ...before[kind], ...given })
      .filter(key => !isSameAnswer(before[kind]?.[key], given[key]))
      .map((key): AnswerPath => `${kind}.${key}`),
  )
}

export const fillsGap = (path: AnswerPath, given: Answers, shown: Answers) =>
  isGap(answerAt(shown, path)) && !isGap(answerAt(given, path))

/** What follows from another answer is kept or given up together with it. */
const DECIDED_BY: ReadonlyMap<AnswerPath, AnswerPath> = new Map([
  ['profile.traveler_dob', 'profile.traveler_age_years'],
  ['profile._birth_year', 'profile.traveler_age_years'],
  ['profile._age_months', 'profile.traveler_age_years'],
  ['symptoms.fever', 'vitals.temperature_value'],
  ['symptoms.high_fever', 'vitals.temperature_value'],
])

export const decidedBy = (path: AnswerPath) => DECIDED_BY.get(path) ?? path

/**
 * Whether a colleague has answered the same in another way: the case holds neither what the form
 * showed before the officer's answer, nor that answer.
 */
export function isOverruled(
  path: AnswerPath,
  unsaved: ReadonlyMap<AnswerPath, UnsavedAnswer>,
  own: Answers,
  stored: Answers,
) {
  const decisive = decidedBy(path)
  const now = answerAt(stored, decisive)
  const known = [...(unsaved.get(decisive)?.known ?? []), answerAt(own, decisive)]
  return !isGap(now) && !known.some(answer => isSameAnswer(now, answer))
}

const hasAny = (answers = {}) => Object.keys(answers).length > 0

/**
 * The first three steps, by the rows that each of them saves, with the kinds of its answers. All
 * other answers are stored by filing alone.
 */
export const SAVED_STEPS = [
  {
    rows: 'travel',
    kinds: ['profile', 'travel'],
    isIn: ({ profile }: Answers) => !isGap(profile?.traveler_nationality_country_code),
  },
  {
    rows: 'symptoms',
    kinds: ['vitals', 'symptoms'],
    isIn: ({ symptoms }: Answers) => hasAny(symptoms),
  },
  {
    rows: 'exposures',
    kinds: ['exposures'],
    isIn: ({ exposures }: Answers) => hasAny(exposures),
  },
] as const

/** Whether this change to the stored case brings the answer. */
export function isSavedBy({ fields, rows = {} }: CaseChange, path: AnswerPath) {
  const step = SAVED_STEPS.find(({ kinds }) => kinds.some(kind => path.startsWith(`${kind}.`)))
  return step ? Boolean(rows[step.rows]) : nameOnCase(path) in fields
}

/** By which the case notes who gave the answer. */
export const nameOnCase = (path: AnswerPath) => path.replace(/^\w+\./, '').replace('_input', '')
