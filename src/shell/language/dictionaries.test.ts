/*
 * Compares the French and Portuguese dictionaries with the texts that stand in the source code.
 * The sources are read as plain text, and regular expressions pick out the strings handed to `t`,
 * `tf` and `tn` and those in tables named in capitals. Texts that come from data are added by
 * calling the code that supplies them. A shown text must have an entry, whereas an entry is
 * justified by any string literal in the sources, so the two directions use different sets.
 */
import { describe, expect, it } from 'vitest'
import { createDiseaseCatalogue } from '@/engine/diseaseCatalogue'
import { CASE_ENUMS } from '@/records/caseFields'
import countries from '@/reference/data/countries.json'
import { countryName } from '@/screening/primary/journey/countryOptions'
import {
  CLOSE_WITHOUT_SCREENING_REASONS,
  closeReasonText,
} from '@/screening/secondary/closeWithoutScreening'
import { SYNDROME_CATALOGUE } from '@/screening/secondary/form/data/syndromes'
import { dispositionLabel } from '@/screening/secondary/labels'
import { MODEL_CATALOGUE } from '@/settings/models/data/modelCatalogue'
import { bundledHelpContent } from '@/shell/help/helpContent'
import { sentenceCase } from '@/shell/wording'
import { files as fr } from './data/fr'
import { files as pt } from './data/pt'

/**
 * Tests are left out, or a text that stands only in a test would count as used.
 */
const files = import.meta.glob<string>(['/src/**/*.{ts,vue}', '!**/{testing*,*.test.ts}'], {
  query: '?raw',
  import: 'default',
  eager: true,
})

/**
 * Constants in capitals hold the tables of words. One that is shown to nobody or always in English
 * has `@english` in its comment; `@englishFile` says so of all tables of a file.
 */
const ENGLISH_TABLE = /@english\b/
const ENGLISH_FILE = /@englishFile\b/
/** Data and what works behind the screens speak English, but for a file that says `@translated`. */
const BEHIND_THE_SCREENS = /^\/src\/(recognition|reference|engine\/(?!catalogue))|\/data\//
const TRANSLATED_FILE = /@translated\b/

/**
 * The third group catches a colon right behind the string, which marks it as an object key.
 */
const STRING = /(?:'((?:[^'\\\n]|\\.)*)'|"((?:[^"\\\n]|\\.)*)")(:)?/g
/**
 * One argument of a call. Strings and brackets, up to two levels deep, are taken whole, so a comma
 * inside them does not end the argument.
 */
const ARGUMENT = String.raw`(?:'(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*"|\((?:[^()]|\([^()]*\))*\)|[^()'",])*`
/** The first argument of `t` and `tf`, the second and third of `tn`. */
const TRANSLATED = new RegExp(
  String.raw`\btf?\((${ARGUMENT})[,)]|\btn\(${ARGUMENT},(${ARGUMENT},${ARGUMENT})[,)]`,
  'g',
)
/** Long texts are written in pieces. */
const PIECES = /'\s*\+\s*'/g
/** Chooses between texts, and is none itself. */
const CHOICE = /[!=]== '[^']*'|\[[^\]]*\]/g
const COMMENT = /^\s*(\/\/|\/?\*).*$/gm
const NEXT_STATEMENT = /\n(?=[^\s\])}])/
const TABLE = /^(?:export )?const [A-Z][A-Z\d_]+\b/
/** A capitalised word, several words or a value with its unit: no code, style or drawing. */
const TEXT = /^\p{Lu}\p{Ll}{2,}$|[\p{L}}][,.)]? (?:[·—&+] )?\p{L}/u

const allSources = Object.values(files).map(code => code.replace(PIECES, ''))
const sources = Object.entries(files)
  .filter(([path, code]) => !BEHIND_THE_SCREENS.test(path) || TRANSLATED_FILE.test(code))
  .map(([, code]) => code.replace(PIECES, ''))

function stringsIn(code: string) {
  // Keys are dropped and escapes undone, because the dictionaries hold the text as it is shown.
  return [...code.matchAll(STRING)]
    .filter(([, , , isKey]) => !isKey)
    .map(([, single, double]) => (single ?? double ?? '').replace(/\\(.)/g, '$1'))
}

