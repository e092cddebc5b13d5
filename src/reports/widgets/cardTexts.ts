import { t } from '@/shell/language/translate'
import type { Explanation } from './explanation'

/** All that a chart card and its explain sheet say, in English. */
export interface CardTexts {
  title: string
  question?: string
  subtitle?: string
  what: string
  how: string
  action: string
  columns: readonly string[]
  source: string
}

/** The properties of a `ChartCard` in the display language; `rows` are the data behind its chart. */
export function shownCard(texts: CardTexts, rows: Explanation['rows']) {
  const { title, question, subtitle, what, how, action, columns, source } = texts
  return {
    title: t(title),
    question: t(question),
    subtitle: t(subtitle),
    explanation: {
      what: t(what),
      how: t(how),
      action: t(action),
      columns: columns.map(column => t(column)),
      rows,
      source: t(source),
    },
  }
}

export function shownOptions<Value>(options: readonly { value: Value; label: string }[]) {
  return options.map(({ value, label }) => ({ value, label: t(label) }))
}

/** The rows of an explain sheet for a list of shares. */
export const shareRows = (rows: readonly { label: string; count: number; pct: number }[]) =>
  rows.map(({ label, count, pct }) => [label, count, `${pct}%`])
