// @vitest-environment node
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newCaptureSession } from '../fusion/capturePass'
import { fuseSession } from '../fusion/fuseSession'
import { draftDisplayName } from '../identityDraft'
import { boxesOf } from '../printed/testBoxes'
import { ingestFrame } from './ingestFrame'

// Vitest runs a function returned from this hook as a teardown, so `void` makes sure that nothing
// is returned. The fixed day keeps readings that depend on today's date stable.
beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') }))
afterEach(() => void vi.useRealTimers())

/** Rows are parted by semicolons, their texts by bars. */
function draftOf(page: string) {
  // Each call starts a capture of its own, so a test may read the same page twice without the
  // votes adding up. Neither the capture nor its frames name a session.
  const session = newCaptureSession(null)
  // Trimming also removes the line breaks and indents of the long templates. An empty cell stays
  // in its row as an empty text, so the cells after it keep their columns: in `NRC No | |
  // 123456/78/1` the number is in the third.
  const lines = boxesOf(page.split(';').map(row => row.split('|').map(text => text.trim())))
  // The same page is given as two photos, because a number seen in one photo alone stays
  // uncertain. The two labels matter: with a single label both would share one frame and count
  // once.
  for (const frame of ['main', 'pass1']) ingestFrame(session, { lines }, frame)
  return fuseSession(session)
}

/**
 * Gives the name, sex, birth date, nationality, number, category and expiry date as one string,
 * with a dash for each missing value after the name. `CHEN WEI – – CHN G0482716 residence_permit
 * –` therefore has no sex, no birth date and no expiry date.
 */
function read(page: string): string {
  const draft = draftOf(page)
  const { sex, dateOfBirth, nationality, documentNumber, category, dateOfExpiry } = draft
  return [
    draftDisplayName(draft),
    ...[sex, dateOfBirth, nationality, documentNumber, category, dateOfExpiry].map(
      value => value ?? '–',
    ),
  ].join(' ')
}

/**
 * The made-up home state of these pages; its code in the expected results is `QVK`.
 */
const HOME = 'REPUBLIC OF KAVELIA'

// Dates are read with the day first, so 12/08/1986 is 12 August. A passport number serves a permit
// that prints no other, but gives way to the number of the pass itself, as SP/7719 shows. A place
// of birth in Tanzania does not change the nationality, and CONGOLAISE, which fits two states,
// gives none.
test.each([
  [
    'a permit in two columns',
    `${HOME}; RESIDENCE PERMIT; Surname | Given names; WANG | LI MEI; Nationality | Sex;
      CHINESE | F; Date of Birth | Permit No.; 12/08/1986 | RP/00731/24; Issued on | Valid until;
      15/01/2025 | 14/01/2030`,
    'LI MEI WANG F 1986-08-12 CHN RP/00731/24 residence_permit 2030-01-14',
  ],
  [
    'a permit that names no number but that of a passport',
    `${HOME}; RESIDENCE PERMIT; Name: CHEN WEI; Nationality: CHINESE; Passport No: G0482716`,
    'CHEN WEI – – CHN G0482716 residence_permit –',
  ],
  [
    'a pass with an unknown title',
    `${HOME}; STUDENT PASS; Names: JUMA HASSAN; Passport: TAE112233; Pass No.: SP/7719`,
    'JUMA HASSAN – – – SP/7719 other –',
  ],
  [
    'a refugee card whose number stands beside the birth date',
    `UNHCR; Name of holder; MUKAMANA CLAUDINE; Date of Birth | Card No.; 01/01/1990 | REF/04817/22;
      Registration Date | Valid until; 05/03/2022 | 04/03/2027`,
    'MUKAMANA CLAUDINE – 1990-01-01 – REF/04817/22 refugee_document 2027-03-04',
  ],
  [
    'a driving licence with numbered labels, and a surname that holds a state',
    `${HOME}; DRIVING LICENCE; 1. Surname | KENYATTA; 2. Names | ALICE; 3. Date of Birth | 14.02.1990;
      4a. Date of Issue | 4b. Date of Expiry; 12.03.2022 | 11.03.2027; 5. Licence No. | DL0481726`,
    'ALICE KENYATTA – 1990-02-14 QVK DL0481726 driving_licence 2027-03-11',
  ],
  [
    'a border pass without a birth date',
    `${HOME}; BORDER PASS; Pass No: BP 33817; Name of bearer: MOSES TEMBO; Issued on: 12/02/2026;
      Date of travel: 27/02/2026; Valid: 12/02/2026 to 11/08/2026`,
    'MOSES TEMBO – – – BP33817 travel_document 2026-08-11',
  ],
  [
    'a home card in two languages, of somebody born abroad',
    `NATIONAL REGISTRATION CARD; 246810/12/1; Surname / Dzina la Abambo; PHIRI;
      First names / Dzina; MARY; Date of birth / Tsiku lobadwa; 14.02.1990;
      Place of birth / Malo; TUNDUMA, TANZANIA`,
    'MARY PHIRI – 1990-02-14 QVK 246810/12/1 national_id –',
  ],
  [
    'a pass whose second language is the known one',
    `REPUBLIKA Y'U SALDOVA; LAISSEZ-PASSER; Amazina / Nom et prénoms | Igitsina / Sexe;
      UWASE DIANE | F; Ubwenegihugu / Nationalité | No; SALDOVAISE | J0047719;
      Itangiwe / Délivré le | Irangira / Expire le; 15/01/2026 | 15/02/2026`,
    'UWASE DIANE F – QUS J0047719 travel_document 2026-02-15',
  ],
  [
    'a voter card with three names side by side',
    `REPUBLIQUE DEMOCRATIQUE DU CONGO; CARTE D'ÉLECTEUR; Nom | Post-nom | Prénom(s);
      MBUYI | KALALA | GRACE; Nationalité | N° de la carte; CONGOLAISE | 30551200981`,
    'GRACE MBUYI – – – 30551200981 voter_card –',
  ],
  [
    'a resident from Portugal',
    `REPÚBLICA DE ANGOLA; TÍTULO DE RESIDÊNCIA; Nome do titular: PAULO LOPES;
      Nacionalidade: PORTUGUESA; Passaporte nº: CB719204; Validade: 10/10/2026`,
    'PAULO LOPES – – PRT CB719204 residence_permit 2026-10-10',
  ],
])('reads %s', (_, page, fields) => {
  // One string holds all seven values, so a value that turns up where a dash is expected fails the
  // test just as a missing one does.
  expect(read(page)).toBe(fields)
})

