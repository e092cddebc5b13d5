import { PASSPORT_ISSUERS } from '@/reference/passportIssuers'

export interface IssuerNumberPattern {
  pattern: RegExp
  /** The form is sure: a number that does not match it was misread. */
  strict: boolean
}

/** Keyed by the issuer's code in machine-readable zones, "|" and the document type. */
export const ISSUER_NUMBER_PATTERNS: ReadonlyMap<string, IssuerNumberPattern> = new Map(
  Object.entries(PASSPORT_ISSUERS.issuers).flatMap(([a3, { mrzCode, numbers = {} }]) =>
    Object.entries(numbers)
      .filter(([, { confidence }]) => confidence !== 'LOW')
      .map(([type, { regex, confidence }]) => [
        `${mrzCode ?? a3}|${type}`,
        { pattern: new RegExp(regex), strict: confidence === 'HIGH' },
      ]),
  ),
)

export function issuerNumberPattern(
  issuerCode: string,
  documentCode: string,
): IssuerNumberPattern | undefined {
  return ISSUER_NUMBER_PATTERNS.get(`${issuerCode}|${documentCode.charAt(0)}`)
}
