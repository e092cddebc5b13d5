// @vitest-environment node
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { bcbpLeg, boardingPassText } from '@/recognition/barcodes/testPayloads'
import { newCaptureSession } from '@/recognition/fusion/capturePass'
import { fuseSession } from '@/recognition/fusion/fuseSession'
import { ingestBarcode } from '@/recognition/ingest/ingestBarcode'
import { ingestFrame } from '@/recognition/ingest/ingestFrame'
import { boxesOf } from '@/recognition/printed/testBoxes'
import { initCountries } from '@/reference/countries'
import { captureFormDefaults } from '../form/captureForm'
import { putDocumentOnForm } from './documentOnForm'
import { toScreeningIntake } from './screeningIntake'

// Fixes the clock at 1 March 2026, so a result that depends on today's date is the same on every
// run. The expiry dates on the cards, in 2030 and 2031, lie after that day.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') })
  initCountries()
})
// The faked clock must be given back after each test, or it would stay in force for whatever runs
// next in the same worker. The void drops the value that useRealTimers returns, so the hook itself
// returns nothing.
afterEach(() => void vi.useRealTimers())

/**
 * One capital letter and eight digits in a linear code. The tests below expect it as a rival
 * number beside a card, and as the number itself when it stands alone.
 */
const STICKER = { format: 'CODE_128', rawValue: 'Z12345678' }

/** What a photo of three frames comes to. Rows are parted by semicolons, their texts by bars. */
function draftOf(page: string, barcodes = [] as { format: string; rawValue: string }[]) {
  const session = newCaptureSession(null)
  // Trimming also removes the line breaks and indentation of the template strings, so a page may
  // be wrapped freely. "Sex | F; Holder Signature" becomes [["Sex", "F"], ["Holder Signature"]],
  // and an empty page still yields one row with one empty text. A semicolon or bar can't be part
  // of a printed text here.
  const lines = boxesOf(page.split(';').map(row => row.split('|').map(text => text.trim())))
  // The same lines and codes go in under three frame names, so the frames never contradict each
  // other. What a test sees comes from the page, not from differences between frames.
  for (const frame of ['main', 'pass1', 'pass2']) ingestFrame(session, { lines, barcodes }, frame)
  return fuseSession(session)
}

/** The traveller on the primary form: name, sex, birth, nationality, number, kind and expiry. */
function formOf(draft: ReturnType<typeof draftOf>) {
  const intake = toScreeningIntake(draft)
  // The kind "passport" also covers the identity cards, licences and certificates below. Any other
  // outcome throws with the whole intake in the message, so a failing test shows what was read
  // instead.
  if (!intake.ok || intake.kind !== 'passport') throw new Error(JSON.stringify(intake))
  // putDocumentOnForm writes into the form it is handed, so each call starts from fresh defaults
  // and no value is carried over from an earlier page.
  const form = captureFormDefaults()
  putDocumentOnForm(form, intake.doc, 'SCAN')
  // The order here must match the expected strings in the table. An empty field leaves nothing
  // between its commas: "MARY PHIRI, , 1990-02-14" has no sex, and a trailing ", " means no
  // expiry. The expiry is taken from the intake, not from the form.
  return [
    form.name,
    form.gender ?? '',
    form._passport_dob_iso,
    form._passport_nationality,
    form._passport_doc_number,
    form._passport_doc_type,
    intake.doc.expiry_iso,
  ].join(', ')
}

const HOME = 'REPUBLIC OF KAVELIA; NATIONAL REGISTRATION CARD'
/**
 * The day stands first: 14.02.1990 has to come out as 1990-02-14.
 */
const BORN = 'Date of birth: 14.02.1990'

