import { parsePrintedDate } from './printedDate'

const GROUP = /^[A-Z0-9]+(?:[./\\|:_·•’'–—-]+[A-Z0-9]+)*$/
const LONE_SEPARATOR = /^[./\\|_·•–—-]$/

/** Invisible; stands in a text whose number may lack its end or its beginning. */
export const IN_DOUBT = '\u2060'

const FEWEST_CHARACTERS = 5
const MOST_CHARACTERS = 25
/** Two groups of such a length are two numbers, and nothing tells which one is meant. */
export const WHOLE_NUMBER = 8

const isGroup = (word = '') => /\d/.test(word) && GROUP.test(word)
const characters = (text: string) => text.replace(/[^A-Z0-9]/g, '').length

interface DateWords {
  /** How many words it takes. */
  length: number
  /** Without strokes or a month's name it may also be groups of a number. */
  isSure: boolean
}

/** The date that begins with a word. */
function dateAt(words: readonly string[], start: number): DateWords | null {
  const [first = '', second = '', third = ''] = words.slice(start)
  const isWritten = /^\d{1,4}(?:[./-]\d{1,2}[./-]|-?[A-Z]{3,9}-?)\d{1,4}$/.test(first)
  if (isWritten && parsePrintedDate(first)) return { length: 1, isSure: true }
  if (!/^(?:\d{1,2}|\d{4})$/.test(first) || !/^(?:\d{2}|\d{4})$/.test(third)) return null
  const isSure = /^[A-Z]{3,9}$/.test(second)
  if (!isSure && !/^\d{1,2}$/.test(second)) return null
  const date = parsePrintedDate([first, second, third].join(isSure ? ' ' : '/'))
  return date && { length: 3, isSure }
}

/** Whether dates alone follow, up to the next word. */
function isEndedByDate(words: readonly string[], start: number): boolean {
  const date = dateAt(words, start)
  if (!date) return false
  const next = start + date.length
  return date.isSure || !isGroup(words[next]) || isEndedByDate(words, next)
}

/** A number with the letters of its series, which may stand apart at the beginning. */
function withSeries(number: string, words: readonly string[], start: number): string {
  const [letters = '', separator = ''] = words
  if (start === 1 && /^[A-Z]{1,3}$/.test(letters)) return letters + number
  // A sign that also parts its groups is the number's own; before it, M and F are a sex.
  const isOwn = LONE_SEPARATOR.test(separator) && number.includes(separator)
  if (start === 2 && isOwn && /^(?![FMX]$)[A-Z]{1,3}$/.test(letters)) {
    return letters + separator + number
  }
  return number
}

/** The groups of the number that begins with a word. */
function groupsFrom(words: readonly string[], start: number): string[] {
  const groups: string[] = []
  for (let index = start; index < words.length; index += 1) {
    const word = words[index] ?? ''
    const goesOn = isGroup(words[index + 1]) && !isEndedByDate(words, index + 1)
    const isPart = isGroup(word) && !/^[A-Z]{3}/.test(word) && !isEndedByDate(words, index)
    // Behind a number, M and F are a sex.
    const isLetter = /^[A-Z]$/.test(word) && (goesOn || /[^FMX]/.test(word))
    if (index > start && !isPart && !isLetter && !(goesOn && LONE_SEPARATOR.test(word))) break
    groups.push(word)
  }
  return groups
}

/** Whether the groups may be two values, or lack their end. */
function isDoubtful(groups: string[], words: readonly string[], start: number): boolean {
  const startsWithDate = groups.length - 1 === dateAt(words, start)?.length
  const isTwoNumbers = groups.filter(group => characters(group) >= WHOLE_NUMBER).length > 1
  const end = start + groups.length
  const isShortYear = dateAt(words, end)?.isSure === false && words[end + 2]?.length === 2
  const isCut = isShortYear && characters(groups.at(-1) ?? '') < FEWEST_CHARACTERS
  return startsWithDate || isTwoNumbers || isCut
}

/** Each word without the signs around it; what ends a clause stands by itself. */
const wordsOf = (text: string) =>
  text
    .replace(/[,;()]+(?=\s|$)/g, ' , ')
    .trim()
    .split(/\s+/)
    .map(word => word.replace(/^[^\p{L}\d]+(?=.)|(?<=.)[^\p{L}\d]+$/gu, ''))

/**
 * The first number of a labelled text, to its end, whatever parts its groups, and without the date,
 * word or sex behind it. Null when there is none, or when its end is in doubt.
 */
export function printedNumber(text: string): string | null {
  // Of a telephone.
  if (/^\s*\+\d/.test(text) || text.includes(IN_DOUBT)) return null
  const words = wordsOf(text)
  for (let start = 0; start < words.length; start += 1) {
    const date = dateAt(words, start)
    if (date && (date.isSure || isEndedByDate(words, start))) {
      start += date.length - 1
    } else if (isGroup(words[start])) {
      const groups = groupsFrom(words, start)
      const number = withSeries(groups.join(''), words, start)
      const length = characters(number)
      if (length >= FEWEST_CHARACTERS) {
        return length > MOST_CHARACTERS || isDoubtful(groups, words, start) ? null : number
      }
    }
  }
  return null
}