// Each row has a state, a passport number, a printed register number and that number as it should
// be kept. Spaces are dropped or become hyphens depending on the state: `800101 5009 087` is
// joined, while `63-1234567 E 42` becomes `63-1234567-E-42`. The Tanzanian row has no label, so
// the number must be known by its form alone.
test.each([
  ['REPUBLIC OF KENYA', 'AK0512345', 'ID No: 22334455', '22334455'],
  ['REPUBLIC OF SOUTH AFRICA', 'A12345678', 'Identity No: 800101 5009 087', '8001015009087'],
  ['REPUBLIC OF ZIMBABWE', 'FN123456', 'ID No: 63-1234567 E 42', '63-1234567-E-42'],
  ['REPUBLIC OF NAMIBIA', 'P1234567', 'Identity No: 90021400123', '90021400123'],
  ['REPÚBLICA DE MOÇAMBIQUE', 'AB1234567', 'Nº do BI: 110100123456B', '110100123456B'],
  ['REPÚBLICA DE ANGOLA', 'N1234567', 'Nº do BI: 001234567LA041', '001234567LA041'],
  ['REPUBLIC OF BOTSWANA', 'BN1234567', 'Personal No: 123412345', '123412345'],
  [
    'UNITED REPUBLIC OF TANZANIA',
    'TAE112233',
    '19900214-12345-00001-23',
    '19900214-12345-00001-23',
  ],
  ['KINGDOM OF ESWATINI', '30123456', 'PIN: 8001015009087', '8001015009087'],
  ['REPUBLIC OF PEMVARO', 'PM123456', 'ID No: AB12CD34', 'AB12CD34'],
  [HOME, 'KN123456', 'NRC No: 123456/78/1', '123456/78/1'],
])(
  'takes no register’s number for that of a passport: %s',
  (state, number, register, personalNumber) => {
    // This page lacks the passport number on purpose; the last check adds it as one more row at
    // the end.
    const page = `${state}; PASSPORT; ${register}; Surname: PHIRI; Given names: MARY`
    const noNumber = 'No document number found — photo kept as evidence.'
    // The register number is stored as the personal number and must not fill the empty document
    // number. It is still enough for `addPrintedIdentity` to keep the reading, which needs one of
    // the two.
    expect(draftOf(page)).toMatchObject({ documentNumber: null, personalNumber })
    // A personal number does not silence the note: a passport without its own number still has to
    // say so.
    expect(draftOf(page).notes).toContain(noNumber)
    const whole = { documentNumber: number, personalNumber, category: 'passport' }
    // With the passport number printed as well, each number keeps its own field and neither
    // replaces the other.
    expect(draftOf(`${page}; Passport No: ${number}`)).toMatchObject(whole)
  },
)

