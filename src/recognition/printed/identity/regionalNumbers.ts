/*
 * Recognises national identity numbers by each state's printed form and reads from them what they
 * tell of the holder, such as birth date, sex or class. REGIONAL_RULES pairs each state with a
 * finder and the pages it may search; a finder returns null or the number with its points.
 * readRegionalNumber takes the first hit, merges its details into the shared draft and passes the
 * number to setDocumentNumber, or to setPersonalNumber on a passport. It runs right after the
 * headers are read, since the later searches are skipped according to which numbers are already
 * set.
 */
import type { IdentityDraft } from '../../identityDraft'
import { issuerNumberPattern } from '../../mrz/issuerNumberPattern'
import { luhnValid } from '../../numbers/checkDigits'
import { AFRICAN_ID_NUMBER_PATTERNS as FORMS } from '../data/africanIdNumbers'
import { LABEL_PATTERNS } from '../data/labelPatterns'
import { findLabelledValue } from '../labelledValue'
import { expandPrintedYear, looseIsoDate } from '../printedDate'
import { printedNumber } from '../printedNumber'
import type { PrintedPage } from '../printedPage'
import {
  type FoundNumber,
  type PrintedIdentityReading,
  setDocumentNumber,
  setPersonalNumber,
} from './printedReading'

/** A number with what it tells of its holder. */
interface RegionalNumber
  extends Omit<FoundNumber, 'state'>,
    Partial<Pick<IdentityDraft, 'dateOfBirth' | 'sex' | 'checks' | 'extra'>> {}

interface RegionalRule {
  /**
   * Offered as the issuer, but a state from the headers stays; it also becomes `citizenOf` when
   * the number's class is a citizen's.
   */
  state: string
  /** On whose pages the number is sought: the plainer its form, the fewer. */
  pages: 'own' | 'own-or-unnamed' | 'all'
  /**
   * Null lets the next rule try. Any number returned ends the search, even one whose check failed.
   */
  find: (page: PrintedPage) => RegionalNumber | null
}

const isPassport = ({ kind }: PrintedPage) => kind?.category === 'passport'

/** As printed, else with its groups closed up. */
const findDigits = ({ upper, digitsJoined }: PrintedPage, form: RegExp) =>
  (form.exec(upper) ?? form.exec(digitsJoined))?.[0]

/** For a number that tells nothing of its holder. */
const plain = (number: string | undefined, label: string, points: number) =>
  number ? { number, label, points } : null

/**
 * Two digits need a century, chosen here as for a birth: 85 gives 1985.
 */
const birthYear = (twoDigits: string) => String(expandPrintedYear(Number(twoDigits), 'dob'))

/** Of a number that begins with YYMMDD. */
const leadingBirthDate = (number: string) =>
  looseIsoDate(birthYear(number.slice(0, 2)), number.slice(2, 4), number.slice(4, 6))

/**
 * An index outside the list, below zero included, takes the last class, so an unlisted digit never
 * counts as a citizen's.
 */
const holderClass = (classes: string[], index: number) => classes[index] ?? classes.at(-1) ?? ''

/**
 * CM85012345ABCD reads as C for citizen, M for male and 85 for the birth year. With no day or
 * month known, the year goes out as a hint, which readDates uses only when no labelled birth date
 * is found.
 */
function brenniaNumber({ upper }: PrintedPage): RegionalNumber | null {
  const number = FORMS.brennia.exec(upper)?.[0]
  if (!number) return null
  return {
    number,
    label: 'Brennia National ID',
    points: 6,
    sex: number[1] === 'M' ? 'M' : 'F',
    checks: { ninStructure: true },
    extra: {
      birthYearHint: birthYear(number.slice(2, 4)),
      holderClass: number[0] === 'C' ? 'citizen' : 'alien resident',
    },
  }
}

function tanzaniaNumber({ upper }: PrintedPage): RegionalNumber | null {
  const [, birth = '', ...groups] = FORMS.tanzania.exec(upper) ?? []
  const dateOfBirth = looseIsoDate(birth.slice(0, 4), birth.slice(4, 6), birth.slice(6))
  // Digits of the right form whose first eight make no date are passed over, which leaves the page
  // to the later rules.
  if (!dateOfBirth) return null
  return {
    number: [birth, ...groups].join('-'),
    label: 'Tanzania NIDA ID',
    points: 6,
    dateOfBirth,
    checks: { ninDateEmbedded: true },
  }
}

/**
 * Positions count in the number without gaps: 2 1990 7 0012345 0 12 gives class 2, a refugee, then
 * the year 1990, then 7 for female, as only 8 stands for male.
 */
function saldovaNumber(page: PrintedPage): RegionalNumber | null {
  const number = findDigits(page, FORMS.saldova)
  if (!number) return null
  return {
    number,
    label: 'Saldova National ID',
    points: 6,
    sex: number[5] === '8' ? 'M' : 'F',
    checks: { quStructure: true },
    extra: {
      birthYearHint: number.slice(1, 5),
      holderClass: holderClass(['citizen', 'refugee', 'foreigner'], Number(number[0]) - 1),
    },
  }
}

