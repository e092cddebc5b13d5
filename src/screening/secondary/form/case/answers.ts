import { isRecord } from '@/records/guards'

/** The form's answers by their kind and then their own key. One that is missing is not given. */
export type Answers = Record<string, Record<string, unknown>>

/** Names one answer, such as "symptoms.cough". */
export type AnswerPath = `${string}.${string}`

export const asRecord = (value: unknown) => (isRecord(value) ? value : {})

/** Nothing, an empty text, or a box that is not ticked. */
const isGap = (answer: unknown) => (answer ?? '') === '' || answer === false

export const isSameAnswer = (one: unknown, other: unknown) =>
  JSON.stringify(one ?? null) === JSON.stringify(other ?? null)

function answerAt(answers: unknown, path: AnswerPath) {
  const [kind = '', key = ''] = path.split('.')
  return asRecord(asRecord(answers)[kind])[key]
}

/** The answers that were given, changed or taken back in between. */
export function changedPaths(before: Answers, after: Answers): AnswerPath[] {
  return Object.entries(after).flatMap(([kind, given]) =>
    Object.keys({ ...before[kind], ...given })
      .filter(key => !isSameAnswer(before[kind]?.[key], given[key]))
      .map((key): AnswerPath => `${kind}.${key}`),
  )
}

export const fillsGap = (path: AnswerPath, given: unknown, shown: Answers) =>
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
 * Whether a colleague has answered the same in another way: the case holds neither what it held
 * when the draft was written, nor what the draft makes of it.
 */
export function isOverruled(path: AnswerPath, draft: Record<string, unknown>, stored: Answers) {
  const decisive = decidedBy(path)
  const now = answerAt(stored, decisive)
  return [draft.stored, draft].every(known => !isSameAnswer(now, answerAt(known, decisive)))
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