function translatedIn(code: string) {
  // For `tn` both forms are caught together and then separated by `stringsIn`. Taking out the
  // choices leaves "Yes" and "No" of `t(kind === 'a' ? 'Yes' : 'No')`, without the "a".
  return [...code.matchAll(TRANSLATED)].flatMap(([, first, counted]) =>
    stringsIn((first ?? counted ?? '').replace(CHOICE, '')).filter(text => text !== ''),
  )
}

function tabledIn(code: string) {
  if (ENGLISH_FILE.test(code)) return []
  return code
    .split(NEXT_STATEMENT)
    .filter((statement, at, all) => TABLE.test(statement) && !ENGLISH_TABLE.test(all[at - 1] ?? ''))
    .flatMap(statement => stringsIn(statement.replace(COMMENT, '')).filter(isText))
}

/**
 * "Open" and "Not now" pass, but a single word in capitals such as "HIGH" does not, which is why
 * such words are listed by hand below.
 */
const isText = (text: string) => TEXT.test(text)

/**
 * Texts that are kept in data or put together by functions, where the patterns above do not find
 * them. An empty threshold becomes an empty list and so disappears.
 */
const fromData = [
  ...bundledHelpContent('welcome-guides').sections.flatMap(guide => [
    guide.title,
    guide.description,
  ]),
  ...bundledHelpContent('capabilities-help').sections.flatMap(help => [
    help.title,
    help.description,
    ...help.howTo,
    ...help.troubleshoot.flatMap(({ q, a }) => [q, a]),
  ]),
  ...MODEL_CATALOGUE.filter(model => !model.__test_fixture).map(({ label }) => label),
  ...countries.flatMap(({ code2, name }) => [name, countryName(code2, [{ code: code2, name }])]),
  ...createDiseaseCatalogue().diseases.flatMap(disease =>
    [disease.name, disease.alert_threshold, disease.epidemic_threshold].flatMap(text => text || []),
  ),
  ...[...SYNDROME_CATALOGUE.keys(), 'URGENT', 'NON_URGENT', 'EMERGENCY'].map(sentenceCase),
  ...CASE_ENUMS.final_disposition.map(dispositionLabel),
  ...CLOSE_WITHOUT_SCREENING_REASONS.map(({ code }) => closeReasonText(code)),
  ...['skin_rash', 'weakness_malaise'].map(sentenceCase),
  ...['CRITICAL', 'VERY HIGH', 'HIGH', 'MODERATE', 'MEDIUM', 'LOW', 'MINIMAL'],
]

const shown = new Set([...sources.flatMap(translatedIn), ...sources.flatMap(tabledIn), ...fromData])
/**
 * Includes the files behind the screens, so an entry may also be justified by a string there.
 */
const written = new Set([...shown, ...allSources.flatMap(stringsIn)])

/**
 * Sorted, because a translation may need its placeholders in another order.
 */
const placeholders = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join()
const isTrimmed = (text: string) => text === text.trim()

describe.each(Object.entries({ fr, pt }))('the dictionary %s', (_, subsystems) => {
  // The list keeps a text that stands in several files, while the map keeps its last translation.
  // The difference between them reveals two translations of one text.
  const entries = Object.values(subsystems).flatMap(file => Object.entries(file))
  const dictionary = new Map(entries)

  it('has every text of the screens', () => {
    expect([...shown].filter(text => !dictionary.has(text))).toEqual([])
  })

  it('has no text that stands nowhere', () => {
    expect([...dictionary.keys()].filter(text => !written.has(text))).toEqual([])
  })

  it('translates each text in one way', () => {
    expect(entries.filter(([english, text]) => dictionary.get(english) !== text)).toEqual([])
  })

  it('keeps placeholders, and punctuation with its word', () => {
    const isFaulty = ([english, text]: [string, string]) =>
      placeholders(english) !== placeholders(text) || !isTrimmed(text) || / [:;?!»%]|« /.test(text)
    expect(entries.filter(isFaulty)).toEqual([])
  })
})
