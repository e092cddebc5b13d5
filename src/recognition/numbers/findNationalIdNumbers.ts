import { statedTexts } from '../statedTexts'
import { joinDigitGroups } from '../textMatching'
import { ID_NUMBER_SCHEMES } from './data/idNumberSchemes'
import { compactIdNumber, type IdNumberReading, type IdNumberScheme } from './idNumberScheme'

export interface IdNumberMatch {
  scheme: IdNumberScheme
  /** Without its separators. */
  number: string
  a3: string | null
  dob: string | null
  sex: 'M' | 'F' | null
  extra: Record<string, string>
  /** Schemes of different states accept this number: the officer has to tell which it is. */
  ambiguous: boolean
}

function numbersIn(texts: string[], { find, compact = compactIdNumber }: IdNumberScheme): string[] {
  const printed = texts.flatMap(text => [...text.matchAll(find)])
  return [...new Set(printed.map(([, number = '']) => compact(number)))]
}

function issuerOf({ a3s }: IdNumberScheme, reading: IdNumberReading): string | null {
  return reading.a3 ?? (a3s.length === 1 ? a3s[0] : null) ?? null
}

function matchesOf(scheme: IdNumberScheme, texts: string[], issuer: string | null) {
  return numbersIn(texts, scheme).flatMap((number): IdNumberMatch[] => {
    const reading = scheme.parse(number)
    if (!reading) return []
    const { dob = null, sex = null, extra = {} } = reading
    const a3 = issuer || issuerOf(scheme, reading)
    return [{ scheme, number, a3, dob, sex, extra: statedTexts(extra), ambiguous: false }]
  })
}

const byRank = (a: IdNumberMatch, b: IdNumberMatch) =>
  Number(b.scheme.checksum) - Number(a.scheme.checksum) || b.number.length - a.number.length

/**
 * The national numbers in the text of one document, the best first: checked ones before others,
 * then long before short. Without an issuer, only numbers of a distinct form are sought.
 */
export function findNationalIdNumbers(text: string, issuer: string | null): IdNumberMatch[] {
  const upper = text.toUpperCase()
  const texts = [upper, joinDigitGroups(upper)]
  const schemes = ID_NUMBER_SCHEMES.filter(({ a3s, alone }) =>
    issuer ? a3s.includes(issuer) : alone,
  )
  const matches = schemes.flatMap(scheme => matchesOf(scheme, texts, issuer))
  const isDisputed = ({ number, a3 }: IdNumberMatch) =>
    matches.some(other => other.number === number && other.a3 !== a3)
  return matches
    .map(match => (isDisputed(match) ? { ...match, a3: null, ambiguous: true } : match))
    .sort(byRank)
}