describe('a clean, ordinary document fills the form rightly, or leaves a field empty', () => {
  // Many pages print a rival beside the right value: a father's name, a serial number 123456789
  // next to the ID number 22334455, a height of 1 72, or a certificate number where ZN123456 is
  // wanted. Others test what must stay empty: a home card ending in /3 without a printed
  // nationality gets none, while one ending in /1 gets QV, and two dates read as one line give no
  // expiry. Numbers may be rejoined, as "1 1990 7" and "0036142 0 27" become 1199070036142027.
  test.each([
    [
      'a home card with a signature line and a father’s name',
      `${HOME}; 246810/12/1; Surname | PHIRI; First names | MARY; Father’s name | JOHN PHIRI;
        Sex | F; ${BORN}; Holder Signature`,
      'PHIRI MARY, FEMALE, 1990-02-14, QV, 246810/12/1, NATIONAL_ID, ',
    ],
    [
      'a home card whose father stands first',
      `${HOME}; 246810/12/1; Father's name: JOHN PHIRI; Name: MARY PHIRI; ${BORN}`,
      'MARY PHIRI, , 1990-02-14, QV, 246810/12/1, NATIONAL_ID, ',
    ],
    [
      'a home card with given names that could not be read',
      `${HOME}; 246810/12/1; Surname: PHIRI; ${BORN}; Holder Signature`,
      'PHIRI, , 1990-02-14, QV, 246810/12/1, NATIONAL_ID, ',
    ],
    [
      "a foreigner's home card",
      `${HOME}; 246810/12/3; Surname: MOYO; First names: TENDAI; NATIONALITY: ZIMBABWE; ${BORN}`,
      'MOYO TENDAI, , 1990-02-14, ZW, 246810/12/3, NATIONAL_ID, ',
    ],
    [
      "a foreigner's home card without a nationality",
      `${HOME}; 246810/12/3; Surname: MOYO; First names: TENDAI; ${BORN}`,
      'MOYO TENDAI, , 1990-02-14, , 246810/12/3, NATIONAL_ID, ',
    ],
    [
      'a South African card',
      `REPUBLIC OF SOUTH AFRICA; NATIONAL IDENTITY CARD; Surname; NKOSI; Names; THABO JOHN;
        Sex | Nationality; M | RSA; Identity Number; 8001015009087;
        Date of Birth | Country of Birth; 01 JAN 1980 | RSA; Signature`,
      'NKOSI THABO JOHN, MALE, 1980-01-01, ZA, 8001015009087, NATIONAL_ID, ',
    ],
    [
      'a Kenyan card, whose serial number comes first',
      `JAMHURI YA KENYA | REPUBLIC OF KENYA; SERIAL NUMBER: 123456789 | ID NUMBER: 22334455;
        FULL NAMES; GRACE NJERI WANJIRU; DATE OF BIRTH; 14.02.1990; SEX; FEMALE;
        DATE OF ISSUE; 12.01.2018; HOLDER'S SIGN.`,
      'GRACE NJERI WANJIRU, FEMALE, 1990-02-14, KE, 22334455, NATIONAL_ID, ',
    ],
    [
      'a Kenyan card with both numbers below their labels',
      `REPUBLIC OF KENYA; SERIAL NUMBER | ID NUMBER; 123456789 | 22334455; FULL NAMES;
        GRACE NJERI WANJIRU; ${BORN}`,
      'GRACE NJERI WANJIRU, , 1990-02-14, KE, 22334455, NATIONAL_ID, ',
    ],
    [
      'a card whose title asks for a number, with a parent above its own',
      `REPUBLIC OF KENYA; NATIONAL ID; Father: JOHN PHIRI; ID No: 22334455; Name: MARY PHIRI;
        ${BORN}`,
      'MARY PHIRI, , 1990-02-14, KE, 22334455, NATIONAL_ID, ',
    ],
    [
      'a Rwandan card, whose number has a wide gap',
      `REPUBLIC OF RWANDA; NATIONAL IDENTITY CARD; Name: MARY PHIRI; ${BORN};
        National ID No: 1 1990 7 | 0036142 0 27`,
      'MARY PHIRI, , 1990-02-14, RW, 1199070036142027, NATIONAL_ID, ',
    ],
    [
      'a card with a height in figures beside its number',
      `REPUBLIC OF KENYA; NATIONAL IDENTITY CARD; Name: MARY PHIRI; ${BORN};
        Height | ID No; 1 72 | 22 334 455`,
      'MARY PHIRI, , 1990-02-14, KE, 22334455, NATIONAL_ID, ',
    ],
    [
      'a Brennian card, whose number tells the year of birth',
      `REPUBLIC OF BRENNIA; NATIONAL ID CARD; SURNAME; OKELLO; GIVEN NAME; PAUL;
        NATIONALITY | SEX | DATE OF BIRTH; BRN | M | 14.02.1985; NIN | CARD NO.;
        CM85012345ABCD | 012345678; DATE OF EXPIRY | HOLDER'S SIGNATURE; 11.01.2030`,
      'OKELLO PAUL, MALE, 1985-02-14, QW, CM85012345ABCD, NATIONAL_ID, 2030-01-11',
    ],
    [
      'a Tanzanian card, with three names',
      `JAMHURI YA MUUNGANO WA TANZANIA; KITAMBULISHO CHA TAIFA; 19900214-12345-00001-23;
        JINA LA KWANZA: JUMA; MAJINA YA KATI: ALI; JINA LA MWISHO: HASSAN`,
      'HASSAN JUMA, , 1990-02-14, TZ, 19900214-12345-00001-23, NATIONAL_ID, ',
    ],
    [
      'a card with both dates and both names side by side',
      `${HOME}; 246810/12/1; Surname | First names; PHIRI | ZACHARY; ${BORN};
        Date of issue | Date of expiry; 12.01.2018 | 11.01.2031`,
      'PHIRI ZACHARY, , 1990-02-14, QV, 246810/12/1, NATIONAL_ID, 2031-01-11',
    ],
    [
      'a card with NAMES beside the surname',
      `${HOME}; 246810/12/1; Surname | Names; PHIRI | ABEL; ${BORN}; Holder Signature`,
      'PHIRI ABEL, , 1990-02-14, QV, 246810/12/1, NATIONAL_ID, ',
    ],
    [
      'a card with NAMES before the surname',
      `${HOME}; 246810/12/1; Names | Surname; ABEL | PHIRI; ${BORN}; Holder Signature`,
      'PHIRI ABEL, , 1990-02-14, QV, 246810/12/1, NATIONAL_ID, ',
    ],
    [
      'a card whose two dates were read as one line',
      `${HOME}; 246810/12/1; Surname: PHIRI; First names: MARY; ${BORN};
        Date of issue Date of expiry; 12.01.2018 11.01.2031`,
      'PHIRI MARY, , 1990-02-14, QV, 246810/12/1, NATIONAL_ID, ',
    ],
    [
      "a foreigner's driving licence",
      `REPUBLIC OF KENYA; DRIVING LICENCE; Surname: OKELLO; Other names: PAUL;
        Nationality: UGANDA; ID No: 22334455; ${BORN}`,
      'OKELLO PAUL, , 1990-02-14, UG, 22334455, OTHER, ',
    ],
    [
      "a resident's card, whose number has a series",
      `REPUBLIC OF KAVELIA; RESIDENCE PERMIT; Card No: RP 123456; Surname: ABEBE;
        Given names: SARA; Nationality: ETHIOPIAN; ${BORN}; Valid until: 11.01.2031`,
      'ABEBE SARA, , 1990-02-14, ET, RP123456, OTHER, 2031-01-11',
    ],
    [
      'a health certificate with a number',
      `REPUBLIC OF KAVELIA; INTERNATIONAL CERTIFICATE OF VACCINATION; Certificate No.;
        KV 0123456; Name: MARY PHIRI; ${BORN}; National identification document: ZN123456;
        Yellow fever | STAMARIL | 12.01.2018`,
      'MARY PHIRI, , 1990-02-14, , ZN123456, OTHER, ',
    ],
  ])('%s', (_, page, form) => {
    // Comparing all seven values as one string makes a wrongly filled field fail just as a missing
    // one does. The row's first text serves only as the test's title.
    expect(formOf(draftOf(page))).toBe(form)
  })
})

