import { describe, expect, it } from 'vitest'
import countries from '@/reference/data/countries.json'
import { countryName } from '@/screening/primary/journey/countryOptions'
import { bundledHelpContent } from '@/shell/help/helpContent'
import fr from './data/fr.json'
import pt from './data/pt.json'

const files = import.meta.glob<string>(['/src/**/*.{ts,vue}', '!**/{data,testing*,*.test.ts}'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

/** What works behind the screens speaks English. */
const BEHIND_THE_SCREENS = /^\/src\/(recognition|reference|engine\/(?!catalogue))/

/** Constants in capitals hold the tables of words; these are shown to nobody or always in English. */
const ENGLISH_TABLES = new Set([
  'CATALOGUE',
  'CHANNEL',
  'LANG_NAMES',
  'MISSPELT_DOMAINS',
  'MONTHS',
  'NO_ANSWER',
  'PRIORITY_REASONS',
  'ROUTES',
  'SCREENER_ROUTES',
  'SELECT_OPEN_KEYS',
  'TAXONOMY_MESSAGES',
  'TYPED_INPUTS',
  'UPDATER_NOISE',
  'WHO_SYMPTOM_GROUPS',
])

const STRING = /(?:'((?:[^'\\\n]|\\.)*)'|"((?:[^"\\\n]|\\.)*)")(:)?/g
const FIRST_ARGUMENT = /\bt\(((?:'(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*"|\([^()]*\)|[^()'",])*)[,)]/g
/** Long texts are written in pieces. */
const PIECES = /'\s*\+\s*'/g
/** Chooses between texts, and is none itself. */
const CHOICE = /[!=]== '[^']*'|\[[^\]]*\]/g
const NEXT_STATEMENT = /\n(?=[^\s\])}])/
const TABLE = /^(?:export )?const ([A-Z][A-Z\d_]+)\b/
/** A capitalised word or several words: no code, style or drawing. */
const TEXT = /^\p{Lu}\p{Ll}{2,}$|\p{L}[,.)]? (?:[·—&+] )?\p{L}/u

const sources = Object.entries(files)
  .filter(([path]) => !BEHIND_THE_SCREENS.test(path))
  .map(([, code]) => code.replace(PIECES, ''))

function stringsIn(code: string) {
  return [...code.matchAll(STRING)]
    .filter(([, , , isKey]) => !isKey)
    .map(([, single, double]) => (single ?? double ?? '').replace(/\\(.)/g, '$1'))
}

function translatedIn(code: string) {
  return [...code.matchAll(FIRST_ARGUMENT)].flatMap(([, argument = '']) =>
    stringsIn(argument.replace(CHOICE, '')),
  )
}

function tabledIn(code: string) {
  return code.split(NEXT_STATEMENT).flatMap(statement => {
    const name = TABLE.exec(statement)?.[1]
    return name && !ENGLISH_TABLES.has(name) ? stringsIn(statement).filter(isText) : []
  })
}

const isText = (text: string) => TEXT.test(text)

const fromData = [
  ...bundledHelpContent('welcome-guides').sections.flatMap(guide => [
    guide.title,
    guide.description,
  ]),
  ...countries.map(({ code2, name }) => countryName(code2, [{ code: code2, name }])),
  ...['CRITICAL', 'VERY HIGH', 'HIGH', 'MODERATE', 'MEDIUM', 'LOW', 'MINIMAL'],
]

const shown = new Set([...sources.flatMap(translatedIn), ...sources.flatMap(tabledIn), ...fromData])
const written = new Set([...shown, ...sources.flatMap(stringsIn)])

const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join()
const isTrimmed = (text: string) => text === text.trim()

describe.each(Object.entries({ fr, pt }))('the dictionary %s', (_, dictionary) => {
  it('has every text of the screens, and no other', () => {
    expect([...shown].filter(text => !Object.hasOwn(dictionary, text))).toEqual([])
    expect(Object.keys(dictionary).filter(text => !written.has(text))).toEqual([])
  })

  it('keeps placeholders, and punctuation with its word', () => {
    const isFaulty = ([english, text]: [string, string]) =>
      placeholders(english) !== placeholders(text) || !isTrimmed(text) || / [:;?!»%]|« /.test(text)
    expect(Object.entries(dictionary).filter(isFaulty)).toEqual([])
  })
})
