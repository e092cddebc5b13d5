import type { Flag } from '@/records/kinds/codes'

export const FEVER_FROM_C = 37.5
const HIGH_FEVER_FROM_C = 39

/** The two answers that follow the temperature. A case stores a high fever as "no fever". */
export function feverFlags(celsius: number | null): Record<'fever' | 'high_fever', Flag | null> {
  if (celsius === null) return { fever: null, high_fever: null }
  const isHigh = celsius >= HIGH_FEVER_FROM_C
  return { fever: celsius >= FEVER_FROM_C && !isHigh ? 1 : 0, high_fever: isHigh ? 1 : 0 }
}

export const followsTemperature = (code: string) => code === 'fever' || code === 'high_fever'

/**
 * The symptoms as the engine is to hear them. Its rules ask for `fever`, and its records weigh
 * `high_fever` on top of that: so a high fever goes as `fever` alone, the vitals carry its height.
 */
export function engineSymptoms(answers: readonly { symptom_code: string; is_present: Flag }[]) {
  const answered = (flag: Flag) =>
    answers.filter(row => row.is_present === flag).map(row => row.symptom_code)
  const present = answered(1)
  const absent = answered(0)
  if (!present.includes('high_fever')) return { present, absent, hasHighFever: false }
  const others = (codes: string[]) => codes.filter(code => !followsTemperature(code))
  return { present: ['fever', ...others(present)], absent: others(absent), hasHighFever: true }
}
