// @vitest-environment node
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newCaptureSession } from '../fusion/capturePass'
import { fuseSession } from '../fusion/fuseSession'
import { draftDisplayName } from '../identityDraft'
import { boxesOf } from '../printed/testBoxes'
import { ingestFrame } from './ingestFrame'

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-01T10:00:00Z') }))
afterEach(() => void vi.useRealTimers())

/** Rows are parted by semicolons, their texts by bars. */
function read(page: string): string {
  const session = newCaptureSession(null)
  const lines = boxesOf(page.split(';').map(row => row.split('|').map(text => text.trim())))
  for (const frame of ['main', 'pass1']) ingestFrame(session, { lines }, frame)
  const draft = fuseSession(session)
  const { sex, dateOfBirth, nationality, documentNumber, category, dateOfExpiry } = draft
  return [
    draftDisplayName(draft),
    ...[sex, dateOfBirth, nationality, documentNumber, category, dateOfExpiry].map(
      value => value ?? '–',
    ),
  ].join(' ')
}

const HOME = 'REPUBLIC OF KAVELIA'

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
  expect(read(page)).toBe(fields)
})
