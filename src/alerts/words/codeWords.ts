import { t, tKnown } from '@/shell/language/translate'
import { sentenceCase, upperKey } from '@/shell/wording'

// All of `words/` answers in the display language: never pass its texts through `t` again.

export type LabelTable = Readonly<Record<string, string>>

/** "LOST_TO_FOLLOWUP" as "Lost to followup"; empty without a code. */
export function humaniseCode(code: unknown) {
  return sentenceCase(String(code ?? '').replace(/[_\s]+/g, ' '))
}

/** A code as words, in the display language where it has them. */
export const codeText = (code: unknown) => tKnown(humaniseCode(code))

/** The row of a code in a table of English words; empty when there is none. */
export function labelIn(table: LabelTable, code: unknown) {
  const key = upperKey(code)
  return Object.hasOwn(table, key) ? t(table[key]) : ''
}

/** The row of a code, else the code itself as words. */
export function labelOrWords(table: LabelTable, code: unknown) {
  return labelIn(table, code) || codeText(code)
}

/** "VHF" and "IDSR AHF HIGH" do; "COVID-19" and "H5N1" do not. */
export function looksLikeCode(text: string) {
  return /^[A-Z0-9]+(?:[_ ][A-Z0-9]+)*$/.test(text.trim()) && /[A-Z]{3}/.test(text)
}
