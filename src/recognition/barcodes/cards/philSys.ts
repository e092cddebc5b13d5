/*
 * Turns the parsed JSON of a Philippine national ID code into a draft, or gives null when it holds
 * no document number, or neither a known issuer nor a surname. The holder's facts may stand in a
 * nested "subject" or at the top level, and each is looked up under several spellings.
 */
import { isoDateFromParts } from '../../calendarDate'
import type { IdentityDraft } from '../../identityDraft'
import { MONTH_ABBREVIATIONS } from '../../printed/documentDate'
import { statedTexts } from '../../statedTexts'
import {
  barcodeDraft,
  isoOfPrinted,
  normalizeNameText,
  setIssuingState,
  sexOf,
} from '../barcodeDraft'
import { memberAt, textAt } from '../payloadValues'

const ISSUER_DOMAIN = 'national-id.gov.ph'

/** "January 5, 1990" or "Jan. 5 1990". */
function parseMonthNameDate(text: string): string | null {
  // A text of another shape leaves all three parts undefined; no month then equals the word, so
  // the answer is null and the caller turns to isoOfPrinted.
  const [, word, day, year] =
    /^([A-Z]{3})[A-Z]{0,6}\.?\s+(\d{1,2}),?\s+(\d{4})$/.exec(text.trim().toUpperCase()) ?? []
  // findIndex counts from 0 and gives -1 for an unknown word, so adding 1 makes a month number, or
  // 0 for none.
  const month = MONTH_ABBREVIATIONS.findIndex(name => name.toUpperCase() === word) + 1
  return month ? isoDateFromParts(Number(year), month, Number(day)) : null
}

/** The Philippine national ID, whose editions spell their members differently. */
export function decodePhilSys(json: unknown, text: string): IdentityDraft | null {
  const subject = memberAt(json, 'subject') ?? json
  const field = (...names: string[]) => names.map(name => textAt(subject, name)).find(Boolean) ?? ''
  const documentNumber = field('PCN', 'pcn')
  // The issuer is read from the outer object, not from the subject. Without one, a surname under
  // "lName" or "lname" must vouch for the number; "last_name" is read below but does not count
  // here.
  const namesIssuer = textAt(json, 'Issuer') === 'PSA' || textAt(json, 'iss') === ISSUER_DOMAIN
  if (!documentNumber || !(namesIssuer || field('lName', 'lname'))) return null

  const firstName = field('fName', 'fname', 'first_name')
  const middleName = field('mName', 'mname', 'middle_name')
  const birth = field('DOB', 'dob', 'BirthDate')
  const base = barcodeDraft('Philippine national ID (PhilSys)', 'national_id', 'PHILSYS', text)
  return {
    ...setIssuingState(base, 'PHL'),
    nationality: 'PHL',
    documentNumber,
    surname: normalizeNameText(field('lName', 'lname', 'last_name')),
    givenNames: normalizeNameText(`${firstName} ${middleName}`),
    sex: sexOf(field('sex')),
    dateOfBirth: parseMonthNameDate(birth) ?? isoOfPrinted(birth, 'dob'),
    extra: statedTexts({ placeOfBirth: field('POB', 'pob') }),
    notes: ['PhilSys QR signature NOT verified offline.'],
  }
}
