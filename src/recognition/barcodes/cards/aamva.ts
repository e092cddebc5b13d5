/*
 * Reads the AAMVA barcode of North American driving licences and identity cards. The text is cut
 * into lines, a line gives a three-letter element id and its value, and the helpers take names,
 * country and dates out of that one map. The header is read apart from it, for the issuer, the
 * version and whether the card is a licence or an ID. A text with neither a card number nor a
 * surname is refused with null.
 */
import { isoDateFromParts } from '../../calendarDate'
import type { IdentityDraft } from '../../identityDraft'
import { statedTexts } from '../../statedTexts'
import {
  barcodeDraft,
  joinStated,
  normalizeNameText,
  setIssuingState,
  sexOfCode,
} from '../barcodeDraft'

/** Values by their three-letter element id. */
type Elements = Map<string, string>

/** Issuer, version of the standard and, after one or two counts, the type of the first subfile. */
const HEADER = /(?:ANSI\s?|AAMVA)(\d{6})(\d{2})(?:(?:\d{2}){1,2}(DL|ID))?/
const RECORD_SEPARATOR = '\x1e'
const CANADIAN_JURISDICTIONS = new Set('AB BC MB NB NF NL NS NT NU ON PE QC SK YT'.split(' '))

/** @english */
const COMPLIANCE_TYPES = new Map([
  ['F', 'REAL ID compliant'],
  ['N', 'not REAL ID compliant'],
])

const linesOf = (text: string) => text.replaceAll(RECORD_SEPARATOR, '\n').split(/[\n\r]/)

/**
 * The header has to lie within the first 40 characters, and it is not enough alone: some line must
 * also begin with the element of a card number, a surname, a whole name or a birth date.
 */
const looksLikeAamva = (text: string) =>
  /(?:ANSI\s?|AAMVA)\d{6}/.test(text.slice(0, 40)) &&
  linesOf(text).some(line => /^(?:DL|ID)?(?:DAQ|DCS|DAA|DBB)/.test(line))

function readElements(text: string): Elements {
  const elements: Elements = new Map()
  // The first element follows the header's last digit and its subfile's type without a separator.
  for (const line of linesOf(text.replace(/(?<=\d)(?:DL|ID)(?=D[A-Z]{2})/g, '\n'))) {
    const [, id, value = ''] = /^(?:DL|ID|Z[A-Z])?(D[A-Z]{2})(.*)/.exec(line) ?? []
    // The first line with an id wins, even with an empty value, so a later subfile cannot
    // overwrite it.
    if (id && !elements.has(id)) elements.set(id, value.trim())
  }
  return elements
}

/** Older cards name no country, only their province or state. */
function isCanadian(elements: Elements): boolean {
  // A stated country decides alone: with DCG USA, a DAJ of ON does not make the card Canadian.
  const country = elements.get('DCG')?.toUpperCase()
  return country ? country === 'CAN' : CANADIAN_JURISDICTIONS.has(elements.get('DAJ') ?? '')
}

function namesOf(elements: Elements): Pick<IdentityDraft, 'surname' | 'givenNames'> {
  const surname = normalizeNameText(elements.get('DCS'))
  const wholeName = elements.get('DAA')
  if (!surname && wholeName) {
    // ROY$ANNE$MARIE gives ROY and ANNE MARIE; parts after the third are dropped.
    const [family, ...given] = wholeName.split(/[,$]/, 3)
    return { surname: normalizeNameText(family), givenNames: normalizeNameText(given.join(' ')) }
  }
  const given = [elements.get('DAC') || elements.get('DCT'), elements.get('DAD')]
  // NONE in a name element means that there is no such name, so it must not become one.
  const stated = given.filter(name => name?.toUpperCase() !== 'NONE')
  return { surname, givenNames: normalizeNameText(joinStated(stated, ' ').replaceAll(',', ' ')) }
}

/** MMDDYYYY in the United States and YYYYMMDD in Canada; no eight digits are a date both ways. */
function dateOf(digits = ''): string | null {
  if (!/^\d{8}$/.test(digits)) return null
  const part = (start: number, end: number) => Number(digits.slice(start, end))
  // 19860607 read month first would have month 19, so the second reading gives 1986-06-07.
  // 02301986 fails both ways, as 30 February and as month 19 of the year 230, and gives null.
  return (
    isoDateFromParts(part(4, 8), part(0, 2), part(2, 4)) ??
    isoDateFromParts(part(0, 4), part(4, 6), part(6, 8))
  )
}

function emptyCard(isIdCard: boolean, canadian: boolean, text: string): IdentityDraft {
  if (isIdCard) {
    const area = canadian ? 'Canada provincial' : 'US state'
    return barcodeDraft(`${area} ID card (AAMVA)`, 'national_id', 'AAMVA', text)
  }
  const country = canadian ? 'Canada' : 'US'
  return barcodeDraft(`${country} driving licence (AAMVA)`, 'driving_licence', 'AAMVA', text)
}

/** A driving licence or identity card of the United States or Canada. */
export function decodeAamva(text: string): IdentityDraft | null {
  if (!looksLikeAamva(text)) return null
  const elements = readElements(text)
  const names = namesOf(elements)
  const documentNumber = elements.get('DAQ') || null
  if (!documentNumber && !names.surname) return null

  // AAMVA6360120101DL gives issuer 636012, version 01 and, after the one count 01, type DL. When
  // no type is found, the card counts as a driving licence.
  const [, aamvaIin, aamvaVersion, subfileType] = HEADER.exec(text) ?? []
  const canadian = isCanadian(elements)
  const compliance = elements.get('DDA') ?? ''
  return {
    ...setIssuingState(emptyCard(subfileType === 'ID', canadian, text), canadian ? 'CAN' : 'USA'),
    ...names,
    confidence: 'extracted',
    documentNumber,
    dateOfBirth: dateOf(elements.get('DBB')),
    dateOfExpiry: dateOf(elements.get('DBA')),
    sex: sexOfCode(elements.get('DBC')),
    extra: statedTexts({
      dateOfIssue: dateOf(elements.get('DBD')),
      jurisdiction: elements.get('DAJ'),
      aamvaIin,
      aamvaVersion,
      address: joinStated(
        ['DAG', 'DAH', 'DAI', 'DAJ', 'DAK'].map(id => elements.get(id)),
        ', ',
      ),
      documentDiscriminator: elements.get('DCF'),
      realId: COMPLIANCE_TYPES.get(compliance) ?? compliance,
    }),
    notes: ['AAMVA barcode data is not cryptographically signed — compare with the printed card.'],
  }
}