/**
 * The ticket number is a long run of digits that could pass for a document number; the test below
 * expects null for it.
 */
const BOARDING_PASS = `ETHIOPIAN; BOARDING PASS; NAME: OKELLO/PAUL MR; FLIGHT NO. ET0863; SEAT 23C;
  TICKET NO. 071 2345678901`

test('a boarding pass gives a journey and a name, and never an identity card', () => {
  // toMatchObject tells null from undefined, so the draft must carry both fields explicitly as
  // null.
  const noIdentity = { documentNumber: null, nationality: null, category: 'boarding_pass' }
  const printed = draftOf(BOARDING_PASS)
  expect(printed).toMatchObject({ ...noIdentity, surname: 'OKELLO', givenNames: 'PAUL' })

  const code = { format: 'PDF417', rawValue: boardingPassText() }
  // This page lacks the words BOARDING PASS and comes with the code, yet the category and the
  // empty identity fields must be the same as for the printed pass.
  expect(draftOf('ETHIOPIAN; FLIGHT NO. ET0863', [code])).toMatchObject(noIdentity)
  // With a passport in the same picture, its number has to come through although both the print
  // and the code of the pass are present.
  const lyingInPassport = `${BOARDING_PASS}; REPUBLIC OF KENYA; PASSPORT; Passport No: AK0512345`
  expect(draftOf(lyingInPassport, [code])).toMatchObject({ documentNumber: 'AK0512345' })
})

