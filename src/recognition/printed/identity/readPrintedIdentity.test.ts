// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { IdentityDraft } from '../../identityDraft'
import { readPrintedIdentity } from './readPrintedIdentity'

// An unlabelled date passes as a birth date only when its year is more than ten before the current
// one. Under this clock that means before 2016, whatever day the tests run.
beforeEach(() => vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') }))
afterEach(() => vi.useRealTimers())

/** The lines of a page are parted by semicolons. */
const read = (page: string) => readPrintedIdentity(page.split(';'))

/**
 * The score must be equal, while the draft names just the fields the case is about. toMatchObject
 * ignores further keys but compares arrays whole, so `notes` must list each note in order.
 */
type Case = [page: string, score: number, draft: Partial<IdentityDraft>]

/**
 * Registers one test per case, so it is called in the body of a `describe`. A page that identifies
 * nobody gives null and would fail here.
 */
function expectReadings(cases: Case[]) {
  it.each(cases)('%s', (page, score, draft) => {
    expect(read(page)).toMatchObject({ draft, score })
  })
}

/**
 * Must stay word for word what readPrintedIdentity pushes when no document number was set.
 */
const NO_NUMBER = 'No document number found — photo kept as evidence.'

it('reads a whole card', () => {
  // The lone digit in `Grace 2 Njeri` becomes a blank; it takes two digits with no space between
  // them to cut a name short.
  const card = `REPUBLIC OF KAVELIA; NATIONAL REGISTRATION CARD; 123456 / 78 / 1; Surname: Şahin;
    Other names; Grace 2 Njeri; Sex: Female; Date of birth; 14.02.90; Issued 01.02.21 Expires 01.02.31`
  // 18 is 2 for the issuer, 2 for the document kind, 6 for the number, 4 for both names, 1 for the
  // labelled sex, 1 for the expiry and 2 for the labelled birth date.
  expect(read(card)).toMatchObject({
    score: 18,
    draft: {
      source: 'viz',
      confidence: 'extracted',
      category: 'national_id',
      docLabel: 'Kavelia NRC',
      issuingState: 'QVK',
      issuingA2: 'QV',
      nationality: 'QVK',
      documentNumber: '123456/78/1',
      surname: 'ŞAHIN',
      givenNames: 'GRACE NJERI',
      sex: 'F',
      dateOfBirth: '1990-02-14',
      dateOfExpiry: '2031-02-01',
      checks: { nrcStructure: true },
      extra: { holderClass: 'Kavelian citizen' },
      notes: [],
    },
  })
})

// Without a header or an accepted number only a surname or full name saves a page, so given names
// with a birth date are not enough. The thirteen digits fail the Luhn check with no issuer named,
// and the nine digits are sought only under Botswana's header.
it.each([
  '',
  ' ; ',
  'GIVEN NAMES: ANA; BORN 01.02.1990',
  'FILE NO 48120',
  '8001015009088',
  '123412345',
])('finds nobody in "%s"', page => {
  expect(read(page)).toBeNull()
})

describe('numbers of the region', () => {
  // Without a header the score is the number's own: 6 for CM85012345ABCD. The next page gets 7, as
  // a labelled sex adds 1 and overrules the M in its number. The Kenyan page keeps KEN because a
  // number sets the issuer only where the headers left it open.
  expectReadings([
    [
      'CM85012345ABCD',
      6,
      {
        docLabel: 'Brennia National ID',
        nationality: 'QWB',
        sex: 'M',
        dateOfBirth: '1985-00-00',
        notes: ['Birth year inferred from the ID number; day and month unknown.'],
      },
    ],
    ['AM85012345ABCD; SEX: F / KE', 7, { sex: 'F', nationality: null }],
    [
      '19900214 12345 00001 23',
      6,
      { documentNumber: '19900214-12345-00001-23', issuingState: 'TZA', dateOfBirth: '1990-02-14' },
    ],
    [
      '2 1990 7 0012345 0 12',
      6,
      { issuingState: 'QUS', sex: 'F', extra: { birthYearHint: '1990', holderClass: 'refugee' } },
    ],
    ['KENYA; 123456/78/3', 8, { documentNumber: '123456/78/3', issuingState: 'KEN' }],
    ['63-1234567 E 42', 6, { documentNumber: '63-1234567-E-42', checks: { zwCheckLetter: true } }],
    ['63-1234567 A 42', 3, { issuingState: 'ZWE', checks: { zwCheckLetter: false } }],
    ['800101 5009 087', 7, { issuingState: 'ZAF', sex: 'M', dateOfBirth: '1980-01-01' }],
    ['RSA; 8001015009088', 5, { documentNumber: '8001015009088', checks: { luhn: false } }],
    ['ESWATINI; 8001015009087', 6, { issuingState: 'SWZ', dateOfBirth: '1980-01-01', sex: null }],
    ['110100123456B', 5, { docLabel: 'Mozambique BI' }],
    ['REPÚBLICA DE ANGOLA; BILHETE DE IDENTIDADE; 001234567LA041', 9, { docLabel: 'Angola BI' }],
    ['NAMIBIA; 900214 0012 3', 7, { documentNumber: '90021400123', dateOfBirth: '1990-02-14' }],
    ['NAMIBIA; 90131400123', 5, { dateOfBirth: null }],
    ['OMANG; 123422345', 9, { documentNumber: '123422345', sex: 'F' }],
    ['MAISHA; 1234 5678 9012 34', 9, { documentNumber: '12345678901234' }],
    ['KENYA; SERIAL NUMBER 234567890; ID NUMBER: 22334455', 6, { documentNumber: '22334455' }],
    ['FAYDA; 1234 5678 9012; 4234 5678 9012 3456', 7, { documentNumber: '4234567890123456' }],
    ['FAYDA; 1234 5678 9012', 6, { documentNumber: '123456789012' }],
    ['SUDAN; 12345678901', 6, { documentNumber: '12345678901' }],
    ['REPUBLIC OF PEMVARO; ID NO: AB12CD34', 5, { documentNumber: 'AB12CD34' }],
    ['REPUBLIC OF PEMVARO; AB12CD34', 2, { documentNumber: null }],
  ])
})

describe('other numbers', () => {
  const fromPage = 'Passport number read from the printed page; scan the MRZ for a validated read.'
  // On a passport the national number goes to `personalNumber`: the first page earns 2 for its
  // kind, 3 for that number and 2 for the labelled one. A date under the label, or two numbers
  // that leave it in doubt, gives null.
  expectReadings([
    [
      'PASSPORT NO: ZN123456; 123456/78/1',
      7,
      {
        documentNumber: 'ZN123456',
        personalNumber: '123456/78/1',
        issuingState: 'QVK',
        notes: [fromPage],
      },
    ],
    [
      'UNITED KINGDOM; PASSPORT; 501 234 567',
      9,
      { documentNumber: '501234567', notes: [fromPage] },
    ],
    [
      'RZECZPOSPOLITA POLSKA; 44051401359',
      9,
      {
        documentNumber: '44051401359',
        dateOfBirth: '1944-05-14',
        sex: 'M',
        checks: { 'PL.PESEL': true },
      },
    ],
    [
      'RZECZPOSPOLITA POLSKA; PRAWO JAZDY; 44051401359',
      7,
      { documentNumber: null, personalNumber: '44051401359', docLabel: 'Driving licence' },
    ],
    ['DATE OF BIRTH; CARD NO; 01/01/1990; REF/04817/22', 4, { documentNumber: 'REF/04817/22' }],
    ['KAVELIA; FILE NO 48120; BATCH NO 99120', 4, { documentNumber: '48120' }],
    ['KAVELIA; CARD NO; 01/01/1990', 2, { documentNumber: null }],
    ['KAVELIA; CARD NO; 01 01 1990', 2, { documentNumber: null }],
    [
      'REPUBLIQUE DU SENEGAL; N° DE LA CARTE; 1 01 19920403 00007 1',
      4,
      { documentNumber: '10119920403000071' },
    ],
    ['KAVELIA; CARD NO: 1234567 02 03 1994', 4, { documentNumber: '1234567' }],
    ['KAVELIA; CARD NO: 0402/113.245', 4, { documentNumber: '0402/113.245' }],
    ['KENYA; CARD NO: 12345678.90', 4, { documentNumber: '12345678.90' }],
    ['KAVELIA; CARD NO: 22334455 123456789', 2, { documentNumber: null }],
    ['CARD NO: SERIES X-123/45', 2, { documentNumber: 'X-123/45', docLabel: 'Document number' }],
    [
      'REPUBLICA DE COLOMBIA; CEDULA DE CIUDADANIA',
      4,
      { documentNumber: null, notes: [NO_NUMBER] },
    ],
  ])

  it('asks for the country of a number that two states may have issued', () => {
    // Both schemes accept these digits, so the state stays open and the note lists each candidate
    // once.
    expect(read('44051400020')?.draft).toMatchObject({
      documentNumber: '44051400020',
      issuingState: null,
      notes: ['Number format matches several countries (POL, TUR) — confirm the issuing country.'],
    })
  })
})

describe('the holder', () => {
  // A sex word without a label is taken but adds no points. Among the three dates the expiry
  // claims its own line, 2027 is too late for a birth, and 1990 remains. BRN is not recognised, so
  // the citizen's number decides; Martian has no such number behind it and gives null, not the
  // issuer.
  expectReadings([
    [
      'REPUBLIC OF KENYA; SURNAME; OTIENO',
      4,
      { docLabel: 'Kenya National ID', notes: [NO_NUMBER] },
    ],
    [
      'Nome Completo: ANA SILVA; Feminino',
      1,
      {
        fullName: 'ANA SILVA',
        givenNames: null,
        sex: 'F',
        docLabel: 'Unrecognised document (visual zone)',
      },
    ],
    [
      'NOM: ROY; EXPIRY 01.02.2020; 01.02.2027; 03.04.1990',
      3,
      {
        dateOfBirth: '1990-04-03',
        notes: ['Date of birth taken from an unlabelled date — confirm.', NO_NUMBER],
      },
    ],
    ['BUNDESREPUBLIK DEUTSCHLAND; AUFENTHALTSTITEL', 4, { issuingState: 'DEU', nationality: null }],
    ['UNHCR; 123456/78/3', 8, { issuingState: 'QVK', nationality: null }],
    ['UNHCR; 123456/78/1', 8, { nationality: 'QVK' }],
    ['KAVELIA; DRIVING LICENCE; Nationality: Martian', 4, { nationality: null }],
    ['KAVELIA; 123456/78/1; Nationality: BRN', 8, { nationality: 'QVK' }],
    ['KAVELIA; BORDER PASS; DEPARTMENT OF CITIZENSHIP', 4, { nationality: null }],
    ['KAVELIA; VISA; Nationality: CONGO DR', 4, { issuingState: 'QVK', nationality: 'COD' }],
    ['KAVELIA; VISA; Nationality: Ethiopian', 4, { issuingState: 'QVK', nationality: 'ETH' }],
  ])

  it.each([
    ["Father's NRC: 123456/78/1; NOME DO PAI; PAULO; Date of birth of mother: 02.03.1984"],
    ['FATHER; Name: JOHN; NRC No: 123456/78/1; Sex: MALE; Nationality: TANZANIAN'],
    ['PÈRE; MÈRE; JEAN NGO; ANNE BIYA; CNI: 123456/78/1; CNI: 654321/12/1'],
    ['CHILD; FATHER; Name: JOHN; NRC No: 123456/78/1; DOB: 01.01.1980'],
  ])('is nobody of "%s"', relatives => {
    // Nothing of the relatives may reach the draft, not even the father's stated nationality; QVK
    // follows from the issuer.
    const nothing = { documentNumber: null, sex: null, fullName: 'MARY PHIRI', nationality: 'QVK' }
    const page = `KAVELIA; Name: MARY PHIRI; Born 14.02.2018; ${relatives}`
    // 2018 is too recent for an unlabelled birth date, so it has to come through `Born`.
    expect(read(page)?.draft).toMatchObject({ ...nothing, dateOfBirth: '2018-02-14' })
  })
})