test('a number that has the form of a passport’s and of a register’s is the passport’s', () => {
  // The label is neutral and does not say which kind of number follows, so the title of the page
  // has to decide.
  const page = 'REPUBLIC OF PEMVARO; PASSPORT; Document No: PM123456; Name: MARY PHIRI'
  // The number must not be stored twice, hence the check that the personal number stays null.
  expect(draftOf(page)).toMatchObject({ documentNumber: 'PM123456', personalNumber: null })
})

test('an identity card that speaks of passports keeps its number', () => {
  // The word "passport" appears only in a remark. If it made the page a passport, 22334455 would
  // become a personal number, as it does for the Kenyan passport in the table above.
  const page = 'REPUBLIC OF KENYA; IDENTITY CARD; ID No: 22334455; Valid in place of a passport'
  expect(draftOf(page)).toMatchObject({ documentNumber: '22334455', category: 'national_id' })
})

// A bar is a wide gap between two boxes. `12345 | 6789` may be one number or two, so it gives
// null, whereas `12345 6789` in one box is joined. What cannot continue a number is left aside: a
// sex, licence classes, a time, an address, or a value under its own label such as `Gate`. Where
// the number is in doubt, a file number, a serial number or a loose number elsewhere on the page
// must not take its place.
test.each([
  ['Pass No: BP | 0034512', null],
  ['Pass No: BP | 0034512; File No: 48120', null],
  ['N° 12345 | 6789', null],
  ['N° | 12345 | 6789', null],
  ['Pass No; 12345 | 6789; 0977123456', null],
  ['Pass No: 12345 | 678 901', null],
  ['Pass No: 123 4 56789 | 01', null],
  ['Pass No: 22 334 455 | 172', null],
  ['Pass No: 12345 | 678 901; Serial No: 385106487', null],
  ['Pass No: 12365858 | 8; Serial No: 385106487', '12365858'],
  ['Pass No: 12345 6789', '123456789'],
  ['Pass No: 22 334 | 455', '22334455'],
  ['Pass No: 1 | 1990 7 0036142 0 27', '1199070036142027'],
  ['Pass No: 1 1990 7 | 0036142 | 0 27', '1199070036142027'],
  ['Pass No: 22334455 | 123456789', '22334455'],
  ['Pass No: 33817 | F', '33817'],
  ['Pass No: DL0481726 | B C1', 'DL0481726'],
  ['Pass No: 33817 | 08:45', '33817'],
  ['Pass No: 33817 | 12 Market Road', '33817'],
  ['Pass No | Gate; 33817 | 12', '33817'],
])('reads a number with a wide gap only where its ends are sure: %s', (row, documentNumber) => {
  // The tested row stands between the title and the name, so a piece that is not part of the
  // number could also spoil the name.
  const page = `${HOME}; BORDER PASS; ${row}; Name of bearer: MOSES TEMBO`
  // Name, category and state must survive a null number. `addPrintedIdentity` drops most readings
  // without a number but keeps one whose text carries the `IN_DOUBT` mark.
  expect(draftOf(page)).toMatchObject({
    documentNumber,
    fullName: 'MOSES TEMBO',
    category: 'travel_document',
    issuingState: 'QVK',
  })
})

// Here the state tells how long a number is. The Zimbabwean pieces are joined across up to three
// gaps, and 123412345 is complete, so the 01 after it is left out. The Saldovan digits reach their
// sixteen only with the 12 from the next box. The seven Kenyan digits may or may not go on with
// 812, so they give null.
test.each([
  ['REPUBLIC OF ZIMBABWE', '63-1234567 | E 42', '63-1234567-E-42'],
  ['REPUBLIC OF ZIMBABWE', '63-1234567 | E | 42', '63-1234567-E-42'],
  ['REPUBLIC OF ZIMBABWE', '63 | 1234567 | E | 42', '63-1234567-E-42'],
  ['REPUBLIC OF KENYA', '1234567 | 812', null],
  ['REPUBLIC OF BOTSWANA', '123412345 | 01', '123412345'],
  ['REPUBLIC OF SALDOVA', '1 1990 8 0012345 0 | 12', '1199080012345012'],
])('knows the ends of a number by its form: %s', (state, number, documentNumber) => {
  const page = `${state}; IDENTITY CARD; ID No: ${number}; Name: MARY PHIRI`
  // Null is a required result here: half a number would be worse than none, since it looks like a
  // whole one.
  expect(draftOf(page)).toMatchObject({ documentNumber })
})