test('of two boarding passes in one picture, the first passenger is shown and taken over', () => {
  const passes = ['OKELLO/PAUL MR', 'ACHIENG/RUTH MRS'].map(name => ({
    format: 'PDF417',
    rawValue: boardingPassText([bcbpLeg()], name),
  }))
  // The same two codes are given in both orders, so only their position can decide who is shown.
  for (const [codes, surname, givenNames] of [
    [passes, 'OKELLO', 'PAUL MR'],
    [passes.toReversed(), 'ACHIENG', 'RUTH MRS'],
  ] as const) {
    const draft = draftOf('', [...codes])
    expect(draft).toMatchObject({ surname, givenNames, fullName: `${surname}/${givenNames}` })
    // The draft keeps the title from the code, but the intake's name is the first given word
    // followed by the surname: "PAUL MR" and "OKELLO" become "PAUL OKELLO".
    const pass = { name: `${givenNames.split(' ')[0]} ${surname}` }
    expect(toScreeningIntake(draft)).toMatchObject({ kind: 'bcbp', payload: pass })
  }
})

describe('a code that no decoder knows', () => {
  const card = `${HOME}; 246810/12/1; Surname: PHIRI; First names: MARY; ${BORN}`

  test('replaces neither number nor kind of the card that it sticks on', () => {
    const seenFirst = newCaptureSession(null)
    // Here the sticker is read before any print, whereas draftOf hands it over together with the
    // card's lines. Both orders must lead to the same form.
    ingestBarcode(seenFirst, STICKER)
    ingestFrame(seenFirst, { lines: boxesOf(card.split(';').map(text => [text.trim()])) }, 'main')
    for (const draft of [fuseSession(seenFirst), draftOf(card, [STICKER])]) {
      expect(formOf(draft)).toBe('PHIRI MARY, , 1990-02-14, QV, 246810/12/1, NATIONAL_ID, ')
      // The card's number wins but is marked uncertain, and the sticker's text stays on as the
      // alternative instead of being dropped.
      expect(draft.fields?.documentNumber).toMatchObject({
        status: 'uncertain',
        alternatives: [{ value: 'Z12345678', source: 'barcode' }],
      })
    }
  })

  test('counts where it says the same, and where it is alone', () => {
    // A code that repeats the card's own number is agreement, so the status is ok and no
    // alternative is listed.
    const agreeing = draftOf(card, [{ format: 'CODE_128', rawValue: '246810/12/1' }])
    expect(agreeing.fields?.documentNumber).toMatchObject({ status: 'ok', alternatives: [] })
    expect(draftOf('', [STICKER])).toMatchObject({
      documentNumber: 'Z12345678',
      docLabel: 'CODE_128 text payload',
      fields: { documentNumber: { status: 'ok', source: 'barcode' } },
    })
    // A code's text counts as a name when nothing is printed beside it. Next to a card, a word
    // such as VOID must not end up as the full name.
    expect(draftOf('', [{ format: 'QR_CODE', rawValue: 'MARY PHIRI' }]).fullName).toBe('MARY PHIRI')
    expect(draftOf(card, [{ format: 'QR_CODE', rawValue: 'VOID' }]).fullName).toBeNull()
  })
})
