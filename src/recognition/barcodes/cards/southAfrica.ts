/*
 * Recognises an encrypted driving licence by its first bytes, and reads the text of a Smart ID
 * card, whose fields are parted by "|". The card's identity number is the anchor: without it there
 * is no draft, and it also supplies the birth date and holder class.
 */
import type { IdentityDraft } from '../../identityDraft'
import { luhnValid, numberAt } from '../../numbers/checkDigits'
import { yearFirstDate } from '../../numbers/readings'
import { statedTexts } from '../../statedTexts'
import { barcodeDraft, isoOfPrinted, setIssuingState, sexOf, upperOrNull } from '../barcodeDraft'

/** How the two versions of the encrypted driving licence begin. */
const LICENCE_HEADERS = [
  [0x01, 0xe1, 0x02, 0x45],
  [0x01, 0x9b, 0x09, 0x45],
]

export const isEncryptedZaLicence = (bytes: Uint8Array) =>
  bytes.length >= 6 &&
  LICENCE_HEADERS.some(header => header.every((byte, index) => bytes[index] === byte))

/**
 * By the eleventh digit of the identity number.
 * @english
 */
const HOLDER_CLASSES = ['SA citizen', 'permanent resident']

/** The Smart ID card: the names first, and the rest told by its form. */
export function decodeZaSmartId(text: string): IdentityDraft | null {
  const fields = text.split('|').map(field => field.trim())
  // The number is found by its length and Luhn check, not by its place among the fields.
  const number = fields.find(field => field.length === 13 && luhnValid(field))
  if (fields.length < 8 || !number) return null
  const [surname = '', givenNames = '', ...facts] = fields
  // The search leaves out the two names, or a surname such as "ROE" would pass for a country code.
  const nationality = facts.find(fact => /^[A-Z]{3}$/.test(fact)) ?? null
  // The four digits from index 6 tell the sex: 5000 and above is M, so "4999" gives F. This serves
  // only when sexOf makes nothing of the fields.
  const sexOfNumber = numberAt(number, 6, 4) >= 5000 ? 'M' : 'F'
  const label = 'South Africa Smart ID card (PDF417)'
  // The issue date is the last field that reads as a date, so an earlier one, such as a birth
  // date, is passed over.
  return {
    ...setIssuingState(barcodeDraft(label, 'national_id', 'ZA_SMART_ID', text), 'ZAF'),
    confidence: 'extracted',
    documentNumber: number,
    surname: upperOrNull(surname),
    givenNames: upperOrNull(givenNames),
    sex: sexOf(facts.find(fact => /^[MF]$/i.test(fact))) ?? sexOfNumber,
    nationality: nationality === 'RSA' ? 'ZAF' : nationality,
    dateOfBirth: yearFirstDate(number, 0),
    checks: { luhn: true },
    extra: statedTexts({
      holderClass: HOLDER_CLASSES[numberAt(number, 10, 1)] ?? 'refugee',
      issueDate: fields.map(field => isoOfPrinted(field, 'any')).findLast(Boolean),
    }),
    notes: ['South Africa Smart ID barcode is unsigned — compare with the printed card.'],
  }
}