/**
 * On many of these pages the only numbers are those of the parents. The reading is then kept
 * because `splitPage` finds parts of other people and the holder has a name and a birth date. In
 * the table with a row for each person the result has neither category nor nationality, only the
 * name and birth date.
 */
const BIRTH = `${HOME}; CERTIFICATE OF BIRTH`
/**
 * The child's own rows, put before, after or between those of the relatives. Born in 2018, while
 * the parents' dates lie in the 1980s, the child gives itself away if a wrong date is taken. The
 * sex is left out, so rows that need it add it.
 */
const MARY = 'Name: MARY PHIRI; Date of birth: 14.02.2018'

/** Names, numbers, dates, sexes and nationalities of relatives, in each place where they are printed. */
test.each([
  [
    'labels with a possessive',
    `${BIRTH}; Entry No: 4821/18; ${MARY}; Sex: Female; Father's name: JOHN PHIRI;
      Father's NRC: 123456/78/1; Father's nationality: TANZANIAN; Mother's date of birth: 02.03.1984`,
    'MARY PHIRI F 2018-02-14 QVK 4821/18 national_id –',
  ],
  [
    'labels with "of"',
    `${BIRTH}; ${MARY}; NRC No. of father: 123456/78/1; NRC No. (mother): 654321/12/1`,
    'MARY PHIRI – 2018-02-14 QVK – national_id –',
  ],
  [
    'numbers below the parents’ names',
    `${BIRTH}; Entry No: 4821/18; ${MARY}; Mother: RUTH BANDA; NRC No: 654321/12/1`,
    'MARY PHIRI – 2018-02-14 QVK 4821/18 national_id –',
  ],
  [
    'sections, the parents first',
    `${BIRTH}; FATHER; Name: JOHN PHIRI; NRC No: 123456/78/1; Date of birth: 01.01.1980; MOTHER;
      Name: RUTH BANDA; Nationality: TANZANIAN; CHILD; ${MARY}; Sex: F`,
    'MARY PHIRI F 2018-02-14 QVK – national_id –',
  ],
  [
    'two people in one section',
    `${BIRTH}; ${MARY}; PARENTS' DETAILS; Name: JOHN PHIRI; NRC No: 123456/78/1; Name: RUTH BANDA;
      NRC No: 654321/12/1; Certificate No: 004821`,
    'MARY PHIRI – 2018-02-14 QVK 004821 national_id –',
  ],
  [
    'a column beside the holder’s',
    `${BIRTH}; Surname: PHIRI | FATHER; First names: MARY | Name: JOHN PHIRI;
      Date of birth: 14.02.2018 | NRC No: 123456/78/1; Sex: F | Nationality: TANZANIAN`,
    'MARY PHIRI F 2018-02-14 QVK – national_id –',
  ],
  [
    'a table with a column for each person',
    `${BIRTH}; | CHILD | FATHER | MOTHER; Name | MARY PHIRI | JOHN PHIRI | RUTH BANDA;
      NRC No | | 123456/78/1 | 654321/12/1; Date of birth | 14.02.2018 | 01.01.1980 | 02.03.1984`,
    'MARY PHIRI – 2018-02-14 QVK – national_id –',
  ],
  [
    'a table with a row for each person',
    `${BIRTH}; | Name | NRC No | Date of birth; Child | MARY PHIRI | | 14.02.2018;
      Father | JOHN PHIRI | 123456/78/1 | 01.01.1980`,
    'MARY PHIRI – 2018-02-14 – – none –',
  ],
  [
    'a father whose number tells his birth date',
    `JAMHURI YA MUUNGANO WA TANZANIA; CERTIFICATE OF BIRTH; Name: ASHA JUMA; Father: JUMA ALI;
      19800214-12345-00001-23; Date of birth: 05.06.2018; Sex: Female`,
    'ASHA JUMA F 2018-06-05 TZA – national_id –',
  ],
  [
    'a husband whose number makes nationals',
    `${HOME}; DEPENDANT PERMIT; Permit No: DP/00731/24; Name: PRIYA SHARMA; Sex: F; Husband: RAJ SHARMA;
      NRC No: 123456/78/1; Valid until: 14.01.2030`,
    'PRIYA SHARMA F – – DP/00731/24 residence_permit 2030-01-14',
  ],
  [
    'a spouse between the holder’s own fields',
    `${HOME}; RESIDENCE PERMIT; Permit No: RP/00731/24; Name: PRIYA SHARMA; Spouse's sex: MALE;
      Sex: FEMALE; Spouse's date of birth: 01.01.1985; Date of birth: 12.08.1990; Nationality: INDIAN`,
    'PRIYA SHARMA F 1990-08-12 IND RP/00731/24 residence_permit –',
  ],
  [
    'parents between the holder’s own fields',
    `${HOME}; NATIONAL REGISTRATION CARD; Surname | PHIRI; First names | MARY; Father | JOHN PHIRI;
      Mother | RUTH BANDA; NRC No | 246810/12/1; Date of birth | 14.02.1990; Sex | F`,
    'MARY PHIRI F 1990-02-14 QVK 246810/12/1 national_id –',
  ],
  [
    'parents beside the holder’s own fields',
    `${HOME}; NATIONAL REGISTRATION CARD; 246810/12/1; Surname | Father; PHIRI | JOHN PHIRI;
      First names | Mother; MARY | RUTH BANDA; Date of birth | Sex; 14.02.1990 | F`,
    'MARY PHIRI F 1990-02-14 QVK 246810/12/1 national_id –',
  ],
  [
    'a surname that means a relative',
    `REPUBLIQUE FRANCAISE; CARTE NATIONALE D'IDENTITE; Nom; PARENT; Prénom(s); MARIE; Sexe | Né(e) le;
      F | 14.02.1990; N°; 880692310285`,
    'MARIE PARENT F 1990-02-14 FRA 880692310285 national_id –',
  ],
  [
    'French sections',
    `RÉPUBLIQUE DU BURUNDI; EXTRAIT D'ACTE DE NAISSANCE; ENFANT; Nom: IRAKOZE; Prénoms: ALICE;
      Date de naissance: 14/02/2018; PÈRE; Nom: IRAKOZE; Prénoms: PAUL; N° CNI: 0402/113.245`,
    'ALICE IRAKOZE – 2018-02-14 BDI – birth_certificate –',
  ],
  [
    'a French filiation',
    `RÉPUBLIQUE DU CAMEROUN; ACTE DE NAISSANCE; N° 482/2018; Nom et prénoms: MARIE NGO;
      Né(e) le: 14/02/2018; Fille de: JEAN NGO; Né le: 01/01/1980; CNI N°: 100234567;
      Et de: ANNE BIYA; Née le: 02/03/1984; CNI N°: 100777888`,
    'MARIE NGO – 2018-02-14 CMR 482/2018 birth_certificate –',
  ],
  [
    'a French spouse’s part',
    `RÉPUBLIQUE DU BURUNDI; TITRE DE SÉJOUR; N° TS-448821; Nom: DUPONT; Prénom: ANNE;
      Nationalité: FRANÇAISE; CONJOINT; Nom: MUGISHA; Nationalité: BURUNDAISE; Né le: 01/01/1980`,
    'ANNE DUPONT – – FRA TS-448821 residence_permit –',
  ],
  [
    'Portuguese labels',
    `REPÚBLICA DE ANGOLA; CÉDULA PESSOAL; Nome | Data de nascimento; JOANA NETO | 14/02/2019;
      Nome do pai | BI do pai; ANTONIO NETO | 001234567LA041; Nome da mãe: LUISA REIS`,
    'JOANA NETO – 2019-02-14 AGO – national_id –',
  ],
  [
    'Portuguese parents side by side',
    `REPÚBLICA DE MOÇAMBIQUE; CÉDULA PESSOAL; Nº 4821/18; Nome: ANA MACHEL;
      Data de nascimento: 14/02/2018; PAI | MÃE; Nome: PAULO MACHEL | Nome: RITA SITOE;
      Nº do BI: 110100123456B | Nº do BI: 110100777888C; Nacionalidade: PORTUGUESA | Nacionalidade: ANGOLANA`,
    'ANA MACHEL – 2018-02-14 MOZ 4821/18 national_id –',
  ],
  [
    'Portuguese parents between the holder’s own fields',
    `REPÚBLICA DE MOÇAMBIQUE; BILHETE DE IDENTIDADE; Nº 110100123456B; NOME; ANA MACHEL; PAI;
      PAULO MACHEL; MÃE; RITA SITOE; SEXO; FEMININO; DATA DE NASCIMENTO; 14/02/1990`,
    'ANA MACHEL F 1990-02-14 MOZ 110100123456B national_id –',
  ],
])('keeps relatives out of the holder’s fields: %s', (_, page, fields) => {
  // A relative's value must not even fill a gap: with a Tanzanian father the child stays `QVK`,
  // and the husband's register number gives his wife no nationality. A part about relatives also
  // has to end in time, since the certificate number 004821 after both parents still belongs to
  // the document, as do the holder's sex and birth date printed after a spouse or parent. In the
  // other direction, the surname PARENT below `Nom` is a value and opens no such part.
  expect(read(page)).toBe(fields)
})
