// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { detectDocumentFamily } from './detectDocumentFamily'

// Months count from 0, so this is noon on 15 June 2026. Doses are accepted up to one day ahead,
// which makes 16 June the last plausible date in these tests.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 5, 15, 12) }))
afterEach(() => void vi.useRealTimers())

const TITLE = 'International Certificate of Vaccination'
/**
 * The title goes before the given lines because it alone lifts the page to the least score;
 * without it short snippets would not be recognised.
 */
const read = (...lines: string[]) => detectDocumentFamily([TITLE, ...lines])
/**
 * Drops raw text and confidence, and turns an unrecognised page into an empty object.
 */
const valuesOf = (...lines: string[]) =>
  Object.fromEntries(read(...lines)?.values.map(({ key, value }) => [key, value]) ?? [])

describe('a yellow fever certificate', () => {
  // Follows a whole form through the reader: the Roman month in 12/VI/2019 becomes 06, validFrom
  // falls ten days later, and the double blank in the centre's line collapses. The table's heading
  // also says "centre" but is passed over as a column head.
  it('is read in the words of the model form', () => {
    expect(
      valuesOf(
        'or Prophylaxis   No. KE 0123456',
        'This is to certify that [name] Grace Wanjiru......, date of birth 14 Feb 1990, sex F,',
        'nationality Kenyan, national identification document, if applicable AK0512345',
        'whose signature follows ..........',
        'has on the date indicated been vaccinated or received prophylaxis against:',
        'Yellow fever',
        'in accordance with the International Health Regulations.',
        'Vaccine or prophylaxis   Date   Official stamp of administering centre',
        'Stamaril   12/VI/2019   Lot R3K-41',
        'Port Health  Office, Mombasa',
        'Valid for life of person vaccinated',
      ),
    ).toEqual({
      certificateNumber: 'KE0123456',
      fullName: 'GRACE WANJIRU',
      dateOfBirth: '1990-02-14',
      sex: 'F',
      nationality: 'KEN',
      documentNumber: 'AK0512345',
      vaccineBatch: 'R3K-41',
      validUntil: 'life of person',
      disease: 'Yellow fever',
      vaccine: 'Stamaril (Sanofi Pasteur)',
      vaccinationDate: '2019-06-12',
      validFrom: '2019-06-22',
      vaccinationCentre: 'Port Health Office, Mombasa',
    })
  })

  // The title scores exactly the threshold of 4. A course takes 4 away again, and as no other
  // reader claims the page, the result is null.
  it('is told by its title, unless a course quotes it', () => {
    expect(read()).toMatchObject({ family: 'icvp', score: 4, values: [] })
    expect(read('Online course')).toBeNull()
  })

  // A misspelling still counts as the disease but fails the stricter pattern, which lowers the
  // confidence from 0.9 to 0.65. The raw text keeps the misreading.
  it('is less sure of a misread disease', () => {
    expect(read('YELOW FEVEK')?.values).toEqual([
      { key: 'disease', value: 'Yellow fever', raw: 'YELOW FEVEK', confidence: 0.65 },
    ])
    expect(read('Fièvre jaune')?.values[0]?.confidence).toBe(0.9)
  })

  // Some rows hold dates that must not become doses: a birth date is excluded by its value,
  // 2029-06-12 lies beyond the fixed tomorrow, and 20210618 has no separators. In the "Valid from"
  // row the search starts at the heading "Date", so 01/07/2019 is no dose, and that printed day
  // wins over the derived 2019-06-22.
  it.each([
    [['Nous certifions que ........', 'Jane Léwis'], { fullName: 'Jane Léwis' }],
    [['This is to certify that (name) Ruth Banda'], { fullName: 'RUTH BANDA' }],
    [['Name / Nom: Ama Koffi'], { fullName: 'AMA KOFFI' }],
    [['Date of birth / Date de naissance: 02/03/1984'], { dateOfBirth: '1984-03-02' }],
    [['Name: ____', 'Sexe: masculin'], { sex: 'M' }],
    [['Issued to / Délivré à', 'Charlotte Dobson'], { fullName: 'Charlotte Dobson' }],
    [['Né(e) le', '14.02.1990'], { dateOfBirth: '1990-02-14' }],
    [['Sex: MME'], { sex: 'M' }],
    [['Numéro du passeport 12AB34567', 'Kinshasa 20210618'], { documentNumber: '12AB34567' }],
    [['Numéro du passeport ou du titre', '12AB34567'], { documentNumber: '12AB34567' }],
    [['Nationality: Atlantean'], { nationalityText: 'ATLANTEAN' }],
    [['Passport No B7788123'], { documentNumber: 'B7788123', certificateNumber: 'B7788123' }],
    [['Passeport numéro: B7788123'], { documentNumber: 'B7788123' }],
    [
      ['National identification document, if applicable', 'B7788123'],
      { documentNumber: 'B7788123' },
    ],
    [['Travel document number B 778 8123'], { documentNumber: 'B7788123' }],
    [['National identification document: 0402/113.245'], { documentNumber: '0402/113.245' }],
    [['Batch number'], {}],
    [['Valid until 12 JUN 29'], { validUntil: '2029-06-12' }],
    [["Jusqu'au: à vie"], { validUntil: 'life of person' }],
    [
      ['Valid from 01/07/2019', 'Date', '2019-06-12'],
      { validFrom: '2019-07-01', vaccinationDate: '2019-06-12' },
    ],
    [['17 Dec. 2019'], { vaccinationDate: '2019-12-17', validFrom: '2019-12-27' }],
    [
      ['17DD 12 . 06 . 19'],
      {
        vaccine: 'Yellow fever vaccine 17D',
        vaccinationDate: '2019-06-12',
        validFrom: '2019-06-22',
      },
    ],
  ])('reads %j', (lines, values) => {
    // Compares the whole object, so a row also fails on a value it does not list.
    expect(valuesOf(...lines)).toEqual(values)
  })

  it('counts only days on which its holder can have been vaccinated', () => {
    // Dropped are the birth date, a day before 1950, 30 February, the day after tomorrow and a day
    // zero. Two dates remain, and the first on the page becomes the dose, whichever is later.
    const lines = [
      'DOB 14/02/1990',
      '01/01/1949 30/02/2021 17/06/2026 00/03/2020',
      '16/06/2026 3 March 2015',
    ]
    expect(valuesOf(...lines).vaccinationDate).toBe('2026-06-16')
    expect(read(...lines)?.notes).toEqual([
      expect.stringMatching(/^2 dates found/),
      expect.stringMatching(/^Yellow fever certificate: /),
    ])
  })
})