function kaveliaNumber({ upper }: PrintedPage): RegionalNumber | null {
  const groups = FORMS.kavelia.exec(upper)?.slice(1)
  if (!groups) return null
  // Ordered by the last group, 1 to 3. The wording matters: CITIZEN must match the first alone,
  // and the pattern for foreign holders in nationality.ts looks for `Commonwealth` and `foreign`.
  const classes = ['Kavelian citizen', 'Commonwealth citizen', 'other foreigner']
  return {
    number: groups.join('/'),
    label: 'Kavelia NRC',
    points: 6,
    checks: { nrcStructure: true },
    extra: { holderClass: holderClass(classes, Number(groups[2]) - 1) },
  }
}

/**
 * Both hold the same 23 letters, without I, O and U; the second is shifted by one, so remainder 0
 * is A in one and Z in the other.
 */
const CHECK_LETTER_ORDERS = ['ABCDEFGHJKLMNPQRSTVWXYZ', 'ZABCDEFGHJKLMNPQRSTVWXY']

/** Zimbabwe's check letter, in either of the two ways in which the letters are counted. */
function checkLetterMatches(district: string, serial: string, letter: string): boolean {
  // For 63-1234567 the remainder of 631234567 is 4, which accepts E by the first order or D by the
  // second.
  const remainder = Number(district + serial) % 23
  return CHECK_LETTER_ORDERS.some(letters => letters[remainder] === letter)
}

function zimbabweNumber({ upper }: PrintedPage): RegionalNumber | null {
  const groups = FORMS.zimbabwe.exec(upper)?.slice(1)
  if (!groups) return null
  const [district = '', serial = '', letter = ''] = groups
  // A wrong letter does not discard the number: it is kept with 3 points instead of 6, and the
  // failed check is recorded.
  const zwCheckLetter = checkLetterMatches(district, serial, letter)
  return {
    number: groups.join('-'),
    label: 'Zimbabwe National Registration',
    points: zwCheckLetter ? 6 : 3,
    checks: { zwCheckLetter },
  }
}

/**
 * Shared by South Africa and Eswatini. The first six digits must make a date, else it is no such
 * number.
 */
function thirteenDigits(page: PrintedPage) {
  const number = findDigits(page, FORMS.southAfrica)
  const dateOfBirth = number && leadingBirthDate(number)
  return dateOfBirth ? { number, dateOfBirth } : null
}

function southAfricaNumber(page: PrintedPage): RegionalNumber | null {
  const found = thirteenDigits(page)
  if (!found) return null
  const { number } = found
  const label = 'South Africa ID'
  // A failed check is tolerated only where the page names its issuer, and then sex and class are
  // not read from the digits. Without an issuer the number is dropped.
  if (!luhnValid(number)) {
    return page.issuer && { ...found, label, points: 3, checks: { luhn: false } }
  }
  // Here the digit is the index itself, with no 1 taken off: in 8001015009087 the eleventh digit 0
  // means citizen, and 5009, being at least 5000, means male.
  const classes = ['SA citizen', 'permanent resident', 'refugee']
  return {
    ...found,
    label,
    points: 7,
    sex: Number(number.slice(6, 10)) >= 5000 ? 'M' : 'F',
    checks: { luhn: true },
    extra: { holderClass: holderClass(classes, Number(number[10])) },
  }
}

/**
 * The same digits under Eswatini's header: no Luhn check is made and no sex is read, hence fewer
 * points.
 */
function eswatiniNumber(page: PrintedPage): RegionalNumber | null {
  const found = thirteenDigits(page)
  return found && { ...found, label: 'Eswatini PIN', points: 4 }
}

const mozambiqueNumber = ({ upper }: PrintedPage) =>
  plain(FORMS.mozambique.exec(upper)?.[0], 'Mozambique BI', 5)

const angolaNumber = ({ upper }: PrintedPage) =>
  plain(FORMS.angola.exec(upper)?.[0], 'Angola BI', 5)

function namibiaNumber(page: PrintedPage): RegionalNumber | null {
  const number = findDigits(page, FORMS.namibia)
  if (!number) return null
  // An impossible date costs points but not the number: 90131400123 has month 13 and scores 3.
  const dateOfBirth = leadingBirthDate(number)
  return { number, label: 'Namibia ID', points: dateOfBirth ? 5 : 3, dateOfBirth }
}

function botswanaNumber(page: PrintedPage): RegionalNumber | null {
  const number = findDigits(page, FORMS.botswana)
  if (!number) return null
  return { number, label: 'Botswana Omang', points: 5, sex: number[4] === '1' ? 'M' : 'F' }
}

/** The labelled number, when all of it has the form. */
function underIdLabel(page: PrintedPage, form: RegExp): string | undefined {
  const number = printedNumber(findLabelledValue(page, LABEL_PATTERNS.idNo) ?? '')
  // The form may match just a part of a longer number, so the match has to equal the whole.
  return number && form.exec(number)?.[0] === number ? number : undefined
}

