import { poeYear } from '../poeClock'
import { collapseBlanks } from '../textMatching'
import { LABEL_PATTERNS } from './data/labelPatterns'
import { MONTH_WORDS } from './data/monthWords'
import { linesBelow } from './labelledValue'

/** A date as a document gives it: month and day are 0 where it leaves them out. */
export interface PrintedDate {
  iso: string
  year: number
  month: number
  day: number
  partial: boolean
}

/** What a date stands for, which tells the century of a two-digit year. */
export type DateKind = 'dob' | 'expiry' | 'any'

/** Dates of issue and the like may lie this far ahead. */
const YEARS_AHEAD = 10

export function expandPrintedYear(twoDigits: number, kind: DateKind): number {
  if (kind === 'expiry') return 2000 + twoDigits
  const latest = (poeYear() % 100) + (kind === 'dob' ? 0 : YEARS_AHEAD)
  return (twoDigits > latest ? 1900 : 2000) + twoDigits
}

const isWithin = (value: number, least: number, most: number) => value >= least && value <= most
const padded = (value: number) => String(value).padStart(2, '0')

/** Tests the ranges only, not the length of the month. */
export function buildPrintedDate(year: number, month: number, day: number): PrintedDate | null {
  if (!isWithin(year, 1900, 2100) || !isWithin(month, 0, 12) || !isWithin(day, 0, 31)) return null
  const iso = `${year}-${padded(month)}-${padded(day)}`
  return { iso, year, month, day, partial: month === 0 || day === 0 }
}

/** The birth date inside an identity number; tests the ranges of month and day only. */
export function looseIsoDate(year: string, month: string, day: string): string | null {
  const isDate = isWithin(Number(month), 1, 12) && isWithin(Number(day), 1, 31)
  return isDate ? `${year}-${month}-${day}` : null
}

const partOf = (text: string) => (text === 'XX' ? 0 : Number(text))

const yearOf = (text: string, kind: DateKind) =>
  text.length === 2 ? expandPrintedYear(Number(text), kind) : Number(text)

const monthOf = (word: string) =>
  MONTH_WORDS.get(word) ?? MONTH_WORDS.get(word.slice(0, 3)) ?? MONTH_WORDS.get(word.slice(0, 4))

interface DateForm {
  pattern: RegExp
  read: (first: string, second: string, third: string, kind: DateKind) => PrintedDate | null
}

const readYearFirst: DateForm['read'] = (year, month, day) =>
  buildPrintedDate(Number(year), partOf(month), partOf(day))

const DATE_FORMS: DateForm[] = [
  {
    // 12 JAN 1990, 12JAN90, 12 JAN/JANV 1990
    pattern:
      /\b(\d{1,2}|XX) ?[/-]? ?([A-ZÉÛÇ]{3,9})(?: ?\/ ?[A-ZÉÛÇ]{3,9})? ?[/-]? ?(\d{4}|\d{2})\b/,
    read(day, word, year, kind) {
      const month = monthOf(word)
      return month ? buildPrintedDate(yearOf(year, kind), month, partOf(day)) : null
    },
  },
  { pattern: /\b(\d{4})[/.-](\d{1,2}|XX)[/.-](\d{1,2}|XX)\b/, read: readYearFirst },
  {
    // The day stands first, unless only the month can.
    pattern: /\b(\d{1,2}|XX)[/.-](\d{1,2}|XX)[/.-](\d{4}|\d{2})\b/,
    read(first, second, year, kind) {
      const [day, month] = partOf(second) > 12 ? [second, first] : [first, second]
      return buildPrintedDate(yearOf(year, kind), partOf(month), partOf(day))
    },
  },
  { pattern: /\b((?:19|20)\d{2})(\d{2})(\d{2})\b/, read: readYearFirst },
]

/** The date in a printed text; each form is tried on its first occurrence only. */
export function parsePrintedDate(
  text: string | null | undefined,
  kind: DateKind = 'any',
): PrintedDate | null {
  const prepared = collapseBlanks((text ?? '').toUpperCase().replace(/[,;]/g, ' '))
  for (const { pattern, read } of DATE_FORMS) {
    const [, first, second, third] = pattern.exec(prepared) ?? []
    const date = first && second && third ? read(first, second, third, kind) : null
    if (date) return date
  }
  return null
}

/** The last day of a span, or else the only date: of two without a span, either may be meant. */
export function parseExpiryDate(text: string): PrintedDate | null {
  const days = text.split(/\s[-–]\s|\s(?:to|au|até|a|hadi)\s/i)
  const isUnclear = days.some(day => (day.match(/\d[/.-]\d{1,2}[/.-]\d/g) ?? []).length > 1)
  return isUnclear
    ? null
    : (days.flatMap(day => parsePrintedDate(day, 'expiry') ?? []).at(-1) ?? null)
}

const parseDateOf = (kind: DateKind, text: string) =>
  kind === 'expiry' ? parseExpiryDate(text) : parsePrintedDate(text, kind)

const { dob, expiry, issue } = LABEL_PATTERNS
const LABEL_OF_KIND = { dob, expiry, any: issue }
const isDateLabel = (folded: string) =>
  /\bDATE\b/.test(folded) || Object.values(LABEL_OF_KIND).some(label => label.test(folded))

/** Up to the label of another date. */
function beforeOtherLabel(folded: string, kind: DateKind): string {
  const others = Object.values(LABEL_OF_KIND).filter(label => label !== LABEL_OF_KIND[kind])
  const starts = others.map(label => folded.search(label)).filter(start => start >= 0)
  return folded.slice(0, Math.min(folded.length, ...starts))
}

/** Of the dates below labels that stand side by side: the birth is the first, the expiry the last. */
function dateBelow(foldedLines: readonly string[], index: number, kind: DateKind) {
  const { labels, values } = linesBelow(foldedLines, index)
  const dates = values
    .flatMap(text => parseDateOf(kind, text) ?? [])
    .sort((a, b) => (a.iso < b.iso ? -1 : 1))
  const others = labels.filter(text => isDateLabel(text) && !LABEL_OF_KIND[kind].test(text))
  // One that could not be read may be this one.
  if (dates.length <= others.length) return undefined
  return kind === 'expiry' ? dates.at(-1) : dates[0]
}

/** The date that belongs to a label: behind it, before it, or up to two lines below. */
export function findLabelledDate(
  foldedLines: readonly string[],
  label: RegExp,
  kind: DateKind,
): PrintedDate | null {
  for (const [index, line] of foldedLines.entries()) {
    const match = label.exec(line)
    if (!match) continue
    const before = line.slice(0, match.index)
    const behind = line.slice(match.index + match[0].length)
    const date =
      parseDateOf(kind, beforeOtherLabel(behind, kind)) ??
      (isDateLabel(before) ? null : parseDateOf(kind, before)) ??
      dateBelow(foldedLines, index, kind)
    if (date) return date
  }
  return null
}