function kenyaNumber(page: PrintedPage): RegionalNumber | null {
  // Without its digits the word MAISHA decides nothing, and the search goes on to the older form
  // of number.
  const maisha = page.upper.includes('MAISHA') && findDigits(page, FORMS.maisha)
  if (maisha) return plain(maisha, 'Kenya Maisha Card', 5)
  // The longer serial number may stand between, below a label of its own. One in doubt is no match.
  const [, number] =
    /ID\s*(?:NO|NUMBER)[:.\s]*(?:\d{9,}\s+)?(\d{7,8})(?![./-]?\d)/.exec(
      page.foldedLines.join('\n'),
    ) ?? []
  // The pattern's lookahead refuses the start of a longer number: in 12345678.90 eight digits are
  // followed by .9, and seven by another digit.
  return plain(underIdLabel(page, FORMS.kenya) ?? number, 'Kenya National ID', 4)
}

/**
 * The longer number goes first, so it wins even where the shorter stands above it.
 */
const ethiopiaNumber = (page: PrintedPage) =>
  plain(findDigits(page, FORMS.faydaFan), 'Ethiopia Fayda (FAN)', 5) ??
  plain(findDigits(page, FORMS.faydaFin), 'Ethiopia Fayda (FIN)', 4)

const sudanNumber = (page: PrintedPage) =>
  plain(findDigits(page, FORMS.sudan), 'Sudan National ID', 4)

function pemvaroNumber(page: PrintedPage): RegionalNumber | null {
  const form = /\b[A-Z0-9]{8}\b/
  const word = underIdLabel(page, form) ?? form.exec(page.upper)?.[0] ?? ''
  // The number of a passport may look the same.
  if (isPassport(page) && issuerNumberPattern('QYP', 'P')?.pattern.test(word)) return null
  // Ordinary words such as REPUBLIC also have eight characters, so both a digit and a letter are
  // required.
  return /\d/.test(word) && /[A-Z]/.test(word) ? plain(word, 'Pemvaro National ID', 3) : null
}

/** In the order in which they are tried. */
const REGIONAL_RULES: RegionalRule[] = [
  { state: 'QWB', pages: 'own-or-unnamed', find: brenniaNumber },
  { state: 'TZA', pages: 'own-or-unnamed', find: tanzaniaNumber },
  { state: 'QUS', pages: 'own-or-unnamed', find: saldovaNumber },
  { state: 'QVK', pages: 'all', find: kaveliaNumber },
  { state: 'ZWE', pages: 'own-or-unnamed', find: zimbabweNumber },
  { state: 'ZAF', pages: 'own-or-unnamed', find: southAfricaNumber },
  { state: 'SWZ', pages: 'own', find: eswatiniNumber },
  { state: 'MOZ', pages: 'own-or-unnamed', find: mozambiqueNumber },
  { state: 'AGO', pages: 'own-or-unnamed', find: angolaNumber },
  { state: 'NAM', pages: 'own', find: namibiaNumber },
  { state: 'BWA', pages: 'own', find: botswanaNumber },
  { state: 'KEN', pages: 'own', find: kenyaNumber },
  { state: 'ETH', pages: 'own', find: ethiopiaNumber },
  { state: 'SDN', pages: 'own', find: sudanNumber },
  { state: 'QYP', pages: 'own', find: pemvaroNumber },
]

/**
 * Replaces the finder's own points on a passport, where this is not the document's number.
 */
const PERSONAL_NUMBER_POINTS = 3
const CITIZEN = /^(?:Kavelian |SA )?citizen$/

/**
 * A named issuer admits its own rules and those for `all`; without one, the `own` rules stay out,
 * as their plain digits could be anything.
 */
const appliesTo = ({ issuer }: PrintedPage, { state, pages }: RegionalRule) =>
  pages === 'all' || (issuer ? issuer.a3 === state : pages === 'own-or-unnamed')

/** Seeks the identity numbers of the region's states by their form. */
export function readRegionalNumber(reading: PrintedIdentityReading, page: PrintedPage) {
  const { draft } = reading
  for (const rule of REGIONAL_RULES) {
    const found = appliesTo(page, rule) && rule.find(page)
    if (!found) continue
    // What the number tells replaces the draft's value, while null or undefined leaves it. A
    // labelled sex still overrules this later, but a labelled birth date is no longer looked for.
    draft.dateOfBirth = found.dateOfBirth ?? draft.dateOfBirth
    draft.sex = found.sex ?? draft.sex
    Object.assign(draft.checks, found.checks)
    Object.assign(draft.extra, found.extra)
    if (CITIZEN.test(found.extra?.holderClass ?? '')) reading.citizenOf = rule.state
    const number = { ...found, state: rule.state }
    if (isPassport(page)) {
      // `documentNumber` stays empty, so the passport's own number is still sought afterwards.
      setPersonalNumber(reading, { ...number, points: PERSONAL_NUMBER_POINTS })
    } else setDocumentNumber(reading, number)
    // One number per page: going on would let a later rule overwrite it and add its points as
    // well.
    return
  }
}
